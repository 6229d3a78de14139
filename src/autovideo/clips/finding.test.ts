/*
 * Feeds made-up analyses to the segment finder and the clip picker, so that no media has to be
 * decoded. `film` supplies the analysis and derives its loudness from the spoken times, while
 * `speak` turns sentences into timed words that a test can pass in instead. Some tests compare
 * exact results; the others check a rule on each range that comes back, such as where it may begin
 * or how much two may share.
 */
import { expect, test } from 'vitest';
import type { TimedWord } from '../../audio/dsp';
import { pickClips, rankRanges } from './scoring';
import { speechSegments } from './segments';
import type { ClipAnalysis } from './types';

const RATE = 10;

/** A film without a cut or a movement, in which people speak at the given times. */
function film(
  dur: number,
  given: Partial<ClipAnalysis> = {},
  spoken: readonly [number, number][] = [],
): ClipAnalysis {
  const t = Array.from({ length: Math.ceil(dur) }, (_, i) => i);
  // One array serves six fields of `S`, so writing into one of them would change the others.
  const still = t.map(() => 0);
  // Entry i stands for the time i / 10. A start counts as spoken and an end doesn't: [2, 2.3]
  // fills entries 20 to 22. The 1e-6 absorbs rounding.
  const db = Float32Array.from({ length: Math.ceil(dur * RATE) }, (_, i) =>
    spoken.some(([s, e]) => i / RATE >= s - 1e-6 && i / RATE < e - 1e-6) ? -20 : -60,
  );
  return {
    dur,
    rate: RATE,
    w: 1920,
    h: 1080,
    db,
    S: { t, diff: still, motion: still, motX: still, motM: still, skinX: still, skinM: still, cuts: [] },
    cuts: [],
    words: null,
    speechTried: false,
    timing: {},
    ...given,
  };
}

/** Each word takes 0.3 s, and 0.02 s pass between two of them; after a sentence, as long as `pause`. */
function speak(sentences: readonly string[], pause = 0.4): TimedWord[] {
  // The clock runs on through all sentences. Three words beginning at 1 end at 1.94; with a pause
  // of 0.4, the next sentence begins at 2.36.
  let at = 1;
  return sentences.flatMap((sentence) => {
    const words = sentence.split(' ').map((w) => {
      const word = { w, s: at, e: at + 0.3 };
      at += 0.32;
      return word;
    });
    at += pause;
    return words;
  });
}

const isInsideWord = (words: readonly TimedWord[], t: number) =>
  words.some(({ s, e }) => t > s + 1e-6 && t < e - 1e-6);

/**
 * The questions are sentences 4, 13, 22 and so on, nine of the 80. With the usual pause, the talk
 * ends near 351 s.
 */
const TALK = Array.from({ length: 80 }, (_, i) =>
  i % 9 === 4
    ? 'Why does nobody ever tell you this secret?'
    : 'We walked along the river until the old mill came into sight again.',
);

test('speech falls apart where a sentence ends or somebody pauses', () => {
  // Only 0.1 s follows “there.”, so it is the full stop that divides there. After “rains” there is
  // no stop, but a gap of 0.9 s.
  const words: TimedWord[] = [
    { w: 'Hello', s: 1, e: 1.4 },
    { w: 'there.', s: 1.4, e: 1.8 },
    { w: 'It', s: 1.9, e: 2 },
    { w: 'rains', s: 2, e: 2.5 },
    { w: 'again', s: 3.4, e: 3.8 },
  ];
  expect(speechSegments(film(10, { words }))).toEqual([
    { s: 1, e: 1.8, text: 'Hello there.' },
    { s: 1.9, e: 2.5, text: 'It rains' },
    { s: 3.4, e: 3.8, text: 'again' },
  ]);
});

test('without words, voices are told from the room, and a cough far away belongs to nobody', () => {
  // Gaps of 0.2 s and 0.7 s are bridged, those of 1 s and 2 s are not. The short sound at 20 joins
  // the voice after it, whereas the one at 2 has nobody near and stays alone.
  const spoken: [number, number][] = [
    [2, 2.3],
    [10, 14],
    [14.2, 18],
    [20, 20.5],
    [21.2, 26],
    [27, 33],
  ];
  expect(speechSegments(film(40, {}, spoken))).toEqual([
    { s: 2, e: 2.3 },
    { s: 10, e: 18 },
    { s: 20, e: 26 },
    { s: 27, e: 33 },
  ]);
});

