/** What the thread does that reads and decodes sound. */
import { buffersOf, transfer } from '../../../../shell';
import type { Mp4TrackTable } from '../../types';
import type { SoundPacket } from '../packets/packets';
import { soundSamples } from '../packets/track-samples';
import { decodePassage } from './decode-sound';

interface Passage {
  config: AudioDecoderConfig;
  from: number;
  to: number;
}

/** In a file whose tables say where the packets lie. */
interface TrackPassage extends Passage {
  file: Blob;
  track: Mp4TrackTable;
}

/** With the packets, one behind the other. */
export interface PacketPassage extends Passage {
  origin: number | undefined;
  data: Blob;
  /** When each plays, and where it ends in `data`. */
  times: readonly number[];
  ends: readonly number[];
}

async function decode(
  { config, from, to }: Passage,
  between: (from: number, to: number) => AsyncGenerator<SoundPacket, void, undefined>,
  origin?: number,
) {
  const sound = await decodePassage({ config, between, ...(origin !== undefined && { origin }) }, from, to);
  return transfer(sound, buffersOf(sound.ch));
}

export const decodingJobs = {
  track(passage: TrackPassage) {
    return decode(passage, (from, to) => soundSamples(passage.file, passage.track, from, to));
  },
  packets({ origin, data, times, ends, ...passage }: PacketPassage) {
    async function* all() {
      const bytes = new Uint8Array(await data.arrayBuffer());
      for (const [i, time] of times.entries()) yield { time, data: bytes.subarray(ends[i - 1] ?? 0, ends[i]) };
    }
    return decode(passage, all, origin);
  },
};
