/** Peaks as players make them: the curve through the samples may go higher than they do. */
import type { Channels } from '../types';

/** So many samples on each side tell where the curve goes. With fewer, peaks of cymbals read a decibel too low. */
const REACH = 6;

/** What each of the samples around has to do with the curve at a part of the way between the two in the middle. */
function weightsAt(part: number): Float64Array {
  const weights = Float64Array.from({ length: 2 * REACH }, (_, k) => {
    const apart = k - REACH + 1 - part;
    const wave = apart * Math.PI;
    return (Math.sin(wave) / wave) * Math.cos(wave / (2 * REACH)) ** 2;
  });
  const sum = weights.reduce((total, weight) => total + weight, 0);
  return weights.map((weight) => weight / sum);
}

const FIRST = weightsAt(0.25);
const HALF = weightsAt(0.5);
const LAST = weightsAt(0.75);

/**
 * The highest that the curve through the samples reaches from this one on, before the next, looked at four times. Near the
 * ends nobody knows how it goes: there the sample itself counts.
 */
export function peakBetween(x: Float32Array, i: number): number {
  const peak = Math.abs(x[i]!);
  const from = i - REACH + 1;
  if (from < 0 || from + 2 * REACH > x.length) return peak;
  let first = 0;
  let half = 0;
  let last = 0;
  for (let k = 0; k < 2 * REACH; k++) {
    const sample = x[from + k]!;
    first += sample * FIRST[k]!;
    half += sample * HALF[k]!;
    last += sample * LAST[k]!;
  }
  return Math.max(peak, Math.abs(first), Math.abs(half), Math.abs(last));
}

/** The highest peak, in dBTP; minus infinity for silence. */
export function truePeakDb(ch: Channels): number {
  let peak = 0;
  for (const channel of ch) {
    for (let i = 0; i < channel.length; i++) peak = Math.max(peak, peakBetween(channel, i));
  }
  return 20 * Math.log10(peak);
}
