// @vitest-environment happy-dom
import { afterEach, expect, test, vi } from 'vitest';
import { applyCutPlan, type MainClip, nextItemId, normItem, VX } from '../../core';
import { useEmptyProject } from '../../core/test-kit';
import { emojiFor } from './caption-emoji';
import { applyCaptionStyle } from './styles';
import { voicedGaps } from './transcript/fillers';
import { trEntries, wordCutPlan } from './transcript/words';
import { addTranslation } from './translate/dialog';
import { trRoute } from './translate/languages';
import { translateLinesAi } from './translate/translate';

useEmptyProject();
afterEach(() => vi.unstubAllGlobals());

/** A clip of file 1 from second 0 to 10, unless it says otherwise. */
function addClip(more: Partial<MainClip> = {}): MainClip {
  // Clips get no start of their own: they play one after another in the order they were added.
  const clip = normItem<'v1'>({ id: nextItemId(), mediaId: 1, in: 0, out: 10, ...more }, 'v1');
  VX.v1.push(clip);
  return clip;
}

/** Words of half a second each. */
const say = (...words: [word: string, start: number][]) => {
  // Replaces the whole transcript of file 1. The times count in the file, not on the timeline, so
  // two clips of the file share the words.
  VX.trans = { 1: words.map(([w, s]) => ({ w, s, e: s + 0.5 })) };
};

/**
 * Three decimals, since sums of fractions are seldom exact and toEqual allows no tolerance.
 */
const rounded = (values: readonly number[]) => values.map((value) => Math.round(value * 1000) / 1000);

test.each<[string, Partial<MainClip>, [string, number, number][]]>([
  [
    'as it was filmed',
    { in: 1, out: 9 },
    [
      ['one', 0, 0.25],
      ['two', 3, 3.5],
    ],
  ],
  [
    'at double speed',
    { speed: 2 },
    [
      ['one', 0.375, 0.625],
      ['two', 2, 2.25],
    ],
  ],
  [
    'backwards',
    { rev: true },
    [
      ['two', 5.5, 6],
      ['one', 8.75, 9.25],
    ],
  ],
  [
    'at a steady ramp',
    { ramp: { a: 2, b: 2, c: 2 } },
    [
      ['one', 0.375, 0.625],
      ['two', 2, 2.25],
    ],
  ],
])('words stand where they are heard: %s', (_, clip, expected) => {
  // In the file, "one" lasts from 0.75 to 1.25 and "two" from 4 to 4.5; "late" lies beyond the end
  // of every clip. Starting at second 1, only the last 0.25 of "one" is heard. Backwards, "two"
  // begins at 10 - 4.5 = 5.5 and so comes first.
  say(['one', 0.75], ['two', 4], ['late', 12]);
  addClip(clip);
  expect(trEntries().map(({ w, T0, T1 }) => [w, ...rounded([T0, T1])])).toEqual(expected);
});

test('deleted words go up to their neighbours, clip by clip, and what follows moves up', () => {
  // Both clips show all four words, so entries 0 to 3 belong to the first clip and 4 to 7 to the
  // second.
  say(['a', 1], ['b', 1.6], ['c', 2.2], ['d', 5]);
  const first = addClip();
  const second = addClip({ speed: 2 });
  // b; d, which nothing follows; and, of the second clip, a.
  const plans = wordCutPlan([1, 3, 4]);
  expect(plans.map(({ it, start }) => [it, start])).toEqual([
    [first, 0],
    [second, 10],
  ]);
  // Ranges count in seconds of the clip as played. "b" starts 0.02 early and stops 0.03 before "c"
  // at 2.2; "d" has nothing after it and runs on for 0.06. At double speed "a" lasts from 0.5 to
  // 0.75, and its range ends 0.03 before "b" at 0.8.
  expect(plans.map(({ r }) => r.map(rounded))).toEqual([
    [
      [1.58, 2.17],
      [4.98, 5.56],
    ],
    [[0.48, 0.77]],
  ]);
  expect(wordCutPlan([2])[0]!.r.map(rounded)).toEqual([[2.18, 2.76]]);
  VX.markers = [10];
  // The result is the time taken out of both clips together.
  expect(applyCutPlan(plans)).toBeCloseTo(0.59 + 0.58 + 0.29, 6);
  // The marker stands at the seam between the clips, so it moves by the two cuts before it and not
  // by the 0.29 after it.
  expect(VX.markers[0]).toBeCloseTo(10 - 0.59 - 0.58, 6);
  expect(trEntries().map(({ w }) => w)).toEqual(['a', 'c', 'b', 'c', 'd']);
});

