/*
 * Checks with plain numbers how a part's edges move to beats and how taps become a tempo. The taps
 * outlive each test, so every series starts seconds after the last tap.
 */
import { expect, test } from 'vitest';
import { partBetween, tapTempo } from './beats';

test('the edges of a part go to the beats beside them', () => {
  const beat = { bpm: 120, beat0: 0.1 };
  for (const [a, b, part] of [
    [1.05, 3.18, [1.1, 3.1]],
    // Backwards, and one edge between two beats.
    [3.05, 0.85, [0.85, 3.1]],
    [0.02, 1.1, [0.1, 1.1]],
    [1, 1.1, null],
  ] as const) {
    // At 120 BPM, 1.05 is beat 1.9 and goes to 1.10. Rounding hides floating-point remainders.
    const found = partBetween(a, b, beat);
    expect(found?.map((edge) => edge.toFixed(2)) ?? null).toEqual(part?.map((edge) => edge.toFixed(2)) ?? null);
  }
  expect(partBetween(1.03, 2.07, { bpm: null, beat0: 0 })).toEqual([1.03, 2.07]);
});

test('three taps tell the tempo, and a pause begins anew', () => {
  expect([1000, 1500, 2000, 2510].map((now) => tapTempo(now))).toEqual([null, null, 120, 119.2]);
  expect([9000, 9400, 9800].map((now) => tapTempo(now))).toEqual([null, null, 150]);
});

test('whoever taps along with a slowed song gets the tempo of the song', () => {
  // Taps one second apart are 60 BPM, and 60 / 0.5 is 120.
  expect([20_000, 21_000, 22_000].map((now) => tapTempo(now, 0.5))).toEqual([null, null, 120]);
});
