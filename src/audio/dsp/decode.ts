/** Files into sound: the one decoder of the program. */
import { toChannels } from './channels';
import { readWav } from './encode/wav';
import { getAudioContext } from './output';
import { resample } from './speed';
import type { PlanarAudio } from './types';

/** The sound of a file, also of a video. Rejects when the browser can't read it. */
export async function decodeAudioFile(file: Blob): Promise<PlanarAudio> {
  const bytes = await file.arrayBuffer();
  const exact = readWav(bytes);
  if (exact) return exact;
  const buffer = await getAudioContext().decodeAudioData(bytes);
  return {
    ch: Array.from({ length: buffer.numberOfChannels }, (_, i) => buffer.getChannelData(i)),
    sr: buffer.sampleRate,
  };
}

/** The sound of a file, brought to a rate and a number of channels where they are given. */
export async function decodeFileTo(file: Blob, rate?: number, channels?: number): Promise<PlanarAudio> {
  const { ch, sr } = await decodeAudioFile(file);
  const fitting = channels ? toChannels(ch, channels) : ch;
  return rate && rate !== sr ? { ch: await resample(fitting, sr, rate), sr: rate } : { ch: fitting, sr };
}
