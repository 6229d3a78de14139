/*
 * Checks histCurve with evenly filled histograms, where the expected levels can be worked out by
 * hand, and with empty ones.
 */
import { expect, test } from 'vitest';
import { histCurve } from './match-curve';

/** As many pixels of each level as of any other, between two levels. */
const even = (from: number, to: number) =>
  Uint32Array.from({ length: 256 }, (_, level) => (level >= from && level <= to ? 100 : 0));

test('a dark clip gets the levels of a bright one, and the curve always rises', () => {
  const full = histCurve(even(0, 127), even(0, 255), 1);
  expect(full).toHaveLength(9);
  // Level 72 has 73/128 of the dark pixels at or below it; the bright clip reaches that share at
  // 145.
  const [x, y] = full[3]!;
  expect(x).toBeCloseTo(72 / 255);
  expect(y).toBeCloseTo(145 / 255, 1);
  expect(full.every(([, height], i) => i === 0 || height > full[i - 1]![1] || height === 1)).toBe(true);
  expect(histCurve(even(0, 127), even(0, 255), 0.5)[3]![1]).toBeCloseTo((x + y) / 2);
});

test('clips that look alike keep their colours', () => {
  for (const [x, y] of histCurve(even(0, 255), even(0, 255), 1)) expect(Math.abs(y - x)).toBeLessThan(0.02);
  expect(histCurve(new Uint32Array(256), new Uint32Array(256), 1)).toHaveLength(9);
});
