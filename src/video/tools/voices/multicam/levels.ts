/** How loud each camera's sound is at each moment, by which they are lined up and chosen. */
import { makeFFT } from '../../../../audio/dsp';
import { cancelled, clamp } from '../../../../shell';
import { decodeAudioRange, frameLevels, type MediaRecord } from '../../../core';

const PER_SECOND = 100;
/** Sound is read in parts: an hour of stereo takes 1.4 GB. */
const PART_SECONDS = 30;

const known = new WeakMap<MediaRecord, Float32Array>();

/** In decibels; none for a silent file. */
export async function levelsOfMedia(
  media: MediaRecord,
  onProgress: (fraction: number) => void = () => {},
  signal?: AbortSignal,
): Promise<Float32Array | null> {
  const read = known.get(media);
  if (read) return read;
  const levels = new Float32Array(Math.ceil(media.duration * PER_SECOND)).fill(-100);
  let heard = false;
  for (let from = 0; from < media.duration; from += PART_SECONDS) {
    if (signal?.aborted) throw cancelled();
    const sound = await decodeAudioRange(media, from, Math.min(media.duration, from + PART_SECONDS));
    if (sound) {
      const at = from * PER_SECOND;
      levels.set(frameLevels(sound.ch, sound.sr, PER_SECOND).subarray(0, levels.length - at), at);
      heard = true;
    }
    onProgress(Math.min(1, (from + PART_SECONDS) / media.duration));
  }
  if (!heard) return null;
  known.set(media, levels);
  return levels;
}

const FLOOR = 70;

/** What stands out from the second before: words and claps, whatever the microphone. */
export function outstanding(levels: Float32Array): Float32Array {
  const above = levels.map((level) => Math.max(0, level + FLOOR));
  let sum = 0;
  return above.map((level, i) => {
    sum += level - (above[i - PER_SECOND] ?? 0);
    return level - sum / Math.min(i + 1, PER_SECOND);
  });
}

export async function soundEnv(
  media: MediaRecord,
  onProgress?: (fraction: number) => void,
  signal?: AbortSignal,
): Promise<Float32Array | null> {
  const levels = await levelsOfMedia(media, onProgress, signal);
  return levels && outstanding(levels);
}

/** How many seconds after the first envelope the second one starts. */
export function lagOf(first: Float32Array, second: Float32Array): number {
  const size = 2 ** Math.ceil(Math.log2(first.length + second.length));
  const transform = makeFFT(size);
  const spectrum = (values: Float32Array) => {
    const re = new Float64Array(size);
    const im = new Float64Array(size);
    re.set(values);
    transform(re, im);
    return { re, im };
  };
  const a = spectrum(first);
  const b = spectrum(second);
  for (let i = 0; i < size; i++) {
    const re = a.re[i]! * b.re[i]! + a.im[i]! * b.im[i]!;
    a.im[i] = a.im[i]! * b.re[i]! - a.re[i]! * b.im[i]!;
    a.re[i] = re;
  }
  transform(a.re, a.im, true);
  let best = 0;
  for (let i = 1; i < size; i++) if (a.re[i]! > a.re[best]!) best = i;
  return (best > size / 2 ? best - size : best) / PER_SECOND;
}

/** The mean level of tenths of a second; it may lie outside the file. */
export function levelAt(levels: Float32Array, seconds: number): number {
  const from = Math.round(seconds * 10) * 10;
  if (from < 0 || from >= levels.length) return -120;
  const to = clamp(from + 10, 0, levels.length);
  let sum = 0;
  for (let i = from; i < to; i++) sum += 10 ** (levels[i]! / 10);
  return 10 * Math.log10(sum / (to - from) + 1e-12);
}
