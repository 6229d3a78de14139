/** What the thread does that reads and decodes sound. */
import { buffersOf, transfer } from '../../../../shell';
import type { Mp4TrackTable } from '../../types';
import type { SoundPacket } from '../packets/packets';
import { soundSamples } from '../packets/track-samples';
import { decodeStretch } from './decode-sound';

interface Stretch {
  config: AudioDecoderConfig;
  from: number;
  to: number;
}

/** In a file whose tables say where the packets lie. */
interface TrackStretch extends Stretch {
  file: Blob;
  track: Mp4TrackTable;
}

/** With the packets, one behind the other. */
export interface PacketStretch extends Stretch {
  origin: number | undefined;
  data: Blob;
  /** When each plays, and where it ends in `data`. */
  times: readonly number[];
  ends: readonly number[];
}

async function decode(
  { config, from, to }: Stretch,
  between: (from: number, to: number) => AsyncGenerator<SoundPacket, void, undefined>,
  origin?: number,
) {
  const sound = await decodeStretch({ config, between, ...(origin !== undefined && { origin }) }, from, to);
  return transfer(sound, buffersOf(sound.ch));
}

export const decodingJobs = {
  track(stretch: TrackStretch) {
    return decode(stretch, (from, to) => soundSamples(stretch.file, stretch.track, from, to));
  },
  packets({ origin, data, times, ends, ...stretch }: PacketStretch) {
    async function* all() {
      const bytes = new Uint8Array(await data.arrayBuffer());
      for (const [i, time] of times.entries()) yield { time, data: bytes.subarray(ends[i - 1] ?? 0, ends[i]) };
    }
    return decode(stretch, all, origin);
  },
};
