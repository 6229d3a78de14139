/** WAV files, written. */
import type { Channels } from '../types';
import { borrow, giveBack } from '../work/memory';
import { isLargeWav, SPEAKERS, type WavBits, wavDataBytes, wavHeader } from './wav-header';

/** Writes frames from one place to another as they lie in the file, over the beginning of `room`. */
function interleave(
  ch: Channels,
  bits: WavBits,
  from: number,
  to: number,
  room: Float32Array<ArrayBuffer>,
): Uint8Array<ArrayBuffer> {
  const count = ch.length;
  const frames = to - from;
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
  return bytes;
}

/** All frames as they lie in the file, for one that is written piece by piece. */
export function wavBytes(ch: Channels, bits: WavBits): Uint8Array<ArrayBuffer> {
  const frames = ch[0]?.length ?? 0;
  return interleave(ch, bits, 0, frames, new Float32Array(frames * ch.length));
}

/** Frames from one place to another. */
export function wavSamples(ch: Channels, bits: WavBits, from: number, to: number): Blob {
  const room = borrow((to - from) * ch.length);
  const part = new Blob([interleave(ch, bits, from, to, room)]);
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
  const format = { channels, rate: sr, bits, frames, speakers: SPEAKERS[channels] };
  if (isLargeWav(format)) throw new Error('This is too long for a WAV file. Choose FLAC or MP3 instead.');
  const end = new Uint8Array(wavDataBytes(format) % 2);
  return new Blob([wavHeader(format), ...parts, end], { type: 'audio/wav' });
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
