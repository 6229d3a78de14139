/** Why a file couldn't be read, and how the user hears of it. */
import { isUnreachable } from '../../../shell';

export interface Unread {
  name: string;
  /** The program needs a part that can't be fetched. */
  isOffline?: boolean;
  /** What it is made in, where only this browser can't read that; empty when it has no name that people know. */
  format?: string;
  /** Sound was wanted, and it is for reading. */
  isText?: boolean;
}

/** What phones, cameras and recorders write, as people know it. */
const CODECS: Readonly<Record<string, string>> = {
  avc: 'H.264 with 10 bits or 4:2:2',
  hevc: 'HEVC',
  prores: 'ProRes',
  av1: 'AV1',
  V_MPEG2: 'MPEG-2',
  V_MPEG1: 'MPEG-1',
  mp4v: 'MPEG-4',
  'V_MPEG4/ISO/ASP': 'MPEG-4',
  alac: 'Apple Lossless',
  ac3: 'Dolby Digital',
  eac3: 'Dolby Digital Plus',
};

/** How files begin that no browser opens; any byte stands for a question mark. */
const STARTS: readonly (readonly [start: string, format: string])[] = [
  ['RIFF????AVI ', 'AVI'],
  ['FORM????AIF', 'AIFF'],
  // What telephone systems and dictaphones put into WAV files.
  ['RIFF????WAVEfmt ????\x02\0', 'ADPCM'],
  ['RIFF????WAVEfmt ????\x11\0', 'ADPCM'],
  ['RIFF????WAVEfmt ????\x31\0', 'GSM'],
  ['caff', 'Core Audio'],
  ['riff', 'Wave64'],
  ['\x0bw', 'Dolby Digital'],
  ['????ftyphe', 'HEIC'],
  ['????ftypmif1', 'HEIC'],
  ['0&\xb2u', 'Windows Media'],
  ['FLV', 'Flash'],
  ['\0\0\x01\xba', 'MPEG'],
  ['\0\0\x01\xb3', 'MPEG'],
  ['II*\0', 'TIFF'],
  ['MM\0*', 'TIFF'],
  ['8BPS', 'Photoshop'],
  ['#!AMR', 'AMR'],
];

/** What files can be wanted for. */
export type Wanted = 'pictures' | 'sound';

/** How the pictures are coded if this browser can't decode them, or the sound where there are none or it is wanted. */
async function undecodable(file: File, wanted: Wanted): Promise<string | undefined> {
  const { ALL_FORMATS, BlobSource, Input } = await import('mediabunny');
  const input = new Input({ formats: ALL_FORMATS, source: new BlobSource(file) });
  try {
    const video = wanted === 'sound' ? null : await input.getPrimaryVideoTrack().catch(() => null);
    const track = video ?? (await input.getPrimaryAudioTrack().catch(() => null));
    if (!track || (await track.canDecode())) return undefined;
    const { internalCodecId: own } = track;
    return (await track.getCodec()) ?? (typeof own === 'string' ? own : '');
  } finally {
    input.dispose();
  }
}

async function formatOf(file: File, wanted: Wanted): Promise<string | undefined> {
  const start = String.fromCharCode(...new Uint8Array(await file.slice(0, 22).arrayBuffer()));
  const fits = (first: string) => [...first].every((byte, i) => byte === '?' || byte === start[i]);
  const [, known] = STARTS.find(([first]) => fits(first)) ?? [];
  if (known) return known;
  const codec = await undecodable(file, wanted);
  return codec === undefined ? undefined : (CODECS[codec] ?? '');
}

const LOOKED_AT = 1000;

/** Whether a file begins as texts do, in UTF-8 or an older alphabet. */
async function isText(file: File): Promise<boolean> {
  const bytes = new Uint8Array(await file.slice(0, LOOKED_AT).arrayBuffer());
  // Line ends and tabs are the only signs that can't be seen.
  return bytes.length > 0 && bytes.every((byte) => byte >= 32 || [9, 10, 12, 13].includes(byte));
}

export async function whyUnread(file: File, error: unknown, wanted: Wanted = 'pictures'): Promise<Unread> {
  const name = file.name || 'This file';
  if (isUnreachable(error)) return { name, isOffline: true };
  try {
    const format = await formatOf(file, wanted);
    if (format !== undefined) return { name, format };
    return wanted === 'sound' && (await isText(file)) ? { name, isText: true } : { name };
  } catch (other) {
    return { name, isOffline: isUnreachable(other) };
  }
}

/** `copy` names formats that work in its place, `damage` says what is to be told of files that any browser should read, which it gets the name or number of. */
export function aboutUnread(
  files: readonly Unread[],
  copy = 'MP4 (H.264), JPG or MP3',
  damage?: (which: string) => string,
): string {
  const offline = files.filter(({ isOffline }) => isOffline);
  const foreign = files.filter(({ format }) => format !== undefined);
  const written = files.filter(({ isText }) => isText);
  const damaged = files.filter(
    ({ isOffline, format, isText }) => !isOffline && format === undefined && !isText,
  );
  const texts: string[] = [];
  const named = (some: readonly Unread[]) => (some.length > 1 ? `${some.length} files` : `“${some[0]?.name}”`);
  if (offline.length > 0) {
    texts.push(
      `${named(offline)} couldn't be opened: a part of the program couldn't be loaded. Check your connection, or reload the page.`,
    );
  }
  if (foreign.length > 0) {
    const formats = [...new Set(foreign.map(({ format }) => format))].filter(Boolean).join(', ');
    const [are, others] = foreign.length > 1 ? ['are', 'Copies'] : ['is', 'A copy'];
    texts.push(
      `${named(foreign)} ${are} in a format that this browser can't read${formats && ` (${formats})`}. ${others} as ${copy} will work.`,
    );
  }
  if (written.length > 0) {
    texts.push(`${named(written)} ${written.length > 1 ? 'are' : 'is'} text, not sound.`);
  }
  if (damaged.length > 0) {
    const they = damaged.length > 1 ? 'They' : 'It';
    texts.push(
      damage?.(named(damaged)) ??
        `${named(damaged)} couldn't be opened. ${they} may be damaged or empty. MP4, MOV, WebM and MKV videos, JPG and PNG photos, and MP3 and WAV audio all work.`,
    );
  }
  return texts.join(' ');
}

/** The same for files of which only the sound was wanted. */
export async function aboutUnreadSound(
  files: readonly (readonly [file: File, error: unknown])[],
  damage: (which: string) => string,
): Promise<string> {
  const unread = files.map(([file, error]) => whyUnread(file, error, 'sound'));
  return aboutUnread(await Promise.all(unread), 'MP3 or WAV', damage);
}
