/**
 * Changes the level of one band of frequencies during one stretch of time, with soft edges in both directions.
 * It works piece by piece, so that hours need no more memory than seconds, and runs in a worker.
 */
import { clamp, dbToGain } from '../../../shell';
import { type FrequencyRange, hann, makeFFT } from '../../dsp';

const SIZE = 2048;
const HOP = SIZE / 4;
/** What the squared windows of all frames over a sample add up to. */
const OVERLAP = 1.5;
/** The fades at the edges: octaves across the band's limits, samples across the selection's ends. */
const FADE_OCTAVES = 1 / 6;
const FADE_SAMPLES = 1024;
const TURNED_DOWN_DB = -12;
const REMOVED_DB = -60;

/** How far the change reaches beyond the selection, and how many samples a piece needs on both its sides. */
export const BOX_MARGIN = SIZE;

export type BoxMode = 'remove' | 'down' | 'keep';

export interface BoxRequest {
  /** The piece to change, with `BOX_MARGIN` more samples on either side; zeros beyond the clip. */
  ch: Float32Array[];
  sr: number;
  mode: BoxMode;
  band: FrequencyRange;
  /** The selection, counted from the first sample of the piece itself. */
  a: number;
  b: number;
}

/** The changed piece without its margins. Pieces join without a seam when their lengths are multiples of 512. */
export function changeBox({ ch, sr, mode, band, a, b }: BoxRequest): Float32Array[] {
  const length = (ch[0]?.length ?? 0) - 2 * BOX_MARGIN;
  const gains = binGains(sr, mode, band);
  const window = hann(SIZE);
  const transform = makeFFT(SIZE);
  const re = new Float64Array(SIZE);
  const im = new Float64Array(SIZE);
  const result = ch.map(() => new Float32Array(length));

  // A gain that is the same for a frequency and its mirror lets two channels share one transform.
  for (let channel = 0; channel < ch.length; channel += 2) {
    const sources = ch.slice(channel, channel + 2);
    const sums = sources.map(() => new Float64Array(length));
    for (let start = HOP; start < length + BOX_MARGIN; start += HOP) {
      const centre = start - BOX_MARGIN + SIZE / 2;
      const strength = clamp(Math.min(centre - a, b - centre) / FADE_SAMPLES + 0.5, 0, 1);
      [re, im].forEach((part, index) => {
        const source = sources[index];
        for (let i = 0; i < SIZE; i++) part[i] = source ? source[start + i]! * window[i]! : 0;
      });
      if (strength > 0) {
        transform(re, im);
        for (let bin = 0; bin <= SIZE / 2; bin++) {
          const gain = 1 + (gains[bin]! - 1) * strength;
          re[bin] = re[bin]! * gain;
          im[bin] = im[bin]! * gain;
          if (bin === 0 || bin === SIZE / 2) continue;
          re[SIZE - bin] = re[SIZE - bin]! * gain;
          im[SIZE - bin] = im[SIZE - bin]! * gain;
        }
        transform(re, im, true);
      }
      const at = start - BOX_MARGIN;
      const first = Math.max(0, -at);
      const end = Math.min(SIZE, length - at);
      sums.forEach((sum, index) => {
        const part = index === 0 ? re : im;
        for (let i = first; i < end; i++) sum[at + i] = sum[at + i]! + part[i]! * window[i]!;
      });
    }
    sums.forEach((sum, index) => {
      const target = result[channel + index]!;
      for (let i = 0; i < length; i++) target[i] = sum[i]! / OVERLAP;
    });
  }
  return result;
}

/** The gain of each frequency in the middle of the selection. */
function binGains(sr: number, mode: BoxMode, band: FrequencyRange): Float64Array {
  const inside = mode === 'keep' ? 1 : dbToGain(mode === 'down' ? TURNED_DOWN_DB : REMOVED_DB);
  const outside = mode === 'keep' ? dbToGain(REMOVED_DB) : 1;
  return Float64Array.from({ length: SIZE / 2 + 1 }, (_, bin) => {
    const hz = (bin * sr) / SIZE;
    const octaves = bin === 0 ? -9 : Math.min(Math.log2(hz / band.lo), Math.log2(band.hi / hz));
    return outside + (inside - outside) * clamp(octaves / FADE_OCTAVES + 0.5, 0, 1);
  });
}
