/** Downloads that broke off and recorders that lost power leave files that end early, and open all the same. */
import type { Input, InputAudioTrack } from 'mediabunny';

const bytesOf = async (part: Blob) => new Uint8Array(await part.arrayBuffer());
/** For finding names among bytes; each byte is one letter. */
const textOf = (bytes: Uint8Array) => new TextDecoder('latin1').decode(bytes);

/** An MP4 file is a row of boxes that tell their sizes. */
async function isMp4Cut(file: Blob): Promise<boolean> {
  let at = 0;
  while (at + 16 <= file.size) {
    const head = new DataView(await file.slice(at, at + 16).arrayBuffer());
    const size = head.getUint32(0);
    // 0 stands for "up to the end", 1 for a larger number that follows.
    if (size === 0) return false;
    at += Math.max(8, size === 1 ? Number(head.getBigUint64(8)) : size);
  }
  return at > file.size;
}

const LARGEST_OGG_PAGE = 65_307;

/** The last page's header ends with the number of its pieces and the size of each. */
async function isOggCut(file: Blob): Promise<boolean> {
  const end = await bytesOf(file.slice(-2 * LARGEST_OGG_PAGE));
  const page = end.subarray(Math.max(0, textOf(end).lastIndexOf('OggS')));
  const sizes = page.subarray(27, 27 + (page[26] ?? 0));
  return sizes.reduce((sum, size) => sum + size, 27 + sizes.length) > page.length;
}

/** Only MP3 files with this note in their first frame, behind the song's name and picture, know how long they are. */
async function knowsItsLength(file: Blob): Promise<boolean> {
  const head = await bytesOf(file.slice(0, 10));
  const size = head.subarray(6).reduce((sum, part) => 128 * sum + part, 0);
  const start = textOf(head).startsWith('ID3') ? 10 + size : 0;
  return /Xing|Info/.test(textOf(await bytesOf(file.slice(start, start + 256))));
}

/** How long the sound should be, in seconds, by a file that holds nothing else; null when it doesn't say. */
async function promisedLength(file: Blob, input: Input, track: InputAudioTrack): Promise<number | null> {
  const { name } = await input.getFormat();
  if (name === 'MP3' && !(await knowsItsLength(file))) return null;
  if (await input.getPrimaryVideoTrack()) return null;
  return track.getDurationFromMetadata();
}

/** Less than this is what encoders add and players take off, in seconds. */
export const TRIMMED = 0.5;

/** Whether the end of a sound is missing, of which so many seconds can be heard. */
export async function isSoundCut(
  file: Blob,
  input: Input,
  track: InputAudioTrack,
  seconds: number,
): Promise<boolean> {
  const { isCut, promised } = await lookAtEnd(file, input, track);
  return isCut || (promised ?? 0) > seconds + TRIMMED;
}

/** What a file says of its end: whether that is missing, or else how long the sound is, which decoding will show. */
export async function lookAtEnd(
  file: Blob,
  input: Input,
  track: InputAudioTrack,
): Promise<{ isCut: boolean; promised: number | null }> {
  const { name } = await input.getFormat();
  if (name === 'MP4' || name === 'QuickTime File Format')
    return { isCut: await isMp4Cut(file), promised: null };
  if (name === 'Ogg') return { isCut: await isOggCut(file), promised: null };
  return { isCut: false, promised: await promisedLength(file, input, track) };
}
