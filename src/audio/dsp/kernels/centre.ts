/** What stands in the middle of a stereo recording, most often the voice, apart from the rest. */
import { hann, makeFFT } from '../fft';
import type { Channels } from '../types';

export interface CentreExtraction {
  /** How alike left and right must be to count as the middle, 0 to 1. */
  thr: number;
  pow: number;
  /** The band in Hz in which the middle is looked for. */
  lo: number;
  hi: number;
  /** "vocals" keeps the middle; anything else removes it. */
  keep: string;
}

const N = 4096;
const HOP = N / 4;
const BINS = N / 2 + 1;
const WINDOWS = 1.5;

export function vocal(
  ch: Channels,
  rate: number,
  p: CentreExtraction,
  progress?: (fraction: number) => void,
): Float32Array[] {
  const [left, right] = ch;
  if (!left || !right) throw new Error('The middle can only be found in stereo.');
  const fft = makeFFT(N);
  const window = hann(N);
  const length = left.length;
  const frames = Math.ceil((length + N) / HOP);
  const from = Math.max(1, Math.floor((p.lo * N) / rate));
  const to = Math.min(BINS - 1, Math.ceil((p.hi * N) / rate));
  const sums = [new Float64Array(length + 2 * N), new Float64Array(length + 2 * N)] as const;
  const re = new Float64Array(N);
  const im = new Float64Array(N);
  const mask = new Float64Array(BINS);
  const held = new Float64Array(BINS);

  for (let frame = 0; frame < frames; frame++) {
    const start = frame * HOP - N;
    // Both real signals go through one transform and are told apart by its symmetry.
    for (let i = 0; i < N; i++) {
      re[i] = (left[start + i] ?? 0) * window[i]!;
      im[i] = (right[start + i] ?? 0) * window[i]!;
    }
    fft(re, im);
    const spectrum = (b: number) => {
      const m = (N - b) % N;
      const lr = (re[b]! + re[m]!) / 2;
      const li = (im[b]! - im[m]!) / 2;
      const rr = (im[b]! + im[m]!) / 2;
      const ri = (re[m]! - re[b]!) / 2;
      return [lr, li, rr, ri] as const;
    };
    mask.fill(0);
    for (let b = from; b <= to; b++) {
      const [lr, li, rr, ri] = spectrum(b);
      const power = lr * lr + li * li + rr * rr + ri * ri;
      const alike = power > 1e-20 ? (2 * (lr * rr + li * ri)) / power : 0;
      mask[b] = alike <= p.thr ? 0 : ((alike - p.thr) / (1 - p.thr)) ** p.pow;
    }
    for (let b = 0; b < BINS; b++) {
      const smooth = ((mask[b - 1] ?? mask[b]!) + 2 * mask[b]! + (mask[b + 1] ?? mask[b]!)) / 4;
      held[b] = 0.4 * held[b]! + 0.6 * smooth;
    }
    for (let b = 0; b < BINS; b++) {
      const m = (N - b) % N;
      const [lr, li, rr, ri] = spectrum(b);
      const cr = (held[b]! * (lr + rr)) / 2;
      const ci = (held[b]! * (li + ri)) / 2;
      const keep = p.keep === 'vocals';
      const [ar, ai, br, bi] = keep ? [cr, ci, cr, ci] : [lr - cr, li - ci, rr - cr, ri - ci];
      re[b] = ar - bi;
      im[b] = ai + br;
      if (m !== b) {
        re[m] = ar + bi;
        im[m] = br - ai;
      }
    }
    fft(re, im, true);
    for (let i = 0; i < N; i++) {
      const at = frame * HOP + i;
      sums[0][at] = sums[0][at]! + re[i]! * window[i]!;
      sums[1][at] = sums[1][at]! + im[i]! * window[i]!;
    }
    if (frame % 32 === 0) progress?.(frame / frames);
  }
  return sums.map((sum) => Float32Array.from({ length }, (_, k) => sum[k + N]! / WINDOWS));
}
