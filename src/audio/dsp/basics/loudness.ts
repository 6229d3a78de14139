/** How loud sound seems to people (LUFS), measured as broadcasters do. */
import type { Channels } from '../types';
import { toStereo } from './channels';
import { biquad, biquadCoeffs, type Coefficients } from './filters';

/** Loudness targets, as rows of a choice. */
export const LOUDNESS_PRESETS: readonly (readonly [lufs: string, label: string])[] = [
  ['-14', 'YouTube, Spotify, TikTok (−14 LUFS)'],
  ['-16', 'Podcasts, Apple Music (−16 LUFS)'],
  ['-23', 'TV broadcast (−23 LUFS)'],
  ['-11', 'Loud (−11 LUFS)'],
];

/** The ear's weighting: more above 1500 Hz, where heads catch sound, and little below 38 Hz. */
function weighting(rate: number): readonly [shelf: Coefficients, lowCut: Coefficients] {
  const a = 10 ** (4 / 40);
  const angle = (2 * Math.PI * 1500) / rate;
  const cos = Math.cos(angle);
  const edge = 2 * Math.sqrt(a) * (Math.sin(angle) / (2 * Math.SQRT1_2));
  const a0 = a + 1 - (a - 1) * cos + edge;
  const shelf: Coefficients = [
    (a * (a + 1 + (a - 1) * cos + edge)) / a0,
    (-2 * a * (a - 1 + (a + 1) * cos)) / a0,
    (a * (a + 1 + (a - 1) * cos - edge)) / a0,
    (2 * (a - 1 - (a + 1) * cos)) / a0,
    (a + 1 - (a - 1) * cos - edge) / a0,
  ];
  return [shelf, biquadCoeffs('hp', 38, 0.5, rate)];
}

export function kWeight(x: Float32Array, rate: number): Float32Array {
  const [shelf, lowCut] = weighting(rate);
  return biquad(biquad(x, ...shelf), ...lowCut);
}

/** Adds the energy of the weighted channel to the bins of `size` samples, without a copy of the channel. */
function addEnergy(x: Float32Array, rate: number, size: number, bins: Float64Array): void {
  const [[p0, p1, p2, q1, q2], [r0, r1, r2, s1, s2]] = weighting(rate);
  let x1 = 0;
  let x2 = 0;
  let y1 = 0;
  let y2 = 0;
  let z1 = 0;
  let z2 = 0;
  for (let bin = 0; bin < bins.length; bin++) {
    const end = Math.min(x.length, (bin + 1) * size);
    let energy = 0;
    for (let i = bin * size; i < end; i++) {
      const now = x[i]!;
      const y = p0 * now + p1 * x1 + p2 * x2 - q1 * y1 - q2 * y2;
      const z = r0 * y + r1 * y1 + r2 * y2 - s1 * z1 - s2 * z2;
      x2 = x1;
      x1 = now;
      y2 = y1;
      y1 = y;
      z2 = z1;
      z1 = z;
      energy += z * z;
    }
    bins[bin] = bins[bin]! + energy;
  }
}

export const lufsOf = (meanSquare: number) => -0.691 + 10 * Math.log10(meanSquare);
const mean = (values: readonly number[]) => values.reduce((sum, value) => sum + value, 0) / values.length;

/** Blocks are measured in steps of a tenth of a second. */
const STEPS_PER_SECOND = 10;
const BLOCK_STEPS = 4;

/**
 * The mean energy of each full tenth of a second, as it is heard in stereo. Those of the parts of a long sound in a row
 * are those of the whole.
 */
export function loudnessSteps(ch: Channels, rate: number): number[] {
  const length = ch[0]?.length ?? 0;
  const size = Math.max(1, Math.round(rate / STEPS_PER_SECOND));
  const bins = new Float64Array(Math.ceil(length / size));
  for (const channel of toStereo(ch)) addEnergy(channel, rate, size, bins);
  // A last bin that is not full would pull its blocks down.
  const full = Math.floor(length / size);
  // What is shorter than a block counts as one.
  if (full < BLOCK_STEPS) return [bins.reduce((sum, energy) => sum + energy, 0) / Math.max(1, length)];
  return Array.from(bins.subarray(0, full), (energy) => energy / size);
}

/** The mean of each so many steps in a row, beginning every `hop` steps. */
function windowsOf(steps: readonly number[], length: number, hop: number): number[] {
  const windows: number[] = [];
  for (let at = 0; at + length <= steps.length; at += hop) windows.push(mean(steps.slice(at, at + length)));
  return windows;
}

/** The energy of each 400 ms, ten a second. */
export function blocksOfSteps(steps: readonly number[]): number[] {
  return steps.length < BLOCK_STEPS ? [...steps] : windowsOf(steps, BLOCK_STEPS, 1);
}

/**
 * The mean energy of each 400 ms, ten a second, as it is heard in stereo. Those of the parts of a long sound
 * together tell the loudness of the whole.
 */
export function loudnessBlocks(ch: Channels, rate: number): number[] {
  return blocksOfSteps(loudnessSteps(ch, rate));
}

/** The loudest three seconds; of a shorter sound its loudness. */
export function shortTermOfSteps(steps: readonly number[]): number {
  const windows = windowsOf(steps, 3 * STEPS_PER_SECOND, STEPS_PER_SECOND / 2);
  if (windows.length === 0) return lufsOfBlocks(blocksOfSteps(steps));
  return lufsOf(Math.max(...windows) + 1e-12);
}

/** Loudness of what these blocks are taken from, pauses left out; minus infinity for silence. */
export function lufsOfBlocks(blocks: readonly number[]): number {
  const heard = blocks.filter((energy) => energy > 0 && lufsOf(energy) > -70);
  if (heard.length === 0) return Number.NEGATIVE_INFINITY;
  const gate = lufsOf(mean(heard)) - 10;
  return lufsOf(mean(heard.filter((energy) => lufsOf(energy) > gate)));
}

/** Loudness of the whole, as it is heard in stereo; minus infinity for silence. */
export function measureLufs(ch: Channels, rate: number): number {
  return lufsOfBlocks(loudnessBlocks(ch, rate));
}
