/** WAV files, written. */
import type { Channels } from '../types';
import { borrow, giveBack } from '../work/memory';

/** 16 and 24 are whole numbers, 32 floating point. */
export type WavBits = 16 | 24 | 32;

const HEADER = 44;
const WHOLE = 1;
const FLOAT = 3;
/** Sizes are 32-bit numbers. */
const MOST_BYTES = 0xffffffff;

function writeText(view: DataView, at: number, value: string): void {
  for (let i = 0; i < value.length; i++) view.setUint8(at + i, value.charCodeAt(i));
}

function headerOf(channels: number, rate: number, bits: WavBits, frames: number): ArrayBuffer {
  const frame = (channels * bits) / 8;
  const bytes = frames * frame;
  if (bytes + HEADER > MOST_BYTES) {
    throw new Error('This is too long for a WAV file. Choose FLAC or MP3 instead.');
  }
  const view = new DataView(new ArrayBuffer(HEADER));
  writeText(view, 0, 'RIFF');
  view.setUint32(4, HEADER - 8 + bytes + (bytes % 2), true);
  writeText(view, 8, 'WAVEfmt ');
  view.setUint32(16, 16, true);
  view.setUint16(20, bits === 32 ? FLOAT : WHOLE, true);
  view.setUint16(22, channels, true);
  view.setUint32(24, rate, true);
  view.setUint32(28, rate * frame, true);
  view.setUint16(32, frame, true);
  view.setUint16(34, bits, true);
  writeText(view, 36, 'data');
  view.setUint32(40, bytes, true);
  return view.buffer;
}

/** Frames from one place to another, as they lie in the file. */
export function wavSamples(ch: Channels, bits: WavBits, from: number, to: number): Blob {
  const count = ch.length;
  const frames = to - from;
  const room = borrow(frames * count);
  const bytes = new Uint8Array(room.buffer, 0, (frames * count * bits) / 8);
  for (const [c, channel] of ch.entries()) {
    if (bits === 32) {
      for (let i = 0, at = c; i < frames; i++, at += count) room[at] = channel[from + i]!;
    } else if (bits === 16) {
      const whole = new Int16Array(room.buffer);
      for (let i = 0, at = c; i < frames; i++, at += count) whole[at] = toWhole(channel[from + i]!, 32_768);
    } else {
      for (let i = 0, at = 3 * c; i < frames; i++, at += 3 * count) {
        const value = toWhole(channel[from + i]!, 8_388_608);
        bytes[at] = value;
        bytes[at + 1] = value >> 8;
        bytes[at + 2] = value >> 16;
      }
    }
  }
  const part = new Blob([bytes]);
  giveBack([room]);
  return part;
}

const toWhole = (sample: number, full: number) =>
  Math.max(-full, Math.min(full - 1, Math.floor(sample * full + 0.5)));

/** The file, given its samples in order. */
export function wavFile(
  parts: readonly Blob[],
  channels: number,
  sr: number,
  bits: WavBits,
  frames: number,
): Blob {
  // Chunks are padded to whole words.
  const odd = ((frames * channels * bits) / 8) % 2 === 1;
  const end = odd ? [new Uint8Array(1)] : [];
  return new Blob([headerOf(channels, sr, bits, frames), ...parts, ...end], { type: 'audio/wav' });
}

/** Frames at a time, so that a long recording never lies in memory twice. */
const PIECE = 1 << 18;

export function encodeWav(ch: Channels, sr: number, bits: WavBits): Blob {
  const frames = ch[0]?.length ?? 0;
  const parts: Blob[] = [];
  for (let from = 0; from < frames; from += PIECE) {
    parts.push(wavSamples(ch, bits, from, Math.min(frames, from + PIECE)));
  }
  return wavFile(parts, ch.length, sr, bits, frames);
}
