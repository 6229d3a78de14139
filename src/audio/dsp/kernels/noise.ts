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

/** The length of the frames in seconds, about: a syllable must not share one with the pause before it. */
const FRAME_SECONDS = 0.043;
const SHORTEST = 512;

/** Samples per frame at a rate: a power of two. */
export function noiseFrame(rate: number): number {
  return Math.max(SHORTEST, 2 ** Math.round(Math.log2(rate * FRAME_SECONDS)));
}

/** Frames begin so many samples apart. */
export const hopOf = (size: number) => size / 4;
export const binsOf = (size: number) => size / 2 + 1;
/** Four squared Hann windows a quarter apart add up to this. */
const OVERLAP = 1.5;
/** Frames for which a sound must last to count, so that blips of noise don't. */
const AHEAD = 3;
/** Seconds after which the gains no longer depend on where the work began. */
const SETTLE_SECONDS = 0.5;

/** The energy of every hop of the mix, from every fourth sample: enough to tell quiet from loud. */
export function hopEnergies({ ch }: Excerpt, hop: number): Float64Array {
  const mono = mixToMono(ch);
  const energies = new Float64Array(Math.ceil(mono.length / hop));
  for (let k = 0; k < energies.length; k++) {
    let energy = 0;
    for (let i = k * hop; i < Math.min(mono.length, (k + 1) * hop); i += 4) energy += mono[i]! * mono[i]!;
    energies[k] = energy;
  }
  return energies;
}

/** The starts of the quietest tenth of the frames in their order, given the energy of each hop. */
export function quietFrames(hops: Float64Array, length: number, size: number): number[] {
  const hop = hopOf(size);
  const count = Math.max(1, Math.floor((length - size) / hop) + 1);
  const frames = Array.from({ length: count }, (_, k) => ({
    start: k * hop,
    energy: length < size ? 0 : hops[k]! + hops[k + 1]! + hops[k + 2]! + hops[k + 3]!,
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
export function powerSum({ ch, start }: Excerpt, frames: readonly number[], size: number): Float64Array {
  const mono = mixToMono(ch);
  const fft = makeFFT(size);
  const window = hann(size);
  const re = new Float64Array(size);
  const im = new Float64Array(size);
  const sum = new Float64Array(binsOf(size));
  for (const frame of frames) {
    for (let i = 0; i < size; i++) re[i] = (mono[frame - start + i] ?? 0) * window[i]!;
    im.fill(0);
    fft(re, im);
    for (let b = 0; b < sum.length; b++) sum[b] = sum[b]! + re[b]! * re[b]! + im[b]! * im[b]!;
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
const firstFrame = (from: number, size: number) => Math.floor(from / hopOf(size)) + 1;
const endFrame = (length: number, size: number) => Math.ceil((length + size) / hopOf(size)) - 1;
const lastFrame = (to: number, length: number, size: number) =>
  Math.min(endFrame(length, size), Math.floor((to - 1 + size) / hopOf(size)));
const settling = (from: number, rate: number, size: number) =>
  Math.max(0, firstFrame(from, size) - Math.ceil((SETTLE_SECONDS * rate) / hopOf(size)));
/** Frame 0 ends where the recording begins. */
const startOf = (frame: number, size: number) => frame * hopOf(size) - size;

/** The samples that `gateNoise` must see for a window. */
export function noiseReach(from: number, to: number, length: number, rate: number): [from: number, to: number] {
  const size = noiseFrame(rate);
  return [startOf(settling(from, rate, size), size), startOf(lastFrame(to, length, size) + AHEAD, size) + size];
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
  const size = re.length;
  const bins = left.length;
  for (let b = 0; b < bins; b++) {
    const m = (size - b) & (size - 1);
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
    for (let b = 1; b < bins - 1; b++) smooth[b] = (own[b - 1]! + 2 * own[b]! + own[b + 1]!) / 4;
    smooth[bins - 1] = (own[bins - 2]! + 3 * own[bins - 1]!) / 4;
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
  for (let i = 0; i < level.length; i++) {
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
  const bins = level.length;
  for (let b = 2; b < bins - 2; b++) {
    const sum = level[b - 2]! + level[b - 1]! + level[b]! + level[b + 1]! + level[b + 2]!;
    gains[b] = table[Math.floor(sum * fifth + 0.5)]!;
  }
  // The lowest and the highest have fewer neighbours.
  for (const b of [0, 1, bins - 2, bins - 1]) {
    const around = level.subarray(Math.max(0, b - 2), b + 3);
    gains[b] =
      table[Math.floor((around.reduce((sum, value) => sum + value, 0) / around.length) * scale + 0.5)]!;
  }
}

/** Both channels' gains on their common spectrum. */
function apply({ re, im }: Spectrum, left: Float64Array, right: Float64Array): void {
  const size = re.length;
  for (let b = 0; b < left.length; b++) {
    const m = (size - b) & (size - 1);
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
  const size = noiseFrame(w.rate);
  const hop = hopOf(size);
  const bins = binsOf(size);
  const fft = makeFFT(size);
  const window = hann(size);
  const above = 10 ** ((-2 + (w.sens - 1) * 4) / 10);
  const threshold = Float64Array.from(w.noise, (power) => power * above + 1e-30);
  const steps: GateSteps = {
    reduce: w.reduce,
    opening: w.reduce / Math.max(1, (0.012 * w.rate) / hop),
    closing: w.reduce / Math.max(1, (0.1 * w.rate) / hop),
  };
  const table = gainTable(w.reduce);
  const first = firstFrame(w.from, size);
  const last = lastFrame(w.to, w.length, size);
  const end = endFrame(w.length, size);

  const { ch } = w.sound;
  const left = ch[0]!;
  const right = ch[1] ?? null;
  const arrays = (count: number) => ch.map(() => new Float64Array(count));
  const raw = arrays(bins);
  const levels = arrays(bins);
  const gains = arrays(bins);
  const ring: Spectrum[] = Array.from({ length: AHEAD + 1 }, () => ({
    re: new Float64Array(size),
    im: new Float64Array(size),
    power: arrays(bins),
  }));
  const sums = arrays(size);
  const out = ch.map(() => borrow(w.to - w.from));

  const begin = settling(w.from, w.rate, size);
  for (let j = begin; j <= last + AHEAD; j++) {
    if (j <= end) {
      const frame = ring[j % ring.length]!;
      const at = startOf(j, size) - w.sound.start;
      for (let i = 0; i < size; i++) frame.re[i] = left[at + i]! * window[i]!;
      if (right) for (let i = 0; i < size; i++) frame.im[i] = right[at + i]! * window[i]!;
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
      for (let i = 0; i < size; i++) sum[i] = sum[i]! + wave[i]! * window[i]!;
      // No later frame reaches the first hop: it is done.
      const at = startOf(t, size) - w.from;
      const done = out[c]!;
      for (let i = Math.max(0, -at); i < hop && at + i < done.length; i++) done[at + i] = sum[i]! / OVERLAP;
      sum.copyWithin(0, hop);
      sum.fill(0, size - hop);
    }
  }
  return out;
}
