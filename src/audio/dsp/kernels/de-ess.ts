/** Harsh S sounds, softened without dulling the rest. */
import { dbToGain } from '../../../shell';
import { biquadCoeffs, type Coefficients, holdOf } from '../basics/filters';
import { borrow, giveBack } from '../work/memory';
import type { Excerpt } from './window';

export interface DeEssing {
  /** Where the S sounds begin, in Hz. */
  freq: number;
  /** How far they may go down, in dB. */
  reduce: number;
}

/** The band may make up this part of the sound before it counts as harsh. */
const SHARE = 0.2;
/** Seconds after which nothing is left of the levels before. */
const SETTLE_SECONDS = 0.5;
/** After so many samples nothing is left of what the filter has heard. */
const TAIL = 4096;

export interface EssWindow {
  sound: Excerpt;
  /** The samples to give back. */
  from: number;
  to: number;
  rate: number;
  p: DeEssing;
}

/** What must be known around a part. */
export function essReach(from: number, to: number, length: number, rate: number): readonly [number, number] {
  return [Math.max(0, from - Math.ceil(SETTLE_SECONDS * rate)), Math.min(length, to + TAIL)];
}

/**
 * The band of one channel. The filter runs forwards and backwards: a band that lags behind the sound could not be
 * taken out of it, and would even add to it near the edge.
 */
function bandOf(x: Float32Array, [b0, b1, b2, a1, a2]: Coefficients): Float32Array {
  const band = borrow(x.length);
  let [x1, x2, y1, y2] = [0, 0, 0, 0];
  for (let i = 0; i < x.length; i++) {
    const now = x[i]!;
    const y = b0 * now + b1 * x1 + b2 * x2 - a2 * y2 - a1 * y1;
    x2 = x1;
    x1 = now;
    y2 = y1;
    y1 = y;
    band[i] = y;
  }
  x1 = x2 = y1 = y2 = 0;
  for (let i = x.length - 1; i >= 0; i--) {
    const now = band[i]!;
    const y = b0 * now + b1 * x1 + b2 * x2 - a2 * y2 - a1 * y1;
    x2 = x1;
    x1 = now;
    y2 = y1;
    y1 = y;
    band[i] = y;
  }
  return band;
}

/** Tells also whether there was anything to soften, judged by every 64th sample. One channel or two. */
export function softenEss({ sound, from, to, rate, p }: EssWindow): { ch: Float32Array[]; found: boolean } {
  const { ch, start } = sound;
  const up = holdOf(0.0005, rate);
  const down = holdOf(0.03, rate);
  const fall = holdOf(0.001, rate);
  const rise = holdOf(0.02, rate);
  const floor = dbToGain(-p.reduce);
  const quiet = dbToGain(-50);
  const coefficients = biquadCoeffs('hp', p.freq, Math.SQRT1_2, rate);
  const bands = ch.map((channel) => bandOf(channel, coefficients));
  const [left, right = left] = ch as [Float32Array, Float32Array?];
  const [leftBand, rightBand = leftBand] = bands as [Float32Array, Float32Array?];

  /** By how much of the band there is to be less. */
  const less = borrow(to - from);
  let [harsh, full, gain] = [0, 0, 1];
  let found = false;
  for (let i = 0, at = start - from; at < less.length; i++, at++) {
    const bandSize = Math.max(Math.abs(leftBand[i]!), Math.abs(rightBand[i]!));
    const size = Math.max(Math.abs(left[i]!), Math.abs(right[i]!));
    // The larger of both is the way up or the way down; a branch would be guessed wrongly half of the time.
    harsh = Math.max(up * harsh + (1 - up) * bandSize, down * harsh + (1 - down) * bandSize);
    full = Math.max(up * full + (1 - up) * size, down * full + (1 - down) * size);
    const allowed = SHARE * full;
    const wanted = harsh > quiet && harsh > allowed ? Math.max(floor, allowed / harsh) : 1;
    gain = Math.min(fall * gain + (1 - fall) * wanted, rise * gain + (1 - rise) * wanted);
    if (at < 0) continue;
    less[at] = gain - 1;
    if (at % 64 === 0 && gain < 0.9) found = true;
  }
  const softened = ch.map((channel, c) => {
    const part = channel.subarray(from - start, to - start);
    const band = bands[c]!.subarray(from - start, to - start);
    for (let i = 0; i < part.length; i++) part[i] = part[i]! + band[i]! * less[i]!;
    return part;
  });
  giveBack([...bands, less]);
  return { ch: softened, found };
}
