/**
 * MP3 sound comes in whole frames, and the encoder adds some silence in front, so a stream is always longer than what
 * went in. A silent first frame says by how much: players that read it show the right length, jump to the right
 * place, and play loops and albums without gaps.
 */
import { formatOf } from './frames';

/** LAME's own delay in samples; decoders add theirs. */
const DELAY = 576;
const FRAMES_BYTES_AND_PLACES = 7;
const CONSTANT_BITRATE = 1;

function crc16(bytes: Uint8Array): number {
  let crc = 0;
  for (const byte of bytes) {
    crc ^= byte;
    for (let bit = 0; bit < 8; bit++) crc = (crc >>> 1) ^ (crc & 1 ? 0xa001 : 0);
  }
  return crc;
}

/** `frames` hold `length` samples of sound. */
export function infoFrame(frames: readonly Uint8Array[], length: number): Uint8Array<ArrayBuffer> {
  const first = frames[0]!;
  const { samplesPerFrame, head } = formatOf(first);
  const info = new Uint8Array(first.length);
  const view = new DataView(info.buffer);
  info.set(first.subarray(0, 4));
  const text = (value: string, at: number) => info.set(new TextEncoder().encode(value), at);

  text('Info', head);
  view.setUint32(head + 4, FRAMES_BYTES_AND_PLACES);
  view.setUint32(head + 8, frames.length);
  view.setUint32(
    head + 12,
    frames.reduce((sum, frame) => sum + frame.length, info.length),
  );
  // Where each hundredth of the time begins, in 256ths of the file.
  for (let i = 0; i < 100; i++) info[head + 16 + i] = Math.floor((256 * i) / 100);

  const tag = head + 116;
  text('LAME', tag);
  info[tag + 9] = CONSTANT_BITRATE;
  const padding = Math.max(0, Math.min(0xfff, frames.length * samplesPerFrame - DELAY - length));
  info.set([DELAY >> 4, ((DELAY & 15) << 4) | (padding >> 8), padding], tag + 21);
  view.setUint16(tag + 34, crc16(info.subarray(0, tag + 34)));
  return info;
}
