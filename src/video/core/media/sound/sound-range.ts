/** The sound of any imported file between two times, without decoding more of it than need be. */
import { decodeAudioFile, type PlanarAudio, toStereo } from '../../../../audio/dsp';
import { isUnreachable } from '../../../../shell';
import type { MediaRecord, Mp4TrackTable } from '../../types';
import { readSoundPackets } from '../packets/other-files';
import type { SoundPackets } from '../packets/packets';
import { soundSamples } from '../packets/track-samples';
import { decodeBeside } from './decode-beside';

/** The sound of a file between two source times, at its own rate and in at most two channels. Never fails. */
export async function decodeAudioRange(
  media: MediaRecord,
  from: number,
  to: number,
): Promise<PlanarAudio | null> {
  const { hasAudio, missing, audio } = media;
  if (missing || !hasAudio) return null;
  if (audio) return cut(audio, from, to);
  for await (const packets of decodablePackets(media)) {
    try {
      return await decodeBeside(packets, from, to);
    } catch {
      // Another reader may do better.
    }
  }
  const whole = await wholeSound(media);
  return whole && cut(whole, from, to);
}

/** Whether its parts can be read by themselves. Otherwise the whole sound is decoded first, which hours of it don't allow. */
export async function isReadInStretches(media: MediaRecord): Promise<boolean> {
  if (media.audio || media.audioAll) return true;
  for await (const _ of decodablePackets(media)) return true;
  return false;
}

/** The file's packets as each reader finds them, where the platform decodes them for pages. */
async function* decodablePackets({ file, demux }: MediaRecord): AsyncGenerator<SoundPackets, void, undefined> {
  for (const open of [trackPackets, readSoundPackets]) {
    const packets = await Promise.resolve(open(file, demux?.audio)).catch(() => null);
    const isDecodable = async ({ config }: SoundPackets) => {
      return (await AudioDecoder.isConfigSupported(config)).supported;
    };
    if (packets && (await isDecodable(packets).catch(() => false))) yield packets;
  }
}

function trackPackets(file: Blob, track: Mp4TrackTable | undefined): SoundPackets | null {
  if (!track?.codec) return null;
  const { codec, sampleRate, channels: numberOfChannels, description } = track;
  return {
    config: { codec, sampleRate, numberOfChannels, ...(description && { description }) },
    listed: { file, track },
    between: (from, to) => soundSamples(file, track, from, to),
  };
}

const reading = new WeakMap<MediaRecord, Promise<PlanarAudio>>();

/** Decoded in one go, once, and kept with the record. */
async function wholeSound(media: MediaRecord): Promise<PlanarAudio | null> {
  if (media.audioAll !== undefined) return media.audioAll;
  let work = reading.get(media);
  if (!work) {
    work = decodeAudioFile(media.file);
    reading.set(media, work);
  }
  try {
    media.audioAll = await work;
  } catch (error) {
    reading.delete(media);
    // The next one who asks may have the part of the program that was missing.
    if (isUnreachable(error)) return null;
    media.audioAll = null;
  }
  return media.audioAll;
}

/** As long as the stretch, and silent where the sound has ended. */
function cut({ ch, sr }: PlanarAudio, from: number, to: number): PlanarAudio {
  const start = Math.max(0, Math.round(from * sr));
  const length = Math.max(1, Math.round(to * sr) - start);
  const parts = ch.map((channel) => {
    const part = channel.slice(start, start + length);
    if (part.length === length) return part;
    const padded = new Float32Array(length);
    padded.set(part);
    return padded;
  });
  return { ch: toStereo(parts), sr };
}
