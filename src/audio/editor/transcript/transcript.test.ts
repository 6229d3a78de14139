/*
 * Checks the arithmetic that ties words to sound: which range a cut of some words takes, how
 * ranges are joined, where later times move to, and how words become text and captions. The range
 * tests read the shared A and ATR, which are filled before each test and reset after it; the other
 * functions get all they need as arguments.
 */
import { afterEach, beforeEach, expect, it } from 'vitest';
import { A } from '../state';
import { ATR, atrWordRange, mergeRanges, timeAfter } from './state';
import { atrPlainText, transcriptSrt } from './text';

const words = (...times: readonly (readonly [string, number, number])[]) =>
  times.map(([w, s, e]) => ({ w, s, e }));

beforeEach(() => {
  // At 1000 samples per second the clip lasts 10 s.
  Object.assign(A, { sr: 1000, len: 10_000 });
  ATR.words = words(['Well,', 0.05, 0.4], ['um', 0.5, 0.8], ['yes', 1.5, 1.9], ['.', 1.9, 2]);
});

afterEach(() => {
  Object.assign(A, { sr: 44_100, len: 0 });
  ATR.words = null;
});

// The first word can't start before 0, and ends at 0.4 + 0.06. The last starts where its neighbour
// ends, at 1.9, and runs 0.12 s past its own end.
it.each([
  ['the first word', 0, 0, 0, 0.46],
  ['one in the middle, up to its neighbours', 1, 1, 0.4, 0.86],
  ['the last word', 3, 3, 1.9, 2.12],
  ['several, chosen backwards', 2, 1, 0.4, 1.88],
])('cutting %s', (_, i, j, start, end) => {
  const [from, to] = atrWordRange(i, j);
  expect(from).toBeCloseTo(start, 9);
  expect(to).toBeCloseTo(end, 9);
});

it('joins cuts with next to nothing between them, and moves what lies behind', () => {
  const cuts = mergeRanges(
    [
      [5, 6],
      [-1, 0.5],
      [0.52, 1],
      [3, 3.005],
      [9.5, 20],
    ],
    10,
  );
  // [-1, 0.5] is clamped to 0 and joined to [0.52, 1] over a gap of 0.02; the 5 ms range is
  // dropped, and 20 becomes 10.
  expect(cuts).toEqual([
    [0, 1],
    [5, 6],
    [9.5, 10],
  ]);
  // 5.5 lies inside a cut and falls to its start, 5, less the 1 s removed before it. At 10 all
  // three cuts are behind, 2.5 s together.
  expect([0.7, 2, 5.5, 7, 10].map((time) => timeAfter(cuts, time))).toEqual([0, 1, 4, 5, 7.5]);
});

it('reads as text with paragraphs, and as captions', () => {
  const said = words(['Hello', 0, 0.3], ['there', 0.4, 0.8], ['!', 0.8, 0.9], ['Next', 2.5, 2.8]);
  expect(atrPlainText(said)).toBe('Hello there!\n\nNext');
  // Each word starts a second after the last, so the second cue runs from w8 at 8 s to the end of
  // w15 at 15.5 s.
  const long = Array.from({ length: 20 }, (_, i) => ({ w: `w${i}`, s: i, e: i + 0.5 }));
  const cues = transcriptSrt(long).split('\n\n');
  expect(cues).toHaveLength(3);
  expect(cues[1]).toBe('2\n00:00:08,000 --> 00:00:15,500\nw8 w9 w10 w11 w12 w13 w14 w15');
});
