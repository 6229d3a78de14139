/** What stands in the middle of a stereo recording, most often the voice, apart from the rest. */
import { hann, makeFFT } from '../basics/fft';
import { borrow } from '../work/memory';
import type { Excerpt } from './window';

export interface CentreExtraction {
  /** How alike left and right must be to count as the middle, 0 to 1. */
  thr: number;
  /** Above 1, only the surest parts stay strong. */
  pow: number;
  /** The band in Hz in which the middle is looked for. */
  lo: number;
  hi: number;
  /** "vocals" keeps the middle; anything else takes it out. */
  keep: string;
}

const SIZE = 4096;
const HOP = SIZE / 4;
const BINS = SIZE / 2 + 1;
/** Four squared Hann windows a quarter apart add up to this. */
const OVERLAP = 1.5;
/** Of the mask, what stays from one frame to the next. */
const HELD = 0.4;
/** Frames after which nothing is left of it. */
const SETTLE = 24;

export interface CentreWindow {
  sound: Excerpt;
  /** The samples to give back. */
  from: number;
  to: number;
  rate: number;
  p: CentreExtraction;
}

const startOf = (frame: number) => frame * HOP - SIZE;
const firstFrame = (from: number) => Math.floor(from / HOP) + 1;
const lastFrame = (to: number) => Math.floor((to - 1 + SIZE) / HOP);

/** The samples that `takeCentre` must see for a window. */
export function centreReach(from: number, to: number): [from: number, to: number] {
  return [startOf(Math.max(0, firstFrame(from) - SETTLE)), startOf(lastFrame(to)) + SIZE];
}

/** How much of each frequency is the middle. Left and right are the two parts of one transform. */
function findMask(re: Float64Array, im: Float64Array, mask: Float64Array, rate: number, p: CentreExtraction) {
  const low = Math.max(1, Math.floor((p.lo * SIZE) / rate));
  const high = Math.min(BINS - 1, Math.ceil((p.hi * SIZE) / rate));
  mask.fill(0);
  for (let b = low; b <= high; b++) {
    const m = SIZE - b;
    const leftR = re[b]! + re[m]!;
    const leftI = im[b]! - im[m]!;
    const rightR = im[b]! + im[m]!;
    const rightI = re[m]! - re[b]!;
    const power = leftR * leftR + leftI * leftI + rightR * rightR + rightI * rightI;
    // Each part is twice as large as the channel's own spectrum.
    const alike = power > 4e-20 ? (2 * (leftR * rightR + leftI * rightI)) / power : 0;
    if (alike > p.thr) mask[b] = ((alike - p.thr) / (1 - p.thr)) ** p.pow;
  }
}

export function takeCentre({ sound, from, to, rate, p }: CentreWindow): Float32Array[] {
  const [left, right] = sound.ch as [Float32Array, Float32Array];
  const fft = makeFFT(SIZE);
  const window = hann(SIZE);
  const re = new Float64Array(SIZE);
  const im = new Float64Array(SIZE);
  const mask = new Float64Array(BINS);
  const held = new Float64Array(BINS);
  const keep = p.keep === 'vocals';
  const sums = [new Float64Array(SIZE), new Float64Array(SIZE)] as const;
  const out = [borrow(to - from), borrow(to - from)] as const;

  const first = firstFrame(from);
  for (let frame = Math.max(0, first - SETTLE); frame <= lastFrame(to); frame++) {
    const at = startOf(frame) - sound.start;
    for (let i = 0; i < SIZE; i++) {
      re[i] = left[at + i]! * window[i]!;
      im[i] = right[at + i]! * window[i]!;
    }
    fft(re, im);
    findMask(re, im, mask, rate, p);
    for (let b = 0; b < BINS; b++) {
      const smooth = (mask[Math.max(0, b - 1)]! + 2 * mask[b]! + mask[Math.min(BINS - 1, b + 1)]!) / 4;
      held[b] = HELD * held[b]! + (1 - HELD) * smooth;
    }
    if (frame < first) continue;

    // The middle M = mask * (L + R) / 2 is symmetric in both channels, so L + iR changes by (1 + i) M.
    for (let b = 0; b < BINS; b++) {
      const m = (SIZE - b) & (SIZE - 1);
      const half = held[b]! / 4;
      const midR = half * (re[b]! + re[m]! + im[b]! + im[m]!);
      const midI = half * (im[b]! - im[m]! + re[m]! - re[b]!);
      const base = keep ? 0 : 1;
      const sign = keep ? 1 : -1;
      const bR = base * re[b]! + sign * (midR - midI);
      const bI = base * im[b]! + sign * (midR + midI);
      if (m !== b) {
        re[m] = base * re[m]! + sign * (midR + midI);
        im[m] = base * im[m]! + sign * (midR - midI);
      }
      re[b] = bR;
      im[b] = bI;
    }
    fft(re, im, true);
    for (const c of [0, 1] as const) {
      const sum = sums[c];
      const wave = c === 0 ? re : im;
      for (let i = 0; i < SIZE; i++) sum[i] = sum[i]! + wave[i]! * window[i]!;
      const done = out[c];
      const to = startOf(frame) - from;
      for (let i = Math.max(0, -to); i < HOP && to + i < done.length; i++) done[to + i] = sum[i]! / OVERLAP;
      sum.copyWithin(0, HOP);
      sum.fill(0, SIZE - HOP);
    }
  }
  // The same on both sides, to the last bit.
  if (keep) out[1].set(out[0]);
  return [...out];
}
