/** AAC encoders put silence in front of the sound by themselves, which would come late by that much. */
import { probeAacPriming } from '../../../audio/dsp';
import type { AudioChoice } from './codecs';
import { SOUND_RATE } from './writer';

export type Stereo = readonly [left: Float32Array, right: Float32Array];

/** Samples that have to be left out; none of very short sounds, which would lose too much. */
export async function primingOf({ codec }: AudioChoice, seconds: number): Promise<number> {
  if (!codec.startsWith('mp4a')) return 0;
  const prime = await probeAacPriming(SOUND_RATE);
  return prime > 0 && seconds * SOUND_RATE > 8 * prime ? prime : 0;
}

/** The sound without its first samples, which come back as silence at the end. */
export async function* withoutPriming(stretches: AsyncIterable<Stereo>, prime: number): AsyncGenerator<Stereo> {
  let skip = prime;
  for await (const [left, right] of stretches) {
    const start = Math.min(skip, left.length);
    skip -= start;
    yield [left.subarray(start), right.subarray(start)];
  }
  if (prime > 0) yield [new Float32Array(prime), new Float32Array(prime)];
}
