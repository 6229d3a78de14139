/** The sound of any imported file between two times, without decoding more of it than need be. */
import { decodeAudioFile, type PlanarAudio, toStereo } from '../../../../audio/dsp';
import { clamp } from '../../../../shell';
import type { MediaRecord, Mp4TrackTable } from '../../types';
import { readSoundPackets } from '../packets/other-files';
import type { SoundPackets } from '../packets/packets';
import { soundSamples } from '../packets/track-samples';
import { decodeStretch } from './decode-sound';

/** The sound of a file between two source times, at its own rate and in at most two channels. Never fails. */
export async function decodeAudioRange(
  media: MediaRecord,
  from: number,
  to: number,
): Promise<PlanarAudio | null> {
  const { file, demux, hasAudio, missing, audio } = media;
  if (missing || !hasAudio) return null;
  if (audio) return cut(audio, from, to);
  for (const open of [trackPackets, readSoundPackets]) {
    try {
      const packets = await open(file, demux?.audio);
      if (packets && (await AudioDecoder.isConfigSupported(packets.config)).supported) {
        return await decodeStretch(packets, from, to);
      }
    } catch {
      // Another reader may do better.
    }
  }
  const whole = await wholeSound(media);
  return whole && cut(whole, from, to);
}

function trackPackets(file: Blob, track: Mp4TrackTable | undefined): SoundPackets | null {
  if (!track?.codec) return null;
  const { codec, sampleRate, channels: numberOfChannels, description } = track;
  return {
    config: { codec, sampleRate, numberOfChannels, ...(description && { description }) },
    between: (from, to) => soundSamples(file, track, from, to),
  };
}

const reading = new WeakMap<MediaRecord, Promise<PlanarAudio | null>>();

/** Decoded in one go, once, and kept with the record. */
async function wholeSound(media: MediaRecord): Promise<PlanarAudio | null> {
  if (media.audioAll !== undefined) return media.audioAll;
  let work = reading.get(media);
  if (!work) {
    work = decodeAudioFile(media.file).catch(() => null);
    reading.set(media, work);
  }
  media.audioAll = await work;
  return media.audioAll;
}

function cut({ ch, sr }: PlanarAudio, from: number, to: number): PlanarAudio {
  const length = ch[0]?.length ?? 0;
  const start = clamp(Math.round(from * sr), 0, Math.max(0, length - 1));
  const end = clamp(Math.round(to * sr), start + 1, Math.max(length, start + 1));
  return { ch: toStereo(ch.map((channel) => channel.slice(start, end))), sr };
}
