/** The start of a FLAC file: what the sound is, and what it is called. */
import { FLAC_BLOCK_SIZE, type FlacBits } from './frames';

export interface FlacTags {
  title?: string;
  artist?: string;
  album?: string;
}

const VENDOR = 'Velmoran';
const SMALLEST_BLOCK = 16;
const MOST_CHANNELS = 8;

/** Sizes are little-endian here and nowhere else in the file: the comments come from another format. */
function comments(tags: FlacTags): Uint8Array<ArrayBuffer> {
  const encoder = new TextEncoder();
  const texts = [
    ['TITLE', tags.title],
    ['ARTIST', tags.artist],
    ['ALBUM', tags.album],
  ].flatMap(([key, value]) => (value ? [encoder.encode(`${key}=${value}`)] : []));
  const vendor = encoder.encode(VENDOR);
  const body = new Uint8Array(8 + vendor.length + texts.reduce((sum, text) => sum + 4 + text.length, 0));
  const view = new DataView(body.buffer);
  view.setUint32(0, vendor.length, true);
  body.set(vendor, 4);
  let at = 4 + vendor.length;
  view.setUint32(at, texts.length, true);
  at += 4;
  for (const text of texts) {
    view.setUint32(at, text.length, true);
    body.set(text, at + 4);
    at += 4 + text.length;
  }
  return body;
}

/** The bytes of the smallest and the largest frame. Some players refuse files that leave them at zero. */
export function noteFrameSizes(header: Uint8Array, smallest: number, largest: number): void {
  for (const [at, size] of [
    [12, smallest],
    [15, largest],
  ] as const) {
    header.set([size >> 16, size >> 8, size], at);
  }
}

/** All that comes before the sound, the frame sizes still open. */
export function flacHeader(
  channels: number,
  sr: number,
  bps: FlacBits,
  total: number,
  tags: FlacTags,
): Uint8Array<ArrayBuffer> {
  if (channels > MOST_CHANNELS) throw new Error('FLAC holds 8 channels at most. Choose WAV instead.');
  const body = comments(tags);
  const header = new Uint8Array(4 + 4 + 34 + 4 + body.length);
  const view = new DataView(header.buffer);
  header.set([0x66, 0x4c, 0x61, 0x43, 0, 0, 0, 34]);
  const block = Math.max(SMALLEST_BLOCK, Math.min(FLAC_BLOCK_SIZE, total));
  view.setUint16(8, block);
  view.setUint16(10, block);
  const depth = bps - 1;
  view.setUint16(18, sr >> 4);
  header[20] = ((sr & 15) << 4) | ((channels - 1) << 1) | (depth >> 4);
  header[21] = ((depth & 15) << 4) | Math.floor(total / 2 ** 32);
  view.setUint32(22, total % 2 ** 32);
  view.setUint32(42, 0x84000000 | body.length);
  header.set(body, 46);
  return header;
}
