// @vitest-environment happy-dom
import { beforeEach, expect, test } from 'vitest';
import { nextItemId, normItem, VX } from '../../core';
import { useEmptyProject } from '../../core/test-kit';
import { silentStart } from './check/listen';
import { captionRow, scoreOf, soundRows, verdictOf } from './check/rows';

useEmptyProject();

beforeEach(() => {
  VX.aspect = '9:16';
});

test('how long a video says nothing: up to its own quieter parts, and all of it when it is silent', () => {
  const levels = (quiet: number, loud: number) => [...Array(quiet).fill(-80), ...Array(loud).fill(-20)];
  expect(silentStart(levels(60, 200))).toBeCloseTo(1.2);
  expect(silentStart(levels(0, 10))).toBe(0);
  expect(silentStart(levels(50, 0))).toBe(1);
});

test.each([
  [-20, -3, ['warn'], 'quieter'],
  [-9, -0.1, ['warn', 'warn'], 'squashed'],
  [-12, -3, ['ok'], 'right for TikTok'],
  [Number.NEGATIVE_INFINITY, -240, ['warn'], 'silent'],
])('a mix of %d LUFS', (loudness, peak, states, told) => {
  const rows = soundRows('tiktok', { loudness, peak, silentStart: 0 });
  expect(rows.map(({ st }) => st)).toEqual(states);
  expect(rows[0]?.detail).toContain(told);
});

test('captions that flash by or are small are told apart, and one press makes them larger', () => {
  const add = (text: string) =>
    VX.texts.push(
      normItem({ id: nextItemId(), text, start: 0, dur: 1, cap: true, size: 's' } as never, 'text'),
    );
  expect(captionRow()).toBeNull();
  add('Short enough');
  add('Fine as well');
  const small = captionRow();
  expect(small?.detail).toContain('small for a phone');
  small?.fix?.action();
  expect(captionRow()?.st).toBe('ok');
  add('This one has far too many letters for a single second');
  expect(captionRow()?.detail).toContain('1 caption flashes by');
});

test('the score', () => {
  const rows = (...states: ('ok' | 'warn' | 'bad')[]) => states.map((st) => ({ st, title: '', detail: '' }));
  expect(scoreOf(rows('warn', 'warn', 'ok', 'ok'))).toBe(75);
  expect([85, 84, 60, 59].map(verdictOf)).toEqual([
    'Ready to post',
    'Almost there',
    'Almost there',
    'Worth fixing first',
  ]);
});