test('a deleted word is gone from the text, also between words that touch it', () => {
  say(['a', 1], ['b', 1.5], ['c', 2]);
  addClip();
  applyCutPlan(wordCutPlan([1]));
  // "b" ends exactly where "c" begins. A range stopping 0.03 before "c", as above, would leave a
  // sliver of "b", which must not be listed either.
  expect(trEntries().map(({ w }) => w)).toEqual(['a', 'c']);
});

test('a clip goes with all of its words, unless much more is to be seen in it', () => {
  say(['a', 1], ['b', 1.6], ['c', 5]);
  // The first clip is 1.4 seconds long and holds just "a" and "b", so it goes whole. The second
  // runs on for seconds after "c": it loses its start up to 0.66, which is 0.06 after the word,
  // and the rest stays.
  const [short, long] = [addClip({ in: 0.9, out: 2.3 }), addClip({ in: 4.9 })];
  expect(wordCutPlan([0, 1]).map(({ it, r }) => [it, r])).toEqual([[short, [[0, 1.4]]]]);
  expect(wordCutPlan([2]).map(({ it, r }) => [it, r.map(rounded)])).toEqual([[long, [[0, 0.66]]]]);
});

test('words of clips that cannot be cut stay', () => {
  say(['a', 1]);
  addClip({ rev: true });
  // An uneven ramp; the steady one above plays like a fixed speed. Each of the two clips shows "a"
  // once, hence entries 0 and 1.
  addClip({ ramp: { a: 1, b: 2, c: 1 } });
  expect(wordCutPlan([0, 1])).toEqual([]);
});

test('a hesitation is a sound between words, as long as one', () => {
  // A hundred levels a second for twenty seconds: -20 where there is sound, and `quiet` elsewhere.
  const levels = (sounds: readonly (readonly [from: number, to: number])[], quiet = -70) =>
    Float32Array.from({ length: 2000 }, (_, i) =>
      sounds.some(([from, to]) => i >= from * 100 && i < to * 100) ? -20 : quiet,
    );
  const words = [
    { s: 0, e: 1 },
    { s: 3, e: 4 },
    { s: 6, e: 7 },
    { s: 15, e: 16 },
  ];
  const spoken = words.map(({ s, e }) => [s, e] as const);
  // An "um", a click, a door that slams for long; drums where nobody speaks.
  const heard = levels([...spoken, [1.5, 1.9], [2.5, 2.55], [4.3, 5.6], [9, 9.4], [11, 11.4]]);
  // Only the "um" from 1.5 to 1.9 is found, with 0.05 added on either side. The click lasts 0.05
  // and the door 1.3 seconds; the drums fall into the eight seconds without words.
  expect(voicedGaps(words, heard).map(rounded)).toEqual([[1.45, 1.95]]);
  // With a background only 4 below the speech, the gaps must not pass for sounds.
  expect(voicedGaps(words, levels(spoken, -24))).toEqual([]);
});

const caption = (text: string, more = {}) => {
  const item = normItem<'text'>({ id: nextItemId(), text, start: 0, dur: 2, cap: true, ...more }, 'text');
  VX.texts.push(item);
  return item;
};

test('a caption style leaves nothing of the one before, and adds emoji once', () => {
  const words = [{ w: 'Fire!', s: 0, e: 0.5 }];
  const item = caption('Fire!', { words, weight: 800, hl: '#ffffff', pos: 'middle', xf: { y: 0.2 } });
  const title = normItem<'text'>({ id: nextItemId(), text: 'Fire!', start: 0, dur: 2 }, 'text');
  VX.texts.push(title);
  // A copy, because comparing the title with itself at the end would prove nothing.
  const before = structuredClone(title);
  applyCaptionStyle('bold', true);
  expect(item).toMatchObject({ text: 'Fire! 🔥', size: 'm', font: 'g:Anton', weight: 400, hl: '#39ff88' });
  // The emoji becomes a word of its own, with the times of the last spoken one.
  expect(item.words?.at(-1)).toEqual({ w: '🔥', s: 0, e: 0.5 });
  VX.aspect = '9:16';
  // The second run must not add another emoji; upright video takes the larger size.
  applyCaptionStyle('bold', true);
  expect(item).toMatchObject({ text: 'Fire! 🔥', size: 'l' });
  const second = caption('Feuer!', { lang2: 'fr', pos: 'top' });
  applyCaptionStyle('clean');
  // The caption with a second language keeps its place at the top, while the ordinary one goes to
  // the bottom and loses its shift.
  expect([item.pos, item.xf.y, second.pos, second.font]).toEqual(['bottom', 0, 'top', 'bold']);
  expect(item).not.toHaveProperty('hl');
  expect(item).not.toHaveProperty('weight');
  expect(title).toEqual(before);
});

