/** Files into sound: the one decoder of the program. */
import { clamp } from '../../../shell';
import { getAudioContext, PLAYED_RATES } from '../output';
import { noteDecoded } from '../process/fit-for-file';
import { resample } from '../process/speed';
import type { DecodedAudio } from '../types';
import { runJob } from '../work/pool';
import type { WorkOptions } from '../work/windows';
import { findSound } from './container';
import { TRIMMED } from './cut-off';
import { decodeInParts } from './parts';

/** The browser brings everything it decodes to the rate of the context that asks. */
function decoderAt(rate: number | null): BaseAudioContext {
  try {
    if (rate) return new OfflineAudioContext(1, 1, rate);
  } catch {
    // A rate that this browser doesn't offer.
  }
  return getAudioContext();
}

/** Measuring instruments record at rates that no browser plays. */
async function atPlayedRate(sound: DecodedAudio): Promise<DecodedAudio> {
  const { ch, sr } = sound;
  const played = clamp(sr, PLAYED_RATES.lowest, PLAYED_RATES.highest);
  if (played === sr) return sound;
  return { ...sound, ch: await resample(ch, sr, played), sr: played, madeAt: sr > played ? sr : undefined };
}

/**
 * The sound of a file, also of a video, at the rate at which it was made. Rejects when the browser can't read it;
 * `whyUnread` tells why.
 */
export async function decodeAudioFile(file: Blob, options: WorkOptions = {}): Promise<DecodedAudio> {
  const { progress, signal } = options;
  const exact = await runJob('decodeWav', file, { onProgress: progress, signal });
  if (exact) return atPlayedRate(exact);
  const { rate, sound, isTooLong, isCut, promised } = await findSound(file);
  signal?.throwIfAborted();
  let failure: unknown = new RangeError('The sound is too long.');
  if (!isTooLong) {
    try {
      const buffer = await decoderAt(rate).decodeAudioData(await sound.arrayBuffer());
      const ch = Array.from({ length: buffer.numberOfChannels }, (_, i) => buffer.getChannelData(i));
      noteDecoded(ch);
      return {
        ch,
        sr: buffer.sampleRate,
        isCut: isCut || (promised ?? 0) > buffer.duration + TRIMMED,
        madeAt: rate && rate > buffer.sampleRate ? rate : undefined,
      };
    } catch (error) {
      failure = error;
    } finally {
      signal?.throwIfAborted();
    }
  }
  const long = await decodeInParts(file, options).catch(() => null);
  signal?.throwIfAborted();
  if (!long) throw failure;
  noteDecoded(long.ch);
  return atPlayedRate({ ...long, isCut });
}

const kilohertz = (rate: number) => `${Math.round(rate / 100) / 10} kHz`;

/** What the user should know of a file that was opened; nothing when all is well. */
export function aboutDecoded({ isCut, madeAt, sr }: DecodedAudio): string {
  const texts: string[] = [];
  if (isCut) texts.push('Its end is missing: the file was cut off.');
  if (madeAt) texts.push(`This browser can't keep its ${kilohertz(madeAt)}: it is now at ${kilohertz(sr)}.`);
  return texts.join(' ');
}

/** The same for files that come in together, given those that were cut off. */
export function aboutCut(cut: readonly { name: string }[]): string {
  const [first, ...more] = cut;
  if (!first) return '';
  if (more.length > 0) return `The ends of ${cut.length} files are missing: they were cut off.`;
  return `The end of “${first.name}” is missing: the file was cut off.`;
}
