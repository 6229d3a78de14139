/** Noise reduction: what lies near the noise's own spectrum is turned down, frequency by frequency. */
import { mixToMono } from '../channels';
import { hann, makeFFT, type Transform } from '../fft';
import type { Channels } from '../types';

export interface NoiseReduction {
  /** How far noise is turned down, in dB. */
  reduce: number;
  /** 1 (careful) to 4 (thorough). */
  sens: number;
  /** The noise's spectrum as `profile` gives it; found in the quietest parts when missing. */
  profile?: Float32Array | null;
}

const N = 2048;
const HOP = N / 4;
const BINS = N / 2 + 1;
/** Four squared Hann windows a quarter apart add up to this. */
const WINDOWS = 1.5;
/** Frames that a frequency opens ahead of the sound. */
const AHEAD = 3;

function spectrumMean(
  x: Float32Array,
  starts: readonly number[],
  window: Float64Array,
  fft: Transform,
): Float32Array {
  const re = new Float64Array(N);
  const im = new Float64Array(N);
  const sum = new Float64Array(BINS);
  for (const start of starts) {
    for (let i = 0; i < N; i++) re[i] = (x[start + i] ?? 0) * window[i]!;
    im.fill(0);
    fft(re, im);
    for (let b = 0; b < BINS; b++) sum[b] = sum[b]! + re[b]! ** 2 + im[b]! ** 2;
  }
  return Float32Array.from(sum, (power) => power / Math.max(1, starts.length));
}

function frameStarts(length: number): number[] {
  const starts: number[] = [];
  for (let start = 0; start + N <= length; start += HOP) starts.push(start);
  return starts.length > 0 ? starts : [0];
}

/** The mean power spectrum of a stretch of noise: 1025 values. */
export function profile(ch: Channels): Float32Array {
  const mono = mixToMono(ch);
  return spectrumMean(mono, frameStarts(mono.length), hann(N), makeFFT(N));
}

/** The spectrum of the quietest tenth. */
function autoProfile(ch: Channels, window: Float64Array, fft: Transform): Float32Array {
  const mono = mixToMono(ch);
  const frames = frameStarts(mono.length).map((start) => {
    let energy = 0;
    for (let i = start; i < start + N && i < mono.length; i += 4) energy += mono[i]! ** 2;
    return { start, energy };
  });
  // Digital silence says nothing about the noise of a recording.
  const heard = frames.filter(({ energy }) => energy > 1e-10);
  const pool = (heard.length > 0 ? heard : frames).sort((a, b) => a.energy - b.energy);
  const quiet = pool.slice(0, Math.max(3, Math.ceil(pool.length * 0.1)));
  return spectrumMean(
    mono,
    quiet.map(({ start }) => start),
    window,
    fft,
  );
}

export function nr(
  ch: Channels,
  rate: number,
  p: NoiseReduction,
  progress?: (fraction: number) => void,
): Float32Array[] {
  const fft = makeFFT(N);
  const window = hann(N);
  const noise = p.profile ?? autoProfile(ch, window, fft);
  const above = 10 ** ((-2 + (p.sens - 1) * 4) / 10);
  const threshold = Float64Array.from({ length: BINS }, (_, b) => noise[b]! * above + 1e-30);
  const closing = p.reduce / Math.max(1, (0.1 * rate) / HOP);
  const opening = p.reduce / Math.max(1, (0.012 * rate) / HOP);
  const length = ch[0]?.length ?? 0;
  const frames = Math.ceil((length + N) / HOP);

  return ch.map((x, c) => {
    const sum = new Float64Array(length + 2 * N);
    const ring = Array.from({ length: AHEAD + 1 }, () => ({
      re: new Float64Array(N),
      im: new Float64Array(N),
      power: new Float64Array(BINS),
    }));
    const raw = new Float64Array(BINS);
    const level = new Float64Array(BINS);
    for (let j = 0; j < frames + AHEAD; j++) {
      if (j < frames) {
        const { re, im, power } = ring[j % ring.length]!;
        const start = j * HOP - N;
        for (let i = 0; i < N; i++) re[i] = (x[start + i] ?? 0) * window[i]!;
        im.fill(0);
        fft(re, im);
        for (let b = 0; b < BINS; b++) raw[b] = re[b]! ** 2 + im[b]! ** 2;
        for (let b = 0; b < BINS; b++) {
          power[b] = ((raw[b - 1] ?? raw[b]!) + 2 * raw[b]! + (raw[b + 1] ?? raw[b]!)) / 4;
        }
      }
      const t = j - AHEAD;
      if (t < 0) continue;
      const { re, im } = ring[t % ring.length]!;
      const coming: Float64Array[] = [];
      for (let k = t; k <= Math.min(frames - 1, j); k++) coming.push(ring[k % ring.length]!.power);
      for (let b = 0; b < BINS; b++) {
        let least = Number.POSITIVE_INFINITY;
        for (const power of coming) least = Math.min(least, power[b]!);
        const target = least >= threshold[b]! ? 0 : -p.reduce;
        const now = level[b]!;
        level[b] = target > now ? Math.min(target, now + opening) : Math.max(target, now - closing);
      }
      for (let b = 0; b < BINS; b++) {
        const from = Math.max(0, b - 2);
        const to = Math.min(BINS - 1, b + 2);
        let around = 0;
        for (let k = from; k <= to; k++) around += level[k]!;
        const gain = 10 ** (around / (to - from + 1) / 20);
        re[b] = re[b]! * gain;
        im[b] = im[b]! * gain;
        if (b > 0 && b < N / 2) {
          re[N - b] = re[N - b]! * gain;
          im[N - b] = im[N - b]! * gain;
        }
      }
      fft(re, im, true);
      for (let i = 0; i < N; i++) sum[t * HOP + i] = sum[t * HOP + i]! + re[i]! * window[i]!;
      if (t % 64 === 0) progress?.((c * frames + t) / (frames * ch.length));
    }
    return Float32Array.from({ length }, (_, k) => sum[k + N]! / WINDOWS);
  });
}
