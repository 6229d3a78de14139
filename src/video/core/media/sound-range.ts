/** The sound of any imported file between two times, without decoding more of it than need be. */
import { decodeAudioFile, type PlanarAudio } from '../../../audio/dsp';
import { clamp } from '../../../shell';
import type { MediaRecord, Mp4TrackTable } from '../types';
import { decodePackets, RUN_ON, type SoundPacket, WARM_UP } from './decode-sound';
import { SampleReader, sampleTime } from './track-samples';

/** Never fails: what can't be decoded is none. */
export async function soundBetween(media: MediaRecord, from: number, to: number): Promise<PlanarAudio | null> {
  if (media.missing || !(media.hasAudio || media.kind === 'audio')) return null;
  const track = media.demux?.audio;
  if (track?.codec && track.n > 1) {
    try {
      return await fromTrack(media.file, track, track.codec, from, to);
    } catch {
      // The browser's own reader may do better.
    }
  }
  const whole = media.audio ?? (await wholeSound(media));
  return whole && cut(whole, from, to);
}

async function fromTrack(
  file: Blob,
  track: Mp4TrackTable,
  codec: string,
  from: number,
  to: number,
): Promise<PlanarAudio> {
  const { sampleRate, channels: numberOfChannels, description } = track;
  const config: AudioDecoderConfig = {
    codec,
    sampleRate,
    numberOfChannels,
    ...(description && { description }),
  };
  const { supported } = await AudioDecoder.isConfigSupported(config);
  if (!supported) throw new Error('unsupported');
  return decodePackets(config, packetsOf(file, track, from, to), from, to);
}

async function* packetsOf(
  file: Blob,
  track: Mp4TrackTable,
  from: number,
  to: number,
): AsyncGenerator<SoundPacket, void, undefined> {
  const samples = new SampleReader(file, track);
  for (let i = firstAfter(track, from - WARM_UP); i < track.n; i++) {
    const time = sampleTime(track, i);
    const data = time <= to + RUN_ON ? await samples.read(i) : null;
    if (!data) return;
    yield { time, data };
  }
}

/** The first sample that begins at or after a time. */
function firstAfter(track: Mp4TrackTable, seconds: number): number {
  let low = 0;
  let high = track.n;
  while (low < high) {
    const middle = (low + high) >> 1;
    if (sampleTime(track, middle) < seconds) low = middle + 1;
    else high = middle;
  }
  return low;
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
  return { ch: ch.slice(0, 2).map((channel) => channel.slice(start, end)), sr };
}
