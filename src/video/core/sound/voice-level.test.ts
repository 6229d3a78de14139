/*
 * Checks which stretches `typicalStretches` picks to stand for a whole sound. The stretches are
 * made up from block energies of a steady loudness, so no sound is decoded. The choice is then
 * judged by its loudness against that of all stretches, or by where the chosen ones begin.
 */
import { expect, test } from 'vitest';
import { lufsOfBlocks } from '../../../audio/dsp';
import { type Measured, typicalStretches } from './voice-level';

/** Ten seconds at each loudness, one after the other. */
const stretches = (...loudness: number[]): Measured[] =>
  loudness.map((lufs, i) => ({
    from: 10 * i,
    to: 10 * (i + 1),
    blocks: Array.from({ length: 97 }, () => 10 ** ((lufs + 0.691) / 10)),
  }));
const many = (count: number, lufs: number) => Array.from({ length: count }, () => lufs);

test('a few stretches are as loud as the whole, wherever its loud part lies', () => {
  for (const loudness of [
    [...many(60, -20), ...many(120, -32)],
    [...many(100, -26), ...many(20, -14), ...many(60, -90)],
    Array.from({ length: 300 }, (_, i) => -30 + 12 * Math.sin(i)),
  ]) {
    const all = stretches(...loudness);
    // Stretches are ten seconds long and start at 0, so `from / 10` is the index that leads back
    // to the blocks.
    const chosen = typicalStretches(all).map(({ from }) => all[from / 10]!);
    expect(chosen.length).toBe(12);
    const heard = (some: readonly Measured[]) => lufsOfBlocks(some.flatMap(({ blocks }) => blocks));
    expect(Math.abs(heard(chosen) - heard(all))).toBeLessThan(1);
  }
});

test('pauses are left out, and silence gives none', () => {
  // Both at -60 lie more than 20 LU below the whole. The others come back in order of time,
  // although they are chosen in order of loudness.
  expect(typicalStretches(stretches(-60, -20, -24, -60)).map(({ from }) => from)).toEqual([10, 20]);
  expect(typicalStretches(stretches(-Infinity, -Infinity))).toEqual([]);
});
