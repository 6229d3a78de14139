/** Sound as a file in any of the formats that people can choose. */
import { buffersOf } from '../../../shell';
import { excerpt } from '../kernels/window';
import type { Channels } from '../types';
import type { ExportFormat } from '../ui/export-formats';
import { giveBack } from '../work/memory';
import { runJob } from '../work/pool';
import { inWindows, WINDOW } from '../work/windows';
import { encodeFlacInWorker } from './flac/flac';
import type { FlacBits } from './flac/frames';
import { type Id3Tags, id3 } from './id3';
import { encodeM4a } from './m4a';
import { encodeMp3 } from './mp3/mp3';
import { wavFile } from './wav';
import type { WavBits } from './wav-header';

/**
 * Makes a file out of channels, with the encoder chosen by the first part of the format's name and
 * its bits or bitrate by the second. WAV is packed here, window by window in workers, and then put
 * together; the other kinds go to their own encoders. Names are written into FLAC and MP3 only.
 */
const M4A_KBPS = 256;
const RINGTONE_KBPS = 192;

export async function encodeAs(
  format: ExportFormat,
  ch: Channels,
  sampleRate: number,
  tags: Id3Tags = {},
  progress?: (fraction: number) => void,
  signal?: AbortSignal,
): Promise<Blob> {
  // 'flac-24' gives 'flac' and '24'; a name without a hyphen leaves `detail` undefined.
  const [kind, detail] = format.split('-') as [string, string | undefined];
  switch (kind) {
    case 'wav':
      return wavInWorkers(ch, sampleRate, Number(detail) as WavBits, progress, signal);
    case 'flac':
      return encodeFlacInWorker(ch, sampleRate, Number(detail) as FlacBits, tags, progress, signal);
    case 'm4a':
    case 'm4r':
      return encodeM4a(ch, sampleRate, M4A_KBPS, 'M4A ', progress, signal);
    default: {
      const kbps = detail === 'ring' ? RINGTONE_KBPS : Number(detail);
      const sound = await encodeMp3(ch, sampleRate, kbps, progress, signal);
      // Stands in front of the sound, and is left out when there are no names to write.
      const tag = id3(tags);
      return new Blob(tag ? [tag, sound] : [sound], { type: 'audio/mpeg' });
    }
  }
}

/** The same file as `encodeWav` makes at once, beside the page. */
async function wavInWorkers(
  ch: Channels,
  sampleRate: number,
  bits: WavBits,
  progress?: (fraction: number) => void,
  signal?: AbortSignal,
): Promise<Blob> {
  const parts: Blob[] = [];
  const length = ch[0]?.length ?? 0;
  await inWindows(
    length,
    async (from, to, stop) => {
      const sound = excerpt(ch, from, to);
      // Transferring detaches the buffers on this side, so `sound.ch` can't be read after this
      // call.
      const done = await runJob('wav', { ch: sound.ch, bits }, { signal: stop, transfer: buffersOf(sound.ch) });
      giveBack(done.spare);
      // Stored by window number, so the order in which windows finish doesn't matter. `from` must
      // be a multiple of `WINDOW`, or the index would be a fraction.
      parts[from / WINDOW] = done.value;
    },
    { progress, signal },
  );
  return wavFile(parts, ch.length, sampleRate, bits, length);
}
