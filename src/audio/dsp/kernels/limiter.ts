/** Loudness raised to a target without a peak above the ceiling. */
import { dbToGain } from '../../../shell';
import { peakOf } from '../basics/channels';
import { measureLufs } from '../basics/loudness';
import { peakBetween } from '../basics/true-peak';
import type { Channels } from '../types';

/** The gain starts to fall this long before a peak, and recovers with this time constant. */
const AHEAD_SECONDS = 0.005;
const RELEASE_SECONDS = 0.08;

/** Those between the samples are what players come by as well. */
export type CountedPeaks = 'samples' | 'between samples';

const sampleAt = (channel: Float32Array, i: number) => Math.abs(channel[i]!);

/**
 * Scales by `gain` and holds peaks at the ceiling, from `from` into `to`, which may be the same channels: what is
 * written lies behind what is read.
 */
function limitInto(
  from: Channels,
  to: readonly Float32Array[],
  rate: number,
  ceiling: number,
  gain: number,
  counted: CountedPeaks,
): void {
  const peakAt = counted === 'samples' ? sampleAt : peakBetween;
  const length = from[0]?.length ?? 0;
  const ahead = Math.max(1, Math.round(rate * AHEAD_SECONDS));
  const release = 1 - Math.exp(-1 / (RELEASE_SECONDS * rate));

  // The smallest gain needed over the next samples: a queue of positions whose gains rise from head to tail.
  const room = ahead + 2;
  const places = new Float64Array(room);
  const needs = new Float64Array(room);
  let head = 0;
  let tail = 0;
  let count = 0;

  const recent = new Float64Array(ahead);
  const sumAnew = 1024 * ahead;
  let sum = 0;
  let level = 1;
  for (let read = 0; read < length + ahead; read++) {
    if (read < length) {
      let peak = 0;
      for (let c = 0; c < from.length; c++) peak = Math.max(peak, peakAt(from[c]!, read));
      peak *= gain;
      const need = peak > ceiling ? ceiling / peak : 1;
      while (count > 0 && needs[(tail + room - 1) % room]! >= need) {
        tail = (tail + room - 1) % room;
        count--;
      }
      places[tail] = read;
      needs[tail] = need;
      tail = (tail + 1) % room;
      count++;
    }
    const i = read - ahead;
    if (i < 0) continue;
    while (places[head]! < i) {
      head = (head + 1) % room;
      count--;
    }
    level = Math.min(needs[head]!, level + release * (1 - level));
    const slot = i % ahead;
    sum += level - recent[slot]!;
    recent[slot] = level;
    // Summed anew now and then, so that rounding never adds up over hours.
    if (i % sumAnew === 0) sum = recent.reduce((total, value) => total + value, 0);
    const smooth = (gain * sum) / Math.min(i + 1, ahead);
    for (let c = 0; c < from.length; c++) to[c]![i] = from[c]![i]! * smooth;
  }
}

/** What lies between two samples is at most so many times as high as the highest of those around it. */
const HIGHEST_BETWEEN = 2;

/** The sound as many times as loud, its peaks held at the ceiling (dB); what lies below that isn't touched otherwise. */
export function limitPeaks(
  ch: Channels,
  rate: number,
  ceilingDb: number,
  gain = 1,
  counted: CountedPeaks = 'samples',
): Channels {
  const ceiling = dbToGain(ceilingDb);
  if (peakOf(ch) * gain * (counted === 'samples' ? 1 : HIGHEST_BETWEEN) <= ceiling) {
    return gain === 1 ? ch : ch.map((channel) => channel.map((sample) => sample * gain));
  }
  const out = ch.map((channel) => new Float32Array(channel.length));
  limitInto(ch, out, rate, ceiling, gain, counted);
  return out;
}

/** Close enough to the target, in LU. */
const NEAR = 0.2;

/** The sound at a loudness, its peaks at the ceiling (dB) at most; null for silence. */
export function normalizeLoudness(
  ch: Channels,
  rate: number,
  target: number,
  ceilingDb = -1,
  counted: CountedPeaks = 'samples',
): Channels | null {
  const ceiling = dbToGain(ceilingDb);
  let loudness = measureLufs(ch, rate);
  if (!Number.isFinite(loudness)) return null;
  const out = ch.map((channel) => new Float32Array(channel.length));
  limitInto(ch, out, rate, ceiling, dbToGain(target - loudness), counted);
  // Limiting takes loudness away again: what is missing is added in a few rounds.
  for (let round = 0; round < 4; round++) {
    loudness = measureLufs(out, rate);
    if (!Number.isFinite(loudness) || Math.abs(target - loudness) <= NEAR) break;
    limitInto(out, out, rate, ceiling, dbToGain(target - loudness), counted);
  }
  return out;
}
