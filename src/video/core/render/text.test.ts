import { expect, test } from 'vitest';
import type { Surface } from '../operations';
import type { TextItem } from '../types';
import { emptyDocument, normItem } from '../vx';
import { drawTexts } from './draw-text';
import { stabOffsetAt } from './motion';
import { KEYWORD_PATTERN } from './text-layout';
import { textMotion } from './text-motion';

test('numbers and strong words are marked, whatever stands around them', () => {
  // Signs at both ends are stripped first: “Never!” is looked up as "never", and "50%" as "50".
  const marked = ['$1,200', '50%', '“Never!”', 'FREE'].map((word) => KEYWORD_PATTERN.test(word));
  expect(marked).toEqual([true, true, true, true]);
  // Only whole words count, and "ą" is a letter, so "nową" isn't cut down to "now". "…" leaves an
  // empty word, which matches nothing.
  expect(['nevertheless', 'the', '…', 'nową'].filter((word) => KEYWORD_PATTERN.test(word))).toEqual([]);
  expect(['Last', '50'].filter((word) => KEYWORD_PATTERN.test(word, 'de'))).toEqual(['50']);
});

test('a fading text is gone at its very end and whole in between', () => {
  // The fade takes 0.3 seconds, so 0.15 gives 0.5; at 2 no time is left and the opacity is 0.
  expect([0, 0.15, 1, 2].map((s) => textMotion('fade', s, 2, 100, 100).a)).toEqual([0, 0.5, 1, 0]);
  expect(textMotion('spin', 0, 2, 100, 100)).toMatchObject({ r: -180, a: 0 });
});

test('a steadied clip keeps its first and last offset outside the path', () => {
  // Two samples a second from 10 on stand at 10, 10.5 and 11, so 10.25 is half-way between 0 and
  // 0.2.
  const clip = { stab: { on: true, t0: 10, fps: 2, dx: [0, 0.2, 0.4], dy: [0, 0, 0] } };
  expect([0, 10.25, 10.5, 99].map((t) => stabOffsetAt(clip, t)?.x)).toEqual([0, 0.1, 0.2, 0.4]);
  expect(stabOffsetAt({ stab: { ...clip.stab, on: false } }, 10)).toBeNull();
});

/** What is written at a time from left to right, where every letter is as wide as the others. */
function written(texts: readonly Partial<TextItem>[], t: number): string[] {
  const drawn: [x: number, text: string][] = [];
  const pen = {
    canvas: { width: 1920, height: 1080 },
    measureText: (text: string) => ({ width: 10 * text.length }),
    fillText: (text: string, x: number) => drawn.push([x, text]),
  };
  // Whatever the pen lacks reads as a function that does nothing, so drawing code can call other
  // canvas methods; properties it sets land on the pen itself.
  const surface = new Proxy(pen as unknown as Surface, {
    get: (given, name) => Reflect.get(given, name) ?? (() => {}),
  });
  const items = texts.map((item, i) => normItem<'text'>({ id: i + 1, start: 0, dur: 2, ...item }, 'text'));
  drawTexts(surface, 1920, 1080, t, { ...emptyDocument(), texts: items });
  return drawn.sort(([a], [b]) => a - b).map(([, text]) => text);
}

test('of two captions that follow each other only one is seen', () => {
  const captions = [{ text: 'one' }, { text: 'two', start: 2 }, { text: '–', lane: 1 }];
  // At 2 the first caption yields to its follower, while the dash, with none in its lane, still
  // shows at its very end, as "two" does at 4.
  expect([1.99, 2, 4].map((t) => written(captions, t))).toEqual([['one', '–'], ['two', '–'], ['two']]);
});

test('captions in capitals are in the language of them all, unless one is in another', () => {
  const spoken = ['Hoş geldiniz', 'Hadi gidelim', 'Ali', 'This is it'];
  const captions = spoken.map((text, i) => ({ text, start: 2 * i, cap: true, upper: true }));
  // Its `lang2` keeps it out of the group that `shownText` gathers, so "Big city" gets no dotted
  // İ, whereas "Ali" takes one from its neighbours.
  const english = { text: 'Big city', cap: true, upper: true, lang2: 'en', start: 2, lane: 1 };
  const title = { text: 'Subscribe', upper: true, start: 2, lane: 2 };
  const seen = [1, 3, 5, 7].map((t) => written([...captions, english, title], t));
  expect(seen).toEqual([['HOŞ GELDİNİZ'], ['HADİ GİDELİM', 'SUBSCRIBE', 'BIG CITY'], ['ALİ'], ['THIS IS IT']]);
});

const HELLO = 'שלום';
const WORLD = 'עולם';

// In the quotation the run reaches from the first Hebrew word to the last and is reversed with its
// number; the dash after it has no direction and stays outside.
test.each([
  ['words of one way', ['one', 'two', '3'], ['one', 'two', '3']],
  ['words from right to left', [HELLO, WORLD], [WORLD, HELLO]],
  [
    'a name and its number among them',
    [HELLO, 'Studio', 'One', '3', WORLD],
    [WORLD, 'Studio', 'One', '3', HELLO],
  ],
  ['a quotation', ['say', HELLO, '3', WORLD, '–', 'now'], ['say', WORLD, '3', HELLO, '–', 'now']],
])('%s stand as they are read, though each has its own colour', (_, words, seen) => {
  const spoken = words.map((w, i) => ({ w, s: i, e: i + 1 }));
  expect(written([{ text: words.join(' '), words: spoken }], 1)).toEqual(seen);
});

test('letters that are several characters, and words whose letters join, come up whole', () => {
  expect(written([{ text: 'a👨‍👩‍👧é', anim: 'wave' }], 1)).toEqual(['a', '👨‍👩‍👧', 'é']);
  expect(written([{ text: `${HELLO} ${WORLD}`, anim: 'wave' }], 1)).toEqual([WORLD, HELLO]);
  expect(written([{ text: '👋👋', anim: 'type' }], 0.16)).toEqual(['👋']);
  const long = '今天天气很好我们去公园'.repeat(20);
  // Only the length is compared, since letters of different lines can share an x and sort among
  // each other. All 220 must be there, though the text has no spaces to break at.
  expect(written([{ text: long, anim: 'type', dur: 99 }], 90).join('')).toHaveLength(long.length);
});
