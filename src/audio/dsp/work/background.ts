/** Listening to whole recordings without stopping the page. */
import { buffersOf } from '../../../shell';
import type { Channels, PlanarAudio } from '../types';
import { copyChannels } from './copy-samples';
import type { Library } from './library';
import { runJob } from './pool';

/**
 * One of the library's functions in a thread of its own: `await inBackground('trackPitch', [voice, rate])`. The
 * sound, which comes first, is copied.
 */
export async function inBackground<K extends keyof Library>(
  name: K,
  [sound, ...rest]: Parameters<Library[K]>,
  signal?: AbortSignal,
): Promise<ReturnType<Library[K]>> {
  const given: Channels = sound instanceof Float32Array ? [sound] : sound;
  const copies = await copyChannels(given);
  const args = [sound instanceof Float32Array ? copies[0] : copies, ...rest];
  const { result } = await runJob('library', { name, args }, { signal, transfer: buffersOf(copies) });
  return result as ReturnType<Library[K]>;
}

/**
 * Sets the loudness with a thread's help; see `normalizeLoudness`. Peaks between the samples count, too. The sound is given away
 * for good.
 */
export function setLoudness({ ch, sr }: PlanarAudio, target: number, ceiling: number): Promise<Channels> {
  return runJob('setLoudness', { ch, sr, target, ceiling }, { transfer: buffersOf(ch) });
}
