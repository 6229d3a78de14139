/** The tag in front of an MP3 stream that names the song (ID3v2.3). */

export interface Id3Tags {
  title?: string;
  artist?: string;
  album?: string;
}

const FRAMES = [
  ['TIT2', 'title'],
  ['TPE1', 'artist'],
  ['TALB', 'album'],
] as const;
const UTF_16 = 1;

function frameOf(id: string, text: string): Uint8Array {
  const frame = new Uint8Array(10 + 3 + 2 * text.length);
  const view = new DataView(frame.buffer);
  for (let i = 0; i < 4; i++) frame[i] = id.charCodeAt(i);
  view.setUint32(4, frame.length - 10);
  frame.set([UTF_16, 0xff, 0xfe], 10);
  for (let i = 0; i < text.length; i++) view.setUint16(13 + 2 * i, text.charCodeAt(i), true);
  return frame;
}

/** Null when there is nothing to name. */
export function id3(tags: Id3Tags): Uint8Array<ArrayBuffer> | null {
  const frames = FRAMES.flatMap(([id, key]) => (tags[key] ? [frameOf(id, tags[key])] : []));
  if (frames.length === 0) return null;
  const size = frames.reduce((sum, frame) => sum + frame.length, 0);
  const tag = new Uint8Array(10 + size);
  // Seven bits to a byte, so that no part of the size looks like the start of sound.
  tag.set([0x49, 0x44, 0x33, 3, 0, 0, (size >> 21) & 127, (size >> 14) & 127, (size >> 7) & 127, size & 127]);
  let at = 10;
  for (const frame of frames) {
    tag.set(frame, at);
    at += frame.length;
  }
  return tag;
}
