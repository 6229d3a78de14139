/**
 * Clicks, crackle and mouth noises. Sound can be foretold from the samples before it; a click cannot. Where the
 * error of that forecast stands alone, high above all that surrounds it, the few samples are written anew so that
 * they fit what comes before and after them. Everything else stays as it was, bit for bit.
 */
import { borrow } from '../work/memory';
import type { Excerpt } from './window';

/** How many samples the forecast looks back. */
const ORDER = 32;
/** Samples that are judged with one forecast, and how far around them it is learned. */
const BLOCK = 1024;
const AROUND = 512;
/** Below this (-74 dB) nobody hears a tick, and the rounding of 16-bit files begins. */
const QUIETEST = 2e-4;

interface Sensitivity {
  /** How far a click must stand out from the usual error, and from the highest other one near it. */
  over: number;
  alone: number;
  /** The longest click, in seconds. */
  longest: number;
}

const SENSITIVITY: Readonly<Record<string, Sensitivity>> = {
  low: { over: 24, alone: 5, longest: 0.002 },
  medium: { over: 12, alone: 3, longest: 0.003 },
  high: { over: 7, alone: 2, longest: 0.005 },
};

/** The voice's own pulses come at least every 12 ms; a click has nothing like it that near. */
const NEAR = 0.0125;

export interface ClickWindow {
  sound: Excerpt;
  /** The part to clean; its beginning is a multiple of 1024. */
  from: number;
  to: number;
  rate: number;
  /** "low", "medium" or "high". */
  sens: string;
}

/** What has to be known around a part to clean it; never past the ends, where silence would look like a click. */
export function clickReach(from: number, to: number, length: number, rate: number): readonly [number, number] {
  const around = Math.ceil((NEAR + SENSITIVITY['high']!.longest) * rate) + AROUND + ORDER;
  return [Math.max(0, from - around), Math.min(length, to + BLOCK + around)];
}

/** The cleaned part, and how many clicks began in it. */
export function removeClicks({ sound, from, to, rate, sens }: ClickWindow): {
  ch: Float32Array[];
  found: number;
} {
  const wanted = SENSITIVITY[sens] ?? SENSITIVITY['medium']!;
  let found = 0;
  const ch = sound.ch.map((x) => {
    found += cleanPart(x, from - sound.start, to - sound.start, rate, wanted);
    const cleaned = borrow(to - from);
    cleaned.set(x.subarray(from - sound.start, to - sound.start));
    return cleaned;
  });
  return { ch, found };
}

function cleanPart(x: Float32Array, begin: number, stop: number, rate: number, wanted: Sensitivity): number {
  const near = Math.round(NEAR * rate);
  const longest = Math.round(wanted.longest * rate);
  const margin = near + longest;
  const inBlock = new Float32Array(BLOCK);
  const sorted = new Float32Array(BLOCK);
  const errors = new Float32Array(BLOCK + 2 * margin);
  const backward = new Float32Array(errors.length);
  let found = 0;
  for (let start = begin; start < stop; start += BLOCK) {
    const learnHere = () => learn(x, start - AROUND);
    const forecast = learnHere();
    if (!forecast) continue;
    readErrors(x, start, forecast, -1, inBlock);
    sorted.set(inBlock);
    const usual = sorted.sort()[BLOCK >> 1]!;
    const limit = Math.max(QUIETEST, usual * wanted.over);
    if (sorted[BLOCK - 1]! < limit) continue;

    // The forecast runs both ways: it errs from a click's first sample on, and backwards from its last.
    const from = start - margin;
    readErrors(x, from, forecast, -1, errors);
    readErrors(x, from, forecast, 1, backward);
    const low = Math.max(QUIETEST / 4, usual * 4);
    for (let i = margin; i < margin + BLOCK; i++) {
      if (errors[i]! < limit) continue;
      const first = startOf(errors, i, low);
      const smeared = endOf(errors, i, low);
      let end = smeared;
      while (end > first + 1 && backward[end - 1]! < low) end--;
      const rest = Math.max(highest(errors, first - near, first), highest(errors, smeared, smeared + near));
      const stands = highest(errors, first, smeared) > rest * wanted.alone;
      if (stands && end - first <= longest && rewrite(x, from + first, from + end, forecast)) {
        if (from + first >= begin) found++;
        // The click itself had spoiled the forecast; without it, the second writing fits better.
        const better = learnHere();
        if (better) rewrite(x, from + first, from + end, better);
      }
      i = smeared;
    }
  }
  return found;
}

/** A click goes on as long as the error stays high; single low values in between don't end it. */
const PAUSE = 12;

function endOf(errors: Float32Array, at: number, low: number): number {
  let last = at;
  for (let i = at; i < errors.length && i - last <= PAUSE; i++) if (errors[i]! > low) last = i;
  return last + 1;
}

function startOf(errors: Float32Array, at: number, low: number): number {
  let first = at;
  for (let i = at; i >= 0 && first - i <= PAUSE; i--) if (errors[i]! > low) first = i;
  return first;
}

function highest(errors: Float32Array, from: number, to: number): number {
  let most = 0;
  const end = Math.min(errors.length, to);
  for (let i = Math.max(0, from); i < end; i++) if (errors[i]! > most) most = errors[i]!;
  return most;
}

const LEARNED = BLOCK + 2 * AROUND;
/** Likenesses are summed four at a time. */
const LAGS = ORDER + 4;
const FADE = Float64Array.from(
  { length: LEARNED },
  (_, i) => 0.5 - 0.5 * Math.cos((2 * Math.PI * (i + 0.5)) / LEARNED),
);

