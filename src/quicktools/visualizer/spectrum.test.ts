/*
 * Feeds made tones to the spectrum readers and checks where the bars rise, how they fall, and that
 * silence gives none. The readers keep state between calls, so the order of the reads matters.
 */
import { expect, test } from 'vitest';
import { qtSpectrum, spectrumOf } from './spectrum';

/** A second in which a tone sounds until the middle. */
const tone = (hz: number, sr: number) =>
  Float32Array.from({ length: sr }, (_, i) => (i < sr / 2 ? 0.5 * Math.sin((2 * Math.PI * hz * i) / sr) : 0));

/**
 * Of equally high bars it takes the lowest, as `indexOf` finds the first.
 */
const highest = (bars: Float32Array) => bars.indexOf(Math.max(...bars));

test.each([
  // From 40 Hz to 14,000, or to what the recording can hold.
  [60, 44_100, 0.05],
  [1000, 44_100, 0.55],
  [10_000, 44_100, 0.94],
  [10_000, 22_050, 0.98],
])('%i Hz at a rate of %i stands in its place, and falls slowly', (hz, sr, place) => {
  const read = qtSpectrum(tone(hz, sr), sr, 64);
  const bar = highest(read(0.25).bars);
  // 1000 Hz: ln(1000 / 40) / ln(14,000 / 40) is 0.55 of the way up, and one decimal allows 0.05
  // either side.
  expect(bar / 64).toBeCloseTo(place, 1);
  // Kept as a number, since each read overwrites the same array.
  const level = read(0.25).bars[bar]!;
  // At 0.9 s there is silence, so a bar loses 0.16 of its height in one read.
  expect(read(0.9).bars[bar]! / level).toBeCloseTo(0.84);
  expect(read(0.25).bars[bar]).toBeCloseTo(level);
});

test('both sides are heard, and there is silence beyond the ends', () => {
  const [left, right] = [tone(200, 8000), tone(2000, 8000)];
  const { bars, wave } = spectrumOf({ ch: [left, right], sr: 8000 }, 64)(0.25);
  expect(bars.filter((level) => level > 0.9).length).toBeGreaterThan(1);
  expect(wave).toHaveLength(256);
  expect(Math.max(...spectrumOf({ ch: [left], sr: 8000 }, 64)(-5).bars)).toBe(0);
});
