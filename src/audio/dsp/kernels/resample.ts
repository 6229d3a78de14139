/**
 * Sound read at other times than it was recorded at: another sample rate, another speed. What the new rate can't
 * hold is taken out first, since it would come back as tones that were never there; what it can hold stays.
 *
 * A transform cuts the band and gives the sound at a rate at which it moves slowly from sample to sample. Between
 * those samples a short curve is exact, which is several times faster than one long filter.
 */
import { makeFFT, type Transform } from '../basics/fft';
import { borrow } from '../work/memory';
import type { Excerpt } from './window';

/** Of half the lower rate, what passes whole: 20.3 kHz of CD sound. */
const PASS = 0.92;
/** dB between what passes and what must not, and the window's shape for it. */
const REJECTION = 100;
const SHAPE = 0.1102 * (REJECTION - 8.7);
/** Samples that the short curve looks at, on both sides together. */
const TAPS = 12;
const CURVE_SHAPE = 10.2;
/** Places between two samples for which the curve is worked out when they don't repeat. */
const PHASES = 512;
/** Rates that people use together repeat their places after this many samples at most. */
const MOST_PHASES = 2048;

function bessel(x: number): number {
  let sum = 1;
  let term = 1;
  for (let k = 1; term > 1e-14 * sum; k++) {
    term *= (x / (2 * k)) ** 2;
    sum += term;
  }
  return sum;
}

/** A sinc of this width, faded out towards `reach` (Kaiser's window). */
function taper(x: number, width: number, reach: number, shape: number): number {
  if (Math.abs(x) >= reach) return 0;
  const sinc = x === 0 ? width : Math.sin(Math.PI * width * x) / (Math.PI * x);
  return (sinc * bessel(shape * Math.sqrt(1 - (x / reach) ** 2))) / bessel(shape);
}

interface Curve {
  /** Places between two samples, evenly apart. */
  phases: number;
  /** For each of them, the weights of the samples around it; then once more for the first. */
  weights: Float64Array;
}

const curves = new Map<number, Curve>();

/** Places at multiples of the step, exactly where they repeat soon. */
function curveFor(step: number): Curve {
  let phases = 1;
  while (phases <= MOST_PHASES && Math.abs(step * phases - Math.round(step * phases)) > 1e-9) phases++;
  if (phases > MOST_PHASES) phases = PHASES;
  let curve = curves.get(phases);
  if (!curve) {
    const weights = new Float64Array((phases + 1) * TAPS);
    for (let phase = 0; phase <= phases; phase++) {
      for (let tap = 0; tap < TAPS; tap++) {
        weights[phase * TAPS + tap] = taper(tap - TAPS / 2 + 1 - phase / phases, 1, TAPS / 2, CURVE_SHAPE);
      }
    }
    curve = { phases, weights };
    curves.set(phases, curve);
  }
  return curve;
}

interface Plan {
  /** Samples per transform there, and per transform back. */
  size: number;
  wide: number;
  /** Samples at each end of a block that only serve the filter and the curve. */
  margin: number;
  /** What is left of each frequency. */
  response: Float64Array;
  there: Transform;
  back: Transform;
}

let lastPlan: { band: number; plan: Plan } | null = null;

/** `band` is what may stay, as a part of half the rate. */
function planFor(band: number): Plan {
  if (lastPlan?.band === band) return lastPlan.plan;
  const edge = (1 - PASS) * band;
  const half = Math.ceil((REJECTION - 8) / (2.285 * Math.PI * edge) / 2);
  const size = 2 ** Math.max(11, Math.ceil(Math.log2(half * 16)));
  // At least twice the rate that the band needs.
  const wide = size * 2 ** Math.ceil(Math.log2(2 * band));
  const there = makeFFT(size);

  const response = new Float64Array(size);
  for (let n = -half; n <= half; n++) {
    response[(n + size) % size] = taper(n, band - edge / 2, half + 1, SHAPE);
  }
  there(response, new Float64Array(size));
  const scale = wide / size;
  for (let k = 0; k < size; k++) response[k] = response[k]! * scale;
  const margin = half + Math.ceil(((TAPS / 2 + 1) * size) / wide);
  const plan = { size, wide, margin, response, there, back: makeFFT(wide) };
  lastPlan = { band, plan };
  return plan;
}

