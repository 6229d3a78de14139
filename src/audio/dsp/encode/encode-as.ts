/** Sound as a file in any of the formats that people can choose. */
import { yieldToEventLoop } from '../../../shell';
import type { Channels } from '../types';
import type { ExportFormat } from '../ui/export-formats';
import { encodeFlacInWorker } from './flac/flac';
import type { FlacBits } from './flac/frames';
import { type Id3Tags, id3 } from './id3';
import { encodeM4a } from './m4a';
import { encodeMp3 } from './mp3';
import { type WavBits, wavParts } from './wav';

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
  const [kind, detail] = format.split('-') as [string, string | undefined];
  switch (kind) {
    case 'wav':
      return wavInPieces(ch, sampleRate, Number(detail) as WavBits, progress, signal);
    case 'flac':
      return encodeFlacInWorker(ch, sampleRate, Number(detail) as FlacBits, tags, progress, signal);
    case 'm4a':
    case 'm4r':
      return encodeM4a(ch, sampleRate, M4A_KBPS, 'M4A ', progress, signal);
    default: {
      const kbps = detail === 'ring' ? RINGTONE_KBPS : Number(detail);
      const sound = await encodeMp3(ch, sampleRate, kbps, progress, signal);
      const tag = id3(tags);
      return new Blob(tag ? [tag, sound] : [sound], { type: 'audio/mpeg' });
    }
  }
}

/** The same file as `encodeWav` makes at once, but the page can answer meanwhile. */
async function wavInPieces(
  ch: Channels,
  sampleRate: number,
  bits: WavBits,
  progress?: (fraction: number) => void,
  signal?: AbortSignal,
): Promise<Blob> {
  const total = ((ch[0]?.length ?? 0) * ch.length * bits) / 8;
  const parts: Blob[] = [];
  let done = 0;
  for (const part of wavParts(ch, sampleRate, bits)) {
    parts.push(new Blob([part]));
    done += part.byteLength;
    progress?.(Math.min(1, done / (total + 1)));
    await yieldToEventLoop();
    signal?.throwIfAborted();
  }
  return new Blob(parts, { type: 'audio/wav' });
}
