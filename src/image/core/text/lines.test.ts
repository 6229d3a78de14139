/*
 * Checks line breaks, the bend of curved texts and reading direction without a canvas. Wrapping
 * asks its context only for widths, so a fake one that counts letters is enough.
 */
import { expect, test } from 'vitest';
import type { TextLayer } from '../types';
import { arcOf, directionOf, wrapTextLines } from './lines';

/** Each letter is ten pixels wide. */
const context = { measureText: (text: string) => ({ width: 10 * text.length }) as TextMetrics };
/**
 * Room is 100 + 0.5, so ten letters fit and eleven don't; `fields` come last and win.
 */
const lines = (text: string, fields: Partial<TextLayer> = {}) =>
  wrapTextLines(context, {
    id: 'l1',
    name: '',
    type: 'text',
    x: 0,
    y: 0,
    w: 100,
    h: 0,
    size: 10,
    text,
    ...fields,
  });

// With `pad` 5 the room is 90.5, and "ten letter" with its 100 must break. 十 moves down because 。
// may not begin a line.
test.each<[string, Partial<TextLayer>, string[]]>([
  ['one two three', {}, ['one two', 'three']],
  ['one   two   three', {}, ['one   two', 'three']],
  ['a\n\nb', {}, ['a', '', 'b']],
  ['a\r\nb', {}, ['a', 'b']],
  ['so unbelievably long', {}, ['so', 'unbelievably', 'long']],
  ['ten letter', {}, ['ten letter']],
  ['ten letter', { pad: 5 }, ['ten', 'letter']],
  ['Emma &\u00a0Daniel', {}, ['Emma', '&\u00a0Daniel']],
  ['groß', { upper: true }, ['GROSS']],
  ['新しいパン屋さんが土曜日の朝、開店します', {}, ['新しいパン屋さんが土', '曜日の朝、開店します']],
  ['明日の午後三時から始まる「夏」です。', {}, ['明日の午後三時から始', 'まる「夏」です。']],
  ['一二三四五六七八九十。', {}, ['一二三四五六七八九', '十。']],
  ['土曜日の朝 Jazz in 東京', {}, ['土曜日の朝 Jazz', 'in 東京']],
])('%j breaks where a word has no room', (text, fields, expected) => {
  expect(lines(text, fields)).toEqual(expected);
});

test('a curved text stands on more of a circle the more it is bent, but never on all of it', () => {
  // 0.1 would give an angle of about 0.006, so the least, 0.05, holds: 100 / 0.05 = 2000.
  expect(arcOf(100, 0.1)).toEqual({ angle: 0.05, radius: 2000 });
  // The sign doesn't count: full bend is 1.9π, just short of the circle.
  const { angle, radius } = arcOf(100, -100);
  expect(angle).toBeLessThan(2 * Math.PI);
  expect(angle * radius).toBeCloseTo(100);
});

// Digits and punctuation are passed over; without a letter it is ltr.
test.each([
  ['Open today!', 'ltr'],
  ['1. שלום!', 'rtl'],
  ['«مرحبا» Café', 'rtl'],
  ['Café «مرحبا»', 'ltr'],
  ['2027', 'ltr'],
])('%s runs %s', (text, direction) => {
  expect(directionOf({ text })).toBe(direction);
});
