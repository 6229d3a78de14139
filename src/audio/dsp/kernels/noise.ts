/** Noise reduction: what lies near the noise's own spectrum is turned down, frequency by frequency. */
import { mixToMono } from '../basics/channels';
import { hann, makeFFT } from '../basics/fft';
import { borrow } from '../work/memory';
import type { Excerpt } from './window';

export interface NoiseReduction {
  /** How far noise is turned down, in dB. */
  reduce: number;
  /** 1 (careful) to 4 (thorough). */
  sens: number;
  /** The noise's spectrum as "profile" gives it; found in the quietest parts when missing. */
  profile?: Float32Array | null;
}

const SIZE = 2048;
export const NOISE_FRAME = SIZE;
export const NOISE_HOP = SIZE / 4;
const HOP = NOISE_HOP;
export const NOISE_BINS = SIZE / 2 + 1;
const BINS = NOISE_BINS;
/** Four squared Hann windows a quarter apart add up to this. */
const OVERLAP = 1.5;
/** Frames for which a sound must last to count, so that blips of noise don't. */
const AHEAD = 3;
/** Seconds after which the gains no longer depend on where the work began. */
const SETTLE_SECONDS = 0.5;

/** The energy of every hop of the mix, from every fourth sample: enough to tell quiet from loud. */
export function hopEnergies({ ch }: Excerpt): Float64Array {
  const mono = mixToMono(ch);
  const energies = new Float64Array(Math.ceil(mono.length / HOP));
  for (let k = 0; k < energies.length; k++) {
    let energy = 0;
    for (let i = k * HOP; i < Math.min(mono.length, (k + 1) * HOP); i += 4) energy += mono[i]! * mono[i]!;
    energies[k] = energy;
  }
  return energies;
}

/** The starts of the quietest tenth of the frames in their order, given the energy of each hop. */
export function quietFrames(hops: Float64Array, length: number): number[] {
  const count = Math.max(1, Math.floor((length - SIZE) / HOP) + 1);
  const frames = Array.from({ length: count }, (_, k) => ({
    start: k * HOP,
    energy: length < SIZE ? 0 : hops[k]! + hops[k + 1]! + hops[k + 2]! + hops[k + 3]!,
  }));
  // Digital silence says nothing about the noise of a recording.
  const heard = frames.filter(({ energy }) => energy > 1e-10);
  const pool = (heard.length > 0 ? heard : frames).sort((a, b) => a.energy - b.energy);
  return pool
    .slice(0, Math.max(3, Math.ceil(pool.length * 0.1)))
    .map(({ start }) => start)
    .sort((a, b) => a - b);
}

/** The summed power spectrum of the mix over frames that begin at these samples of the recording. */
export function powerSum({ ch, start }: Excerpt, frames: readonly number[]): Float64Array {
  const mono = mixToMono(ch);
  const fft = makeFFT(SIZE);
  const window = hann(SIZE);
  const re = new Float64Array(SIZE);
  const im = new Float64Array(SIZE);
  const sum = new Float64Array(BINS);
  for (const frame of frames) {
    for (let i = 0; i < SIZE; i++) re[i] = (mono[frame - start + i] ?? 0) * window[i]!;
    im.fill(0);
    fft(re, im);
    for (let b = 0; b < BINS; b++) sum[b] = sum[b]! + re[b]! * re[b]! + im[b]! * im[b]!;
  }
  return sum;
}

/** One second channel at most: two real signals share each transform. */
export interface NoiseWindow {
  sound: Excerpt;
  /** The samples to give back. */
  from: number;
  to: number;
  /** The recording's length. */
  length: number;
  rate: number;
  reduce: number;
  sens: number;
  noise: Float32Array;
}

/** The frames that reach into a window: the first has begun before it. */
const firstFrame = (from: number) => Math.floor(from / HOP) + 1;
const lastFrame = (to: number, length: number) =>
  Math.min(Math.ceil((length + SIZE) / HOP) - 1, Math.floor((to - 1 + SIZE) / HOP));
