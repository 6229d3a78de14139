/** Files into sound: the one decoder of the program. */
import { toChannels } from '../basics/channels';
import { getAudioContext } from '../output';
import { resample } from '../process/speed';
import type { PlanarAudio } from '../types';
import { runJob } from '../work/pool';
import type { WorkOptions } from '../work/windows';
import { findSound } from './container';

/**
 * The sound of a file, also of a video, at the rate at which it was made. Rejects when the browser can't read it.
 */
export async function decodeAudioFile(file: Blob, options: WorkOptions = {}): Promise<PlanarAudio> {
  const { progress, signal } = options;
  const exact = await runJob('decodeWav', file, { onProgress: progress, signal });
  if (exact) return exact;
  const { rate, sound } = await findSound(file);
  signal?.throwIfAborted();
  // The browser brings everything it decodes to the rate of the context that asks.
  const decoder = rate ? new OfflineAudioContext(1, 1, rate) : getAudioContext();
  const buffer = await decoder.decodeAudioData(await sound.arrayBuffer());
  signal?.throwIfAborted();
  return {
    ch: Array.from({ length: buffer.numberOfChannels }, (_, i) => buffer.getChannelData(i)),
    sr: buffer.sampleRate,
  };
}

/** The sound of a file, brought to a rate and a number of channels where they are given. */
export async function decodeFileTo(
  file: Blob,
  rate?: number,
  channels?: number,
  options?: WorkOptions,
): Promise<PlanarAudio> {
  const { ch, sr } = await decodeAudioFile(file, options);
  const fitting = channels ? toChannels(ch, channels) : ch;
  return rate && rate !== sr ? { ch: await resample(fitting, sr, rate), sr: rate } : { ch: fitting, sr };
}
