/** A quick measure of how loud a sound is, for bringing sounds to one level. */
import { clamp, dbToGain } from '../../../shell';

const BLOCK = 1024;
/** Blocks below this power are pauses. */
const PAUSE = 1e-5;
const SILENCE = -90;

/** In decibels, pauses left out. */
export function estimateLoudness(ch: readonly Float32Array[]): number {
  const blocks = Math.floor((ch[0]?.length ?? 0) / BLOCK);
  const powers = Float64Array.from({ length: blocks }, (_, b) => {
    let sum = 0;
    for (const channel of ch) {
      for (let i = b * BLOCK; i < (b + 1) * BLOCK; i += 2) sum += channel[i]! * channel[i]!;
    }
    return sum / ((BLOCK / 2) * ch.length);
  });
  const spoken = powers.filter((power) => power > PAUSE);
  const counted = spoken.length > 0 ? spoken : powers;
  const mean = counted.reduce((sum, power) => sum + power, 0) / counted.length;
  return mean > 0 ? 10 * Math.log10(mean) : SILENCE;
}

/** What brings a sound to a loudness without lifting its noise too far. */
export function gainToTarget(ch: readonly Float32Array[], target: number): number {
  return clamp(dbToGain(target - estimateLoudness(ch)), 0.02, 1.6);
}

/** A little less than 0.1, so that no sample is rounded up to 1. */
const ROOM = 0.0999;

/** Above 0.9 samples bend towards 1 instead of being cut off. */
export function softClip(sample: number): number {
  const size = Math.abs(sample);
  return size <= 0.9 ? sample : Math.sign(sample) * (0.9 + ROOM * Math.tanh((size - 0.9) / 0.1));
}

export function normalizeTo(ch: readonly Float32Array[], target: number, mostGain = 10): Float32Array[] {
  const gain = Math.min(mostGain, dbToGain(target - estimateLoudness(ch)));
  return ch.map((channel) => channel.map((sample) => softClip(sample * gain)));
}