test('where nobody speaks, the shots are cut into pieces', () => {
  expect(speechSegments(film(12, { cuts: [4] }))).toEqual([
    { s: 0, e: 4 },
    { s: 4, e: 8 },
    { s: 8, e: 12 },
  ]);
});

test.each([
  ['sentences', speak(TALK)],
  ['sentences without a pause', speak(TALK, 0)],
  [
    'a talk without a full stop',
    speak(
      TALK.map((text) => text.replace(/[.?]/g, '')),
      0,
    ),
  ],
])('no clip begins or ends inside a word: %s', (_, words) => {
  const an = film(words.at(-1)!.e + 2, { words });
  const clips = pickClips(an, { len: 'auto', n: 'auto' });
  // Without this, an empty result would pass the loop below.
  expect(clips.length).toBeGreaterThanOrEqual(3);
  for (const { s, e } of clips) {
    expect([isInsideWord(words, s), isInsideWord(words, e)]).toEqual([false, false]);
    expect(e - s).toBeGreaterThan(14);
    expect(e - s).toBeLessThan(70);
  }
});

test('by the voice alone, clips end in pauses as well', () => {
  // Voices of 4.4 s with 1.6 s of silence between them; the last one ends at 179.4 s.
  const spoken = Array.from({ length: 30 }, (_, i): [number, number] => [6 * i + 1, 6 * i + 5.4]);
  for (const { s, e } of pickClips(film(181, {}, spoken), { len: 'short', n: '10' })) {
    for (const t of [s, e]) expect(spoken.some(([from, to]) => t > from + 0.01 && t < to - 0.01)).toBe(false);
  }
});

test('the best clip begins with a question that makes people curious', () => {
  const words = speak(TALK);
  const [best, ...others] = pickClips(film(words.at(-1)!.e + 2, { words }), { len: 'auto', n: '5' });
  expect(best).toMatchObject({ score: 96, title: 'Why does nobody ever tell you this secret?' });
  expect(best!.reasons).toEqual(['Strong hook', 'Asks a question', 'Complete thought']);
  for (const { score } of others) expect(score).toBeLessThanOrEqual(96);
});

test.each([
  ['shorter than any clip', 8, 'auto', [[0, 8]], 90],
  ['just one clip long', 20, 'auto', [[0, 20]], 90],
] as const)('a video that is %s becomes one clip', (_, dur, len, ranges, score) => {
  const clips = pickClips(film(dur), { len, n: 'auto' });
  expect(clips.map(({ s, e }) => [s, e])).toEqual(ranges);
  expect(clips[0]).toMatchObject({ score, title: 'Highlight at 0:00' });
});

test('clips share less than a fifth of the shorter one', () => {
  const clips = pickClips(film(600), { len: 'mid', n: '10' });
  for (const [i, a] of clips.entries()) {
    for (const b of clips.slice(i + 1)) {
      // Negative for clips that lie apart, which passes as well. Clips of 30 s and 40 s must share
      // less than 6 s.
      const shared = Math.min(a.e, b.e) - Math.max(a.s, b.s);
      expect(shared).toBeLessThan(0.2 * Math.min(a.e - a.s, b.e - b.s));
    }
  }
});

test('a clip shows nothing of the shot before it or after it', () => {
  const words = speak(TALK.slice(0, 12), 1);
  // The segments are needed first, because the cuts are placed relative to them.
  const segments = speechSegments(film(100, { words }));
  // Some begin to speak just before the shot changes, or end just after it.
  const cuts = [segments[2]!.s + 0.1, segments[3]!.s - 0.05, segments[8]!.e + 0.1, segments[9]!.e - 0.1];
  const ranges = rankRanges(film(words.at(-1)!.e + 2, { words, cuts }), 'short');
  expect(ranges.length).toBeGreaterThan(6);
  for (const { s, e } of ranges) {
    // A cut exactly at an edge is fine. For a range from 10 to 30, one at 10.1 or 29.8 would show
    // a flash of another shot.
    for (const cut of cuts) expect((cut > s && cut < s + 0.25) || (cut < e && cut > e - 0.3)).toBe(false);
  }
});