// "money" wins over "time" because its rule comes first. "hotel", "Zürich" and "Noël" only contain
// "hot", "rich" and "no", and "RIGHT" counts before the question mark does. The German "Look" is
// no English word.
test.each([
  ['That costs money and time', '💰'],
  ['I know a hotel', null],
  ['Are you sure? ', '🤔'],
  ['Is that RIGHT?', '✅'],
  ['Berlin, Zürich, Noël', null],
  ['Das ist der Look von heute', null],
])('the emoji for "%s"', (text, emoji) => expect(emojiFor(text)).toBe(emoji));

// A pair may have a model of its own, go through English in two steps, use a model for a group of
// languages, or fall to one model for many.
test.each([
  ['en', 'ja', 'opus-mt-en-jap'],
  ['es', 'de', 'opus-mt-es-en opus-mt-en-de'],
  ['pt', 'fr', 'opus-mt-ROMANCE-en opus-mt-en-fr'],
  ['en', 'pt', 'opus-mt-en-ROMANCE'],
  ['en', 'ko', 'm2m100_418M'],
  ['tr', 'pl', 'm2m100_418M'],
])('from %s to %s by %s', (from, to, models) =>
  expect(
    trRoute(from, to)
      .map(({ model }) => model)
      .join(' '),
  ).toBe(models),
);

test('a second track stands at the top, wherever the first was moved to', () => {
  const item = caption('Hello', { lane: 2, words: [{ w: 'Hello', s: 0, e: 1 }], xf: { y: -0.6, x: 0.1 } });
  addTranslation(new Map([[item, 'Hola']]), 'es', 'add');
  expect(item).toMatchObject({ text: 'Hello', xf: { y: -0.6 } });
  // The new caption takes the next lane and keeps x, but not the height the first was moved to. It
  // has no words, as their times belong to the other language's text.
  expect(VX.texts[1]).toMatchObject({ text: 'Hola', lang2: 'es', lane: 3, pos: 'top', xf: { x: 0.1, y: 0 } });
  expect(VX.texts[1]).not.toHaveProperty('words');
  addTranslation(new Map([[item, 'Salut']]), 'fr', 'replace');
  expect(item.text).toBe('Salut');
  expect(item).not.toHaveProperty('words');
});

test('lines for a dub come back in their order and number, or not at all', async () => {
  const prompts: string[] = [];
  let answer = (lines: string[]) => lines.map((line, i) => `${i + 1}. ${line.toUpperCase()}`);
  vi.stubGlobal('fetch', async (_: string, init: RequestInit) => {
    const { prompt } = JSON.parse(String(init.body)) as { prompt: string };
    prompts.push(prompt);
    const lines = prompt.split('\n').map((line) => line.replace(/^\d+\. /, ''));
    return Response.json({ text: JSON.stringify({ lines: answer(lines) }) });
  });
  // Thirty-one lines make a full batch of 30 and one left over. The line break inside each must
  // become a space, since the prompt holds one numbered line per row.
  const lines = Array.from({ length: 31 }, (_, i) => `line\n${i}`);
  const translated = await translateLinesAi(lines, 'en', 'es');
  expect(translated).toEqual(lines.map((line) => line.replace('\n', ' ').toUpperCase()));
  expect(prompts.map((prompt) => prompt.split('\n').length)).toEqual([30, 1]);
  // One line short, the answers could no longer be matched to their lines, so the whole call has
  // to fail.
  answer = (given) => given.slice(1);
  await expect(translateLinesAi(lines, 'en', 'es')).rejects.toMatchObject({ code: 'lines' });
});
