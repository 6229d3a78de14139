/** What a file is, by its content: names and types come from whoever sends it. */
import { isUtf8 } from 'node:buffer';

const KINDS = {
  png: { type: 'image/png', ending: 'png' },
  jpeg: { type: 'image/jpeg', ending: 'jpg' },
  webp: { type: 'image/webp', ending: 'webp' },
  gif: { type: 'image/gif', ending: 'gif' },
  mp3: { type: 'audio/mpeg', ending: 'mp3' },
  wav: { type: 'audio/wav', ending: 'wav' },
  ogg: { type: 'audio/ogg', ending: 'ogg' },
  flac: { type: 'audio/flac', ending: 'flac' },
  /** Also M4A, which differs only by what is in it. */
  mp4: { type: 'video/mp4', ending: 'mp4' },
  webm: { type: 'video/webm', ending: 'webm' },
} as const;
export type FileKind = keyof typeof KINDS;

export const PICTURES: ReadonlySet<FileKind | null> = new Set(['png', 'jpeg', 'webp', 'gif']);
export const SOUNDS: ReadonlySet<FileKind | null> = new Set(['mp3', 'wav', 'ogg', 'flac', 'mp4']);
export const CLIPS: ReadonlySet<FileKind | null> = new Set(['mp4', 'webm']);

/** `null` for everything else, drawings and pages among it, which can hold scripts. */
export function fileKind(bytes: Uint8Array): FileKind | null {
  const has = (text: string, at = 0) => [...text].every((char, i) => bytes[at + i] === char.charCodeAt(0));
  if (has('\x89PNG\r\n\x1a\n')) return 'png';
  if (has('\xff\xd8\xff')) return 'jpeg';
  if (has('RIFF')) return has('WEBP', 8) ? 'webp' : has('WAVE', 8) ? 'wav' : null;
  if (has('GIF87a') || has('GIF89a')) return 'gif';
  if (has('fLaC')) return 'flac';
  if (has('OggS')) return 'ogg';
  if (has('ftyp', 4)) return 'mp4';
  if (has('\x1a\x45\xdf\xa3')) return 'webm';
  // A tag, or the first frame: eleven bits are set, and layer III is meant.
  if (has('ID3') || (bytes[0] === 0xff && (bytes[1]! & 0xe6) === 0xe2)) return 'mp3';
  return null;
}

export const aboutKind = (kind: FileKind) => KINDS[kind];

/** Text without anything that isn't written. */
export function plainText(bytes: Uint8Array): string | null {
  if (!isUtf8(bytes)) return null;
  const text = new TextDecoder().decode(bytes);
  // biome-ignore lint/suspicious/noControlCharactersInRegex: those are looked for
  return /[\0-\x08\x0e-\x1f]/.test(text) ? null : text;
}
