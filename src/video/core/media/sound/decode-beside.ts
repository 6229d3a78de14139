/** Reads and decodes sound beside the page: one that shows a film has no time for a thousand packets. */
import type { PlanarAudio } from '../../../../audio/dsp';
import { jobWorker } from '../../../../shell';
import type { SoundPackets } from '../packets/packets';
import { tableBetween } from '../packets/track-samples';
import { decodePassage, RUN_ON, WARM_UP } from './decode-sound';
import type { decodingJobs, PacketPassage } from './jobs';

const thread = jobWorker<typeof decodingJobs>(
  () => new Worker(new URL('./worker.ts', import.meta.url), { type: 'module' }),
);

async function gather(packets: SoundPackets, from: number, to: number): Promise<PacketPassage> {
  const times: number[] = [];
  const ends: number[] = [];
  const parts: Uint8Array<ArrayBuffer>[] = [];
  for await (const { time, data } of packets.between(from - WARM_UP, to + RUN_ON)) {
    times.push(time);
    ends.push((ends.at(-1) ?? 0) + data.length);
    parts.push(data as Uint8Array<ArrayBuffer>);
  }
  const { config, origin } = packets;
  return { config, origin, times, ends, data: new Blob(parts), from, to };
}

/** What `decodePassage` gives, which the page calls itself where no thread can. */
export async function decodeBeside(packets: SoundPackets, from: number, to: number): Promise<PlanarAudio> {
  const { config, listed } = packets;
  try {
    if (!listed) return await thread.run('packets', await gather(packets, from, to));
    const track = tableBetween(listed.track, from - WARM_UP, to + RUN_ON);
    return await thread.run('track', { config, file: listed.file, track, from, to });
  } catch {
    return decodePassage(packets, from, to);
  }
}
