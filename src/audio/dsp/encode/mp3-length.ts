/**
 * MP3 sound comes in whole frames, so a file is always longer than what went in. Its first frame says by how much;
 * players that read it play loops and albums without gaps.
 */

/** Where the facts stand in that frame, counted from the word "Info". */
const FRAME_COUNT = 8;
const DELAY_AND_PADDING = 137;
const CHECKSUM = 150;

function crc16(bytes: Uint8Array): number {
  let crc = 0;
  for (const byte of bytes) {
    crc ^= byte;
    for (let bit = 0; bit < 8; bit++) crc = (crc >>> 1) ^ (crc & 1 ? 0xa001 : 0);
  }
  return crc;
}

/** Notes in a file's first frame that only `length` samples count. */
export function trimEnd(file: Uint8Array, length: number): void {
  const view = new DataView(file.buffer, file.byteOffset);
  const version1 = ((file[1]! >> 3) & 3) === 3;
  const mono = file[3]! >> 6 === 3;
  const info = version1 ? (mono ? 21 : 36) : mono ? 13 : 21;
  const samples = view.getUint32(info + FRAME_COUNT) * (version1 ? 1152 : 576);
  const at = info + DELAY_AND_PADDING;
  const delay = (file[at]! << 4) | (file[at + 1]! >> 4);
  const padding = Math.max(0, Math.min(0xfff, samples - delay - length));
  file[at + 1] = ((delay & 15) << 4) | (padding >> 8);
  file[at + 2] = padding;
  view.setUint16(info + CHECKSUM, crc16(file.subarray(0, info + CHECKSUM)));
}
