/** Changes the level of one band of frequencies during one stretch of time, with soft edges in both directions. */
import { clamp, dbToGain } from '../../../shell';
import { hann, makeFFT } from '../basics/fft';
import type { FrequencyRange, SampleRange } from '../types';
import { borrow } from '../work/memory';
import type { Excerpt } from './window';

const SIZE = 2048;
const HOP = SIZE / 4;
/** What the squared windows of all frames over a sample add up to. */
const OVERLAP = 1.5;
/** The fades at the edges: octaves across the band's limits, samples across the ends of the stretch. */
const FADE_OCTAVES = 1 / 6;
const FADE_SAMPLES = 1024;
const TURNED_DOWN_DB = -12;
const REMOVED_DB = -60;

/** How far the change reaches beyond the stretch, and how many samples a window looks at on both its sides. */
export const BOX_REACH = SIZE;

export interface SpectralBox {
  /** Keeping means to remove everything else in that time. */
  mode: 'remove' | 'down' | 'keep';
  time: SampleRange;
  band: FrequencyRange;
}

export interface BoxWindow {
  /** [from, to) with `BOX_REACH` more on either side. Windows join without a seam at multiples of 512 samples. */
  sound: Excerpt;
  from: number;
  to: number;
  rate: number;
  box: SpectralBox;
}

export function changeBox({ sound, from, to, rate, box }: BoxWindow): Float32Array[] {
  const { a, b } = box.time;
  const gains = gainsOf(box, rate);
  const window = hann(SIZE);
  const transform = makeFFT(SIZE);
  const re = new Float64Array(SIZE);
  const im = new Float64Array(SIZE);
  const result = sound.ch.map(() => borrow(to - from).fill(0));

  // A gain that is the same for a frequency and its mirror lets two channels share one transform.
  for (let channel = 0; channel < sound.ch.length; channel += 2) {
    const parts = sound.ch.slice(channel, channel + 2).map((source, index) => ({
      source,
      frame: index === 0 ? re : im,
      sum: new Float64Array(to - from),
      target: result[channel + index]!,
    }));
    for (let start = from - SIZE + HOP; start < to; start += HOP) {
      const centre = start + SIZE / 2;
      const strength = clamp(Math.min(centre - a, b - centre) / FADE_SAMPLES + 0.5, 0, 1);
      if (parts.length === 1) im.fill(0);
      for (const { source, frame } of parts) {
        const at = start - sound.start;
        for (let i = 0; i < SIZE; i++) frame[i] = source[at + i]! * window[i]!;
      }
      if (strength > 0) {
        transform(re, im);
        for (let bin = 0; bin < SIZE; bin++) {
          const gain = 1 + (gains[Math.min(bin, SIZE - bin)]! - 1) * strength;
          re[bin] = re[bin]! * gain;
          im[bin] = im[bin]! * gain;
        }
        transform(re, im, true);
      }
      const at = start - from;
      const end = Math.min(SIZE, to - start);
      for (const { frame, sum } of parts) {
        for (let i = Math.max(0, -at); i < end; i++) sum[at + i] = sum[at + i]! + frame[i]! * window[i]!;
      }
    }
    for (const { sum, target } of parts) {
      for (let i = 0; i < target.length; i++) target[i] = sum[i]! / OVERLAP;
    }
  }
  return result;
}

/** The gain of each frequency in the middle of the stretch. */
function gainsOf({ mode, band }: SpectralBox, rate: number): Float64Array {
  const inside = mode === 'keep' ? 1 : dbToGain(mode === 'down' ? TURNED_DOWN_DB : REMOVED_DB);
  const outside = mode === 'keep' ? dbToGain(REMOVED_DB) : 1;
  return Float64Array.from({ length: SIZE / 2 + 1 }, (_, bin) => {
    const hz = (bin * rate) / SIZE;
    const octaves = bin === 0 ? -9 : Math.min(Math.log2(hz / band.lo), Math.log2(band.hi / hz));
    return outside + (inside - outside) * clamp(octaves / FADE_OCTAVES + 0.5, 0, 1);
  });
}