/** Output samples `from` to `to`, read `step` input samples apart. One or two channels. */
export interface ResampleWindow {
  sound: Excerpt;
  from: number;
  to: number;
  step: number;
}

const bandFor = (step: number) => Math.min(1, 1 / step);

/** The samples that `readAt` must see. */
export function resampleReach(from: number, to: number, step: number): [from: number, to: number] {
  const { size, margin } = planFor(bandFor(step));
  return [Math.floor(from * step) - margin, Math.ceil(to * step) + size];
}

export function readAt({ sound, from, to, step }: ResampleWindow): Float32Array[] {
  const plan = planFor(bandFor(step));
  const { size, wide, margin } = plan;
  const [left, right] = sound.ch as [Float32Array, Float32Array | undefined];
  const re = new Float64Array(size);
  const im = new Float64Array(size);
  const wideRe = new Float64Array(wide);
  const wideIm = new Float64Array(wide);
  const ratio = wide / size;
  const curve = curveFor(step * ratio);
  const out = sound.ch.map(() => borrow(to - from));

  for (let next = from; next < to; ) {
    // The block's first sample, and the last time that it serves.
    const start = Math.floor(next * step) - margin;
    const end = start + size - margin;
    for (let i = 0, at = start - sound.start; i < size; i++, at++) re[i] = left[at]!;
    if (right) for (let i = 0, at = start - sound.start; i < size; i++, at++) im[i] = right[at]!;
    else im.fill(0);
    plan.there(re, im);
    spread(re, im, wideRe, wideIm, plan.response);
    plan.back(wideRe, wideIm, true);

    const last = Math.min(to, Math.max(next + 1, Math.floor(end / step)));
    const at = (next * step - start) * ratio;
    between(wideRe, out[0]!, next - from, last - from, at, step * ratio, curve);
    if (right) between(wideIm, out[1]!, next - from, last - from, at, step * ratio, curve);
    next = last;
  }
  return out;
}

/** The filtered spectrum, with room above it or without its empty top. */
function spread(
  re: Float64Array,
  im: Float64Array,
  wideRe: Float64Array,
  wideIm: Float64Array,
  response: Float64Array,
): void {
  const half = Math.min(re.length, wideRe.length) / 2;
  wideRe.fill(0, half, wideRe.length - half + 1);
  wideIm.fill(0, half, wideIm.length - half + 1);
  const shift = wideRe.length - re.length;
  for (let k = 0; k < half; k++) {
    wideRe[k] = re[k]! * response[k]!;
    wideIm[k] = im[k]! * response[k]!;
  }
  for (let k = re.length - half + 1; k < re.length; k++) {
    wideRe[k + shift] = re[k]! * response[k]!;
    wideIm[k + shift] = im[k]! * response[k]!;
  }
}

/** Twelve samples of `x` from `i` on, by the weights from `w` on: written out, it takes half the time of a loop. */
function weigh(x: Float64Array, i: number, weights: Float64Array, w: number): number {
  return (
    weights[w]! * x[i]! +
    weights[w + 1]! * x[i + 1]! +
    weights[w + 2]! * x[i + 2]! +
    (weights[w + 3]! * x[i + 3]! + weights[w + 4]! * x[i + 4]! + weights[w + 5]! * x[i + 5]!) +
    (weights[w + 6]! * x[i + 6]! + weights[w + 7]! * x[i + 7]! + weights[w + 8]! * x[i + 8]!) +
    (weights[w + 9]! * x[i + 9]! + weights[w + 10]! * x[i + 10]! + weights[w + 11]! * x[i + 11]!)
  );
}

/** Fills a channel from one place to another with the sound at `at`, `at + step` … */
function between(
  x: Float64Array,
  out: Float32Array,
  from: number,
  to: number,
  at: number,
  step: number,
  { phases, weights }: Curve,
): void {
  for (let i = from; i < to; i++) {
    const time = at + (i - from) * step;
    const whole = Math.floor(time);
    const place = (time - whole) * phases;
    const phase = Math.floor(place + 1e-6);
    const rest = place - phase;
    const first = whole - TAPS / 2 + 1;
    const value = weigh(x, first, weights, phase * TAPS);
    out[i] = rest < 1e-5 ? value : value + rest * (weigh(x, first, weights, (phase + 1) * TAPS) - value);
  }
}
