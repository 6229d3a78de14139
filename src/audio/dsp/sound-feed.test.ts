/*
 * Checks chunkLength for equal, rising and falling rates.
 */
import { expect, test } from 'vitest';
import { chunkLength } from './sound-feed';

test.each([
  [44_100, 48_000],
  [48_000, 44_100],
  [22_050, 44_100],
  [44_100, 44_100],
  [11_025, 96_000],
])('buffers of %d Hz sound end on whole frames of a %d Hz output', (rate, output) => {
  const length = chunkLength(rate, output);
  expect(Number.isInteger(length)).toBe(true);
  // 176,400 samples at 44.1 kHz make exactly 192,000 frames at 48 kHz.
  expect((length * output) % rate).toBe(0);
  expect(length / rate).toBeCloseTo(4, 0);
});
