/*
 * Checks block levels against values worked out directly from the samples, first for an unedited
 * channel, then for channels made by edits. Repeatable noise serves as sound, and a loop without a
 * worker completes the levels and counts the blocks it had to measure. The measured channels are
 * shared by the tests of their group, which must not change them.
 */
import { describe, expect, it } from 'vitest';
import {
  addBlocks,
  carryPeaks,
  endOfUnknown,
  measureBlocks,
  PEAK_BLOCK,
  peakStats,
  peaksOf,
  takeOverBlocks,
} from './peaks';

/** Noise that swells, so that no two stretches are alike. */
function swell(length: number, seed = 1): Float32Array {
  let random = seed;
  return Float32Array.from({ length }, (_, i) => {
    // `>>> 0` keeps the state an unsigned 32-bit number, so the division below gives values from
    // -1 up to just under 1.
    random = (Math.imul(random, 1664525) + 1013904223) >>> 0;
    return (random / 2 ** 31 - 1) * (0.2 + 0.8 * Math.abs(Math.sin(i / 9000)));
  });
}

/** Completes the channel's levels; answers how many blocks had to be measured for that. */
function measureRest(channel: Float32Array): number {
  const peaks = peaksOf(channel);
  let measured = 0;
  while (peaks.next < peaks.mn.length) {
    // Taking over moves `next` on by itself and isn't counted; only what remains is measured.
    if (takeOverBlocks(peaks)) continue;
    const [from, to] = [peaks.next, endOfUnknown(peaks)];
    addBlocks(peaks, measureBlocks(channel.subarray(from * PEAK_BLOCK, to * PEAK_BLOCK)));
    measured += to - from;
  }
  return measured;
}

function plainly(channel: Float32Array, from: number, to: number) {
  const part = channel.subarray(from, to);
  return {
    min: part.reduce((low, value) => Math.min(low, value)),
    max: part.reduce((high, value) => Math.max(high, value)),
    rms: Math.sqrt(part.reduce((sum, value) => sum + value * value, 0) / part.length),
  };
}

/**
 * `peakStats` widens ranges of 512 samples or more to whole blocks, so such a range must start and
 * end on block borders to match.
 */
function expectLevels(channel: Float32Array, from: number, to: number): void {
  const found = peakStats(channel, from, to);
  const real = plainly(channel, from, to);
  expect(found?.min).toBeCloseTo(real.min, 6);
  expect(found?.max).toBeCloseTo(real.max, 6);
  expect(found?.rms).toBeCloseTo(real.rms, 4);
}

describe('levels of a channel', () => {
  const channel = swell(100_000);
  measureRest(channel);

  it.each([
    ['a single sample', 777, 778],
    ['less than two blocks, read sample by sample', 1000, 1511],
    ['whole blocks', 2 * PEAK_BLOCK, 9 * PEAK_BLOCK],
    ['groups of blocks with loose ones at both ends', 3 * PEAK_BLOCK, 390 * PEAK_BLOCK],
  ])('are those of its samples: %s', (_, from, to) => expectLevels(channel, from, to));

  it('end with the channel, whose last block is short', () => {
    // Sample 99,000 lies in block 386, which starts at 98,816, and the end is cut to the channel's
    // 100,000.
    expect(peakStats(channel, 99_000, 200_000)?.max).toBeCloseTo(plainly(channel, 98_816, 100_000).max, 6);
    expect(peakStats(channel, 100_000, 100_100)).toBeNull();
    expect(peakStats(channel, 500, 500)).toBeNull();
  });

  it('are guessed from a few samples until somebody has measured them', () => {
    const fresh = swell(400_000);
    // Registers the channel with no block known; without this, `peakStats` would read every sample
    // instead of guessing.
    peaksOf(fresh);
    const guess = peakStats(fresh, 0, 400_000);
    expect(guess?.max).toBeGreaterThan(0.7);
    expect(guess?.rms).toBeCloseTo(plainly(fresh, 0, 400_000).rms, 1);
  });
});

describe('after an edit', () => {
  const before = swell(200_000);
  measureRest(before);
  const edit = (a: number, b: number, inserted: Float32Array) => {
    const after = new Float32Array(before.length - (b - a) + inserted.length);
    after.set(before.subarray(0, a));
    after.set(inserted, a);
    after.set(before.subarray(b), a + inserted.length);
    // Must come before anything asks for the new channel's levels, since a channel that already
    // has some is passed over.
    carryPeaks([before], [after], a, b, inserted.length);
    return after;
  };

  // The last number is the blocks to measure. In the first case 100,000 to 110,000 touches blocks
  // 390 to 429, so 40; when the length changes, everything from the edit to the end counts, as in
  // 743 - 585 = 158.
  it.each([
    ['a part of the same length', 100_000, 110_000, swell(10_000, 7), 40],
    ['nothing', 150_000, 160_000, new Float32Array(0), 158],
    ['a longer part', 180_000, 181_000, swell(9000, 7), 110],
  ])('that puts %s in place of a range, only what it touched is measured', (_, a, b, inserted, blocks) => {
    const after = edit(a, b, inserted);
    expect(measureRest(after)).toBe(blocks);
    for (let from = 0; from + 2560 <= after.length; from += 2560) expectLevels(after, from, from + 2560);
    expectLevels(after, 0, Math.floor(after.length / PEAK_BLOCK) * PEAK_BLOCK);
  });

  it('the sound behind a cut shows by its old levels until it is measured, also after a second cut', () => {
    // The cut of 50,000 samples is taken as 195 blocks, 80 samples short, so the old levels match
    // only roughly.
    const first = edit(1000, 51_000, new Float32Array(0));
    const second = first.subarray(9000).slice();
    carryPeaks([first], [second], 0, 9000, 0);
    for (const after of [first, second]) {
      const shown = peakStats(after, 64 * PEAK_BLOCK, 192 * PEAK_BLOCK);
      const real = plainly(after, 64 * PEAK_BLOCK, 192 * PEAK_BLOCK);
      expect(shown?.max).toBeCloseTo(real.max, 1);
      expect(shown?.rms).toBeCloseTo(real.rms, 1);
      // The very end has no old block behind it.
      expect(peakStats(after, after.length - 1000, after.length)?.max).toBeGreaterThan(0);
    }
  });
});
