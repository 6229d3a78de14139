/** Peaks as players make them: the curve through the samples may go higher than they do. */
import type { Channels } from '../types';

/**
 * The highest that the curve through four samples reaches from the second one on, before the third, looked at four
 * times. Beyond the ends stands the last sample.
 */
export function peakBetween(x: Float32Array, i: number): number {
  const p1 = x[i]!;
  const p2 = x[i + 1] ?? p1;
  const p0 = x[i - 1] ?? p1;
  const p3 = x[i + 2] ?? p2;
  const b = p2 - p0;
  const c = 2 * p0 - 5 * p1 + 4 * p2 - p3;
  const d = 3 * (p1 - p2) + p3 - p0;
  const first = Math.abs(2 * p1 + b * 0.25 + c * 0.0625 + d * 0.015625);
  const half = Math.abs(2 * p1 + b * 0.5 + c * 0.25 + d * 0.125);
  const last = Math.abs(2 * p1 + b * 0.75 + c * 0.5625 + d * 0.421875);
  return Math.max(Math.abs(p1), 0.5 * first, 0.5 * half, 0.5 * last);
}

/** The highest peak, in dBTP; minus infinity for silence. */
export function truePeakDb(ch: Channels): number {
  let peak = 0;
  for (const channel of ch) {
    for (let i = 0; i < channel.length; i++) peak = Math.max(peak, peakBetween(channel, i));
  }
  return 20 * Math.log10(peak);
}