/** Weights of the last samples that foretell the next one with the least error; none for silence. */
function learn(x: Float32Array, from: number): Float64Array | null {
  // Silence in front saves asking for each sample whether there is one so far back.
  const shaped = new Float64Array(LAGS + LEARNED);
  const end = Math.min(from + LEARNED, x.length);
  for (let at = Math.max(0, from); at < end; at++) shaped[LAGS + at - from] = x[at]! * FADE[at - from]!;
  const likeness = new Float64Array(LAGS);
  for (let lag = 0; lag < LAGS; lag += 4) {
    let a = 0;
    let b = 0;
    let c = 0;
    let d = 0;
    for (let i = LAGS; i < shaped.length; i++) {
      const sample = shaped[i]!;
      a += sample * shaped[i - lag]!;
      b += sample * shaped[i - lag - 1]!;
      c += sample * shaped[i - lag - 2]!;
      d += sample * shaped[i - lag - 3]!;
    }
    likeness.set([a, b, c, d], lag);
  }
  if (likeness[0]! < 1e-9) return null;
  // A trace of noise keeps pure tones solvable.
  likeness[0] = likeness[0]! * (1 + 1e-9);
  let error = likeness[0]!;
  const weights = new Float64Array(ORDER);
  const before = new Float64Array(ORDER);
  for (let k = 0; k < ORDER; k++) {
    let rest = likeness[k + 1]!;
    for (let i = 0; i < k; i++) rest -= weights[i]! * likeness[k - i]!;
    const mirror = rest / error;
    before.set(weights);
    weights[k] = mirror;
    for (let i = 0; i < k; i++) weights[i] = before[i]! - mirror * before[k - 1 - i]!;
    error *= 1 - mirror * mirror;
    if (error <= 0) return null;
  }
  return weights;
}

type Side = -1 | 1;

/** How far samples from `start` on are from what those before them (-1) or after them (1) foretell. */
function readErrors(x: Float32Array, start: number, forecast: Float64Array, side: Side, out: Float32Array) {
  const first = Math.max(0, ORDER - start);
  const end = Math.min(out.length, x.length - ORDER - start);
  out.fill(0);
  for (let i = first; i < end; i++) out[i] = Math.abs(errorAt(x, start + i, forecast, side));
}

function errorAt(x: Float32Array, at: number, forecast: Float64Array, side: Side): number {
  let near = 0;
  let far = 0;
  for (let k = 0; k < ORDER; k += 2) {
    near += forecast[k]! * x[at + side * (k + 1)]!;
    far += forecast[k + 1]! * x[at + side * (k + 2)]!;
  }
  return x[at]! - near - far;
}

/** Writes the samples in [from, to) with which the forecast errs least, there and where later ones build on them. */
function rewrite(x: Float32Array, from: number, to: number, forecast: Float64Array): boolean {
  const size = to - from;
  if (from < ORDER || to + ORDER > x.length || size < 1) return false;
  const old = x.slice(from, to);
  x.fill(0, from, to);
  // What a sample adds to the error k samples later.
  const weight = (k: number) => (k === 0 ? 1 : -forecast[k - 1]!);
  const errors = Float64Array.from({ length: size + ORDER }, (_, i) => errorAt(x, from + i, forecast, -1));
  const aims = new Float64Array(size);
  for (let i = 0; i < size; i++) {
    let sum = 0;
    for (let k = 0; k <= ORDER; k++) sum -= weight(k) * errors[i + k]!;
    aims[i] = sum;
  }
  const band = Float64Array.from({ length: ORDER + 1 }, (_, lag) => {
    let sum = 0;
    for (let k = lag; k <= ORDER; k++) sum += weight(k) * weight(k - lag);
    return sum;
  });
  const solved = solveBand(band, aims);
  x.set(solved ?? old, from);
  return solved !== null;
}

/** Solves equations whose symmetric matrix has the same band of values beside its diagonal in each row. */
function solveBand(band: Float64Array, aims: Float64Array): Float64Array | null {
  const size = aims.length;
  const reach = band.length - 1;
  // The triangle of which the matrix is the square; row i holds the columns from i - reach to i.
  const triangle = new Float64Array(size * (reach + 1));
  const place = (row: number, column: number) => row * (reach + 1) + column - row + reach;
  for (let i = 0; i < size; i++) {
    const first = Math.max(0, i - reach);
    for (let j = first; j <= i; j++) {
      let value = band[i - j]!;
      for (let k = first; k < j; k++) value -= triangle[place(i, k)]! * triangle[place(j, k)]!;
      if (i > j) triangle[place(i, j)] = value / triangle[place(j, j)]!;
      else if (value > 1e-12) triangle[place(i, i)] = Math.sqrt(value);
      else return null;
    }
  }
  const out = Float64Array.from(aims);
  for (let i = 0; i < size; i++) {
    for (let k = Math.max(0, i - reach); k < i; k++) out[i] = out[i]! - triangle[place(i, k)]! * out[k]!;
    out[i] = out[i]! / triangle[place(i, i)]!;
  }
  for (let i = size - 1; i >= 0; i--) {
    const last = Math.min(size - 1, i + reach);
    for (let k = i + 1; k <= last; k++) out[i] = out[i]! - triangle[place(k, i)]! * out[k]!;
    out[i] = out[i]! / triangle[place(i, i)]!;
  }
  return out;
}
