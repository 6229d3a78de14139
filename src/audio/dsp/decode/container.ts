/** What a file says about its sound before anything is decoded. */
import type { Input, InputAudioTrack } from 'mediabunny';
import { lookAtEnd } from './cut-off';

export interface FoundSound {
  /** The rate at which the sound was made; null when it's better left to the decoder. */
  rate: number | null;
  /** The file itself, or its sound alone. */
  sound: Blob;
  /** The browser would decode all of it, and then refuse to hand it over. */
  isTooLong?: boolean;
  /** The end of the file is missing. */
  isCut?: boolean;
  /** How long the sound should be, in seconds, where the file tells. */
  promised?: number | null;
}

/** Browsers give out no longer channels: a gigabyte, an hour and a half. */
const MOST_SAMPLES = 2 ** 28;
/** Decoding needs the whole file in memory: of larger videos only the sound is taken there. */
const LARGE_VIDEO = 256 << 20;
/**
 * Below this, AAC may come with a second layer that doubles its rate, which its file need not tell.
 */
const SURE_AAC_RATE = 32_000;

export async function findSound(file: Blob): Promise<FoundSound> {
  const { ALL_FORMATS, BlobSource, Input } = await import('mediabunny');
  const input = new Input({ formats: ALL_FORMATS, source: new BlobSource(file) });
  try {
    const track = await input.getPrimaryAudioTrack();
    if (!track) return { rate: null, sound: file };
    const rate = await rateOf(track);
    const isTooLong = ((await track.getDurationFromMetadata()) ?? 0) * (rate ?? 0) > MOST_SAMPLES;
    const large = !isTooLong && file.size > LARGE_VIDEO && (await input.getPrimaryVideoTrack()) !== null;
    const sound = large ? await soundAlone(input, track).catch(() => null) : null;
    return { rate, sound: sound ?? file, isTooLong, ...(await lookAtEnd(file, input, track)) };
  } catch {
    // The browser may know the file all the same.
    return { rate: null, sound: file };
  } finally {
    input.dispose();
  }
}

async function rateOf(track: InputAudioTrack): Promise<number | null> {
  const rate = await track.getSampleRate();
  const codec = await track.getCodec();
  const sure = codec !== 'aac' || rate >= SURE_AAC_RATE;
  return sure ? rate : null;
}

/** The sound of a video as a file of its own, packet by packet, so that nothing is decoded twice. */
async function soundAlone(input: Input, track: InputAudioTrack): Promise<Blob | null> {
  const { BufferTarget, Conversion, Mp4OutputFormat, Output, WebMOutputFormat } = await import('mediabunny');
  const codec = await track.getCodec();
  const format = codec === 'opus' || codec === 'vorbis' ? new WebMOutputFormat() : new Mp4OutputFormat();
  const target = new BufferTarget();
  const conversion = await Conversion.init({
    input,
    output: new Output({ format, target }),
    video: { discard: true },
    audio: (other) => (other.id === track.id ? {} : { discard: true }),
    copy: { mode: 'forced' },
    trim: { start: 0 },
    showWarnings: false,
  });
  if (!conversion.isValid) return null;
  await conversion.execute();
  return target.buffer && new Blob([target.buffer]);
}