const settling = (from: number, rate: number) =>
  Math.max(0, firstFrame(from) - Math.ceil((SETTLE_SECONDS * rate) / HOP));
/** Frame 0 ends where the recording begins. */
const startOf = (frame: number) => frame * HOP - SIZE;

/** The samples that `gateNoise` must see for a window. */
export function noiseReach(from: number, to: number, length: number, rate: number): [from: number, to: number] {
  return [startOf(settling(from, rate)), startOf(lastFrame(to, length) + AHEAD) + SIZE];
}

interface Spectrum {
  re: Float64Array;
  im: Float64Array;
  /** Per channel, smoothed over neighbouring frequencies. */
  power: readonly Float64Array[];
}

/** Power of both signals that went through one transform, told apart by their symmetry. */
function measure({ re, im, power }: Spectrum, raw: readonly Float64Array[]): void {
  const [left, right] = raw as [Float64Array, Float64Array | undefined];
  for (let b = 0; b < BINS; b++) {
    const m = (SIZE - b) & (SIZE - 1);
    const sumR = re[b]! + re[m]!;
    const difI = im[b]! - im[m]!;
    left[b] = (sumR * sumR + difI * difI) / 4;
    if (right) {
      const sumI = im[b]! + im[m]!;
      const difR = re[b]! - re[m]!;
      right[b] = (sumI * sumI + difR * difR) / 4;
    }
  }
  for (let c = 0; c < raw.length; c++) {
    const own = raw[c]!;
    const smooth = power[c]!;
    smooth[0] = (3 * own[0]! + own[1]!) / 4;
    for (let b = 1; b < BINS - 1; b++) smooth[b] = (own[b - 1]! + 2 * own[b]! + own[b + 1]!) / 4;
    smooth[BINS - 1] = (own[BINS - 2]! + 3 * own[BINS - 1]!) / 4;
  }
}

/** Moves each frequency's level (dB) towards open or closed by what it may in one frame. */
function follow(
  level: Float64Array,
  coming: readonly Float64Array[],
  threshold: Float64Array,
  steps: GateSteps,
) {
  const [a, b, c, d] = coming as [Float64Array, Float64Array, Float64Array, Float64Array];
  const { reduce, opening, closing } = steps;
  for (let i = 0; i < BINS; i++) {
    const need = threshold[i]!;
    const now = level[i]!;
    if (a[i]! >= need && b[i]! >= need && c[i]! >= need && d[i]! >= need) {
      level[i] = Math.min(now + opening, 0);
    } else {
      level[i] = Math.max(now - closing, -reduce);
    }
  }
}

interface GateSteps {
  reduce: number;
  opening: number;
  closing: number;
}

/** Steps from open to closed for which the gain is worked out: less than a hundredth of a dB apart. */
const GAIN_STEPS = 4096;

function gainTable(reduce: number): Float64Array {
  return Float64Array.from({ length: GAIN_STEPS + 1 }, (_, step) => 10 ** ((-reduce * step) / GAIN_STEPS / 20));
}

/** Levels averaged over five neighbours, as gains. */
function gainsOf(level: Float64Array, gains: Float64Array, table: Float64Array, reduce: number): void {
  const scale = reduce > 0 ? -GAIN_STEPS / reduce : 0;
  const fifth = scale / 5;
  for (let b = 2; b < BINS - 2; b++) {
    const sum = level[b - 2]! + level[b - 1]! + level[b]! + level[b + 1]! + level[b + 2]!;
    gains[b] = table[Math.floor(sum * fifth + 0.5)]!;
  }
  // The lowest and the highest have fewer neighbours.
  for (const b of [0, 1, BINS - 2, BINS - 1]) {
    const around = level.subarray(Math.max(0, b - 2), b + 3);
    gains[b] =
      table[Math.floor((around.reduce((sum, value) => sum + value, 0) / around.length) * scale + 0.5)]!;
  }
}

