/** Files other than MP4: screen recordings in WebM, MKV, hours of MP3. They, too, are read packet by packet. */
import type { EncodedPacket, EncodedPacketSink, Input, InputAudioTrack } from 'mediabunny';
import { isSoundCut } from '../../../../audio/dsp';
import { yieldToEventLoop } from '../../../../shell';
import { isDecodable } from '../frames/decode-video';
import { evenSamples } from '../sound/uncompressed';
import type { SoundPackets, VideoPackets } from './packets';

/** It comes when the first such file does. */
type Reader = typeof import('./packet-reader');

interface OpenFile {
  reader: Reader;
  input: Input;
  /** Up to this second it is known where the packets lie. */
  known: number;
}

/** Each file's tables are read once. What is kept of its content is little, and goes with the file. */
const open = new WeakMap<Blob, Promise<OpenFile>>();
const MOST_KEPT = 4 * 1024 * 1024;

function openFile(file: Blob): Promise<OpenFile> {
  let opened = open.get(file);
  if (!opened) {
    opened = import('./packet-reader').then((reader) => {
      const source = new reader.BlobSource(file, { maxCacheSize: MOST_KEPT });
      return { reader, input: new reader.Input({ formats: reader.FORMATS, source }), known: 0 };
    });
    open.set(file, opened);
    // Without a connection the reader can't come; the next caller tries again.
    opened.catch(() => open.delete(file));
  }
  return opened;
}

const STEP_SECONDS = 10;
/** The page gets its turn that soon. */
const STEP_MS = 10;

/**
 * Some files have no table of their packets: whatever lies in them is found by going through all that comes before. In
 * one go, an hour of it would stop the page for a second.
 */
async function findPackets(file: OpenFile, track: InputAudioTrack, until = Infinity): Promise<void> {
  const { reader, input } = file;
  if (!reader.WITHOUT_TABLES.includes(await input.getFormat())) return;
  const sink = new reader.EncodedPacketSink(track);
  let began = performance.now();
  while (file.known < until) {
    const t = file.known + STEP_SECONDS;
    const packet = await sink.getPacket(t, { metadataOnly: true });
    const isLast = !packet || packet.timestamp < t - 1;
    file.known = isLast ? Infinity : Math.max(file.known, t);
    if (performance.now() - began < STEP_MS) continue;
    await yieldToEventLoop();
    began = performance.now();
  }
}

async function* packetsFrom(sink: EncodedPacketSink, first: EncodedPacket | null) {
  if (first) yield* sink.packets(first);
}

/** The file's pictures; none when the platform can't decode them, or not with their transparency. */
export async function readVideoPackets(file: Blob): Promise<VideoPackets | null> {
  const { reader, input } = await openFile(file);
  const track = await input.getPrimaryVideoTrack();
  const config = track && !(await track.canBeTransparent()) ? await track.getDecoderConfig() : null;
  if (!track || !config || !(await isDecodable(config))) return null;
  const sink = new reader.EncodedPacketSink(track);
  const sure = { verifyKeyPackets: false };
  const keyPacket = async (t: number) => (await sink.getKeyPacket(t, sure)) ?? sink.getFirstKeyPacket();
  return {
    config,
    turn: { rotation: await track.getRotation(), flip: await track.getFlip() },
    keyTime: async (t) => (await keyPacket(t))?.timestamp ?? 0,
    async *from(t) {
      for await (const { type, timestamp, duration, data } of packetsFrom(sink, await keyPacket(t))) {
        yield { key: type === 'key', time: timestamp, duration, data };
      }
    },
    distrustKeys() {
      sure.verifyKeyPackets = true;
    },
  };
}

/** The file's sound; none when it has none. */
export async function readSoundPackets(file: Blob): Promise<SoundPackets | null> {
  const opened = await openFile(file);
  const { reader, input } = opened;
  const track = await input.getPrimaryAudioTrack();
  const found = await track?.getDecoderConfig();
  if (!track || !found) return null;
  const config = { ...found };
  // It makes the decoder leave out the first milliseconds wherever it begins. They count as time before 0 anyway.
  if (config.codec === 'opus' && config.numberOfChannels <= 2) delete config.description;
  const even = evenSamples(config.codec);
  if (even) config.codec = even.codec;
  const sink = new reader.EncodedPacketSink(track);
  const rounds = (await input.getFormat()) instanceof reader.MatroskaInputFormat;
  return {
    config,
    ...(rounds && { origin: await track.getFirstTimestamp() }),
    async *between(from, to) {
      await findPackets(opened, track, from);
      const first = (await sink.getPacket(from)) ?? (await sink.getFirstPacket());
      for await (const { timestamp, data } of packetsFrom(sink, first)) {
        if (timestamp > to) return;
        yield { time: timestamp, data: even ? even.convert(data) : data };
      }
    },
  };
}

async function isSoundDecodable(config: AudioDecoderConfig): Promise<boolean> {
  const codec = evenSamples(config.codec)?.codec ?? config.codec;
  return (await AudioDecoder.isConfigSupported({ ...config, codec })).supported === true;
}

/**
 * Whether this browser can play a file's sound; `undefined` when there is none. `fmt` names the sound in files whose own
 * tables were read.
 */
export async function isSoundPlayable(file: Blob, fmt?: string): Promise<boolean | undefined> {
  const { input } = await openFile(file);
  const track = await input.getPrimaryAudioTrack();
  if (!track && !fmt) return undefined;
  const config = await track?.getDecoderConfig();
  if (config && (await isSoundDecodable(config))) return true;
  // Some platforms play what their decoders don't offer to pages.
  const name = fmt ?? config?.codec;
  return (
    name !== undefined && document.createElement('audio').canPlayType(`audio/mp4; codecs="${name}"`) !== ''
  );
}

/** An Ogg file begins with a page for each of its tracks. The reader knows only the sounds among them. */
async function isOggFilm(file: Blob): Promise<boolean> {
  const start = new TextDecoder('latin1').decode(await file.slice(0, 4096).arrayBuffer());
  // The name follows a byte of 0x80, which is read as this.
  return start.startsWith('OggS') && start.includes('€theora');
}

type Holding = 'film' | 'sound';

/** What is in a file, though the platform may not be able to show it; `null` where nothing of both is found. */
export async function holdingOf(file: Blob): Promise<Holding | null> {
  try {
    const { input } = await openFile(file);
    if ((await input.getPrimaryVideoTrack()) || (await isOggFilm(file))) return 'film';
    return (await input.getPrimaryAudioTrack()) && 'sound';
  } catch {
    return null;
  }
}

export interface MeasuredSound {
  seconds: number;
  /** What all of it would take in memory. */
  bytes: number;
  /** The end of the file is missing. */
  isCut: boolean;
}

/** Without decoding it. */
export async function measureSound(file: Blob): Promise<MeasuredSound | null> {
  const opened = await openFile(file);
  const track = await opened.input.getPrimaryAudioTrack();
  const config = await track?.getDecoderConfig();
  if (!track || !config || !(await isSoundDecodable(config))) return null;
  await findPackets(opened, track);
  const seconds = await track.computeDuration();
  const isCut = await isSoundCut(file, opened.input, track, seconds).catch(() => false);
  return { seconds, bytes: seconds * config.sampleRate * config.numberOfChannels * 4, isCut };
}