/** Both channels' gains on their common spectrum. */
function apply({ re, im }: Spectrum, left: Float64Array, right: Float64Array): void {
  for (let b = 0; b < BINS; b++) {
    const m = (SIZE - b) & (SIZE - 1);
    const both = (left[b]! + right[b]!) / 2;
    const apart = (left[b]! - right[b]!) / 2;
    const bR = re[b]!;
    const bI = im[b]!;
    const mR = re[m]!;
    const mI = im[m]!;
    re[b] = both * bR + apart * mR;
    im[b] = both * bI - apart * mI;
    if (m !== b) {
      re[m] = both * mR + apart * bR;
      im[m] = both * mI - apart * bI;
    }
  }
}

export function gateNoise(w: NoiseWindow): Float32Array[] {
  const fft = makeFFT(SIZE);
  const window = hann(SIZE);
  const above = 10 ** ((-2 + (w.sens - 1) * 4) / 10);
  const threshold = Float64Array.from(w.noise, (power) => power * above + 1e-30);
  const steps: GateSteps = {
    reduce: w.reduce,
    opening: w.reduce / Math.max(1, (0.012 * w.rate) / HOP),
    closing: w.reduce / Math.max(1, (0.1 * w.rate) / HOP),
  };
  const table = gainTable(w.reduce);
  const first = firstFrame(w.from);
  const last = lastFrame(w.to, w.length);
  const end = Math.ceil((w.length + SIZE) / HOP) - 1;

  const { ch } = w.sound;
  const left = ch[0]!;
  const right = ch[1] ?? null;
  const arrays = (size: number) => ch.map(() => new Float64Array(size));
  const raw = arrays(BINS);
  const levels = arrays(BINS);
  const gains = arrays(BINS);
  const ring: Spectrum[] = Array.from({ length: AHEAD + 1 }, () => ({
    re: new Float64Array(SIZE),
    im: new Float64Array(SIZE),
    power: arrays(BINS),
  }));
  const sums = arrays(SIZE);
  const out = ch.map(() => borrow(w.to - w.from));

  const begin = settling(w.from, w.rate);
  for (let j = begin; j <= last + AHEAD; j++) {
    if (j <= end) {
      const frame = ring[j % ring.length]!;
      const at = startOf(j) - w.sound.start;
      for (let i = 0; i < SIZE; i++) frame.re[i] = left[at + i]! * window[i]!;
      if (right) for (let i = 0; i < SIZE; i++) frame.im[i] = right[at + i]! * window[i]!;
      else frame.im.fill(0);
      fft(frame.re, frame.im);
      measure(frame, raw);
    }
    const t = j - AHEAD;
    if (t < begin) continue;
    for (let c = 0; c < ch.length; c++) {
      const coming = ring.map((_, k) => ring[Math.min(end, t + k) % ring.length]!.power[c]!);
      follow(levels[c]!, coming, threshold, steps);
    }
    if (t < first) continue;

    const frame = ring[t % ring.length]!;
    for (let c = 0; c < ch.length; c++) gainsOf(levels[c]!, gains[c]!, table, w.reduce);
    apply(frame, gains[0]!, gains[1] ?? gains[0]!);
    fft(frame.re, frame.im, true);
    for (let c = 0; c < ch.length; c++) {
      const sum = sums[c]!;
      const wave = c === 0 ? frame.re : frame.im;
      for (let i = 0; i < SIZE; i++) sum[i] = sum[i]! + wave[i]! * window[i]!;
      // No later frame reaches the first hop: it is done.
      const at = startOf(t) - w.from;
      const done = out[c]!;
      for (let i = Math.max(0, -at); i < HOP && at + i < done.length; i++) done[at + i] = sum[i]! / OVERLAP;
      sum.copyWithin(0, HOP);
      sum.fill(0, SIZE - HOP);
    }
  }
  return out;
}
