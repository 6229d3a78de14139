/** What the sample song and the sample recording share: stereo sound, noise and rooms. */
import { chance } from './brushes';

export const RATE = 44_100;

export interface Stereo {
  left: Float32Array;
  right: Float32Array;
}

export function silence(seconds: number): Stereo {
  const length = Math.ceil(seconds * RATE);
  return { left: new Float32Array(length), right: new Float32Array(length) };
}

/** Adds a sound at a time; `pan` goes from -1 (left) to 1 (right). */
export function add(to: Stereo, sound: Float32Array, seconds: number, gain: number, pan = 0): void {
  const start = Math.round(seconds * RATE);
  const left = gain * Math.cos(((pan + 1) * Math.PI) / 4);
  const right = gain * Math.sin(((pan + 1) * Math.PI) / 4);
  const end = Math.min(sound.length, to.left.length - start);
  for (let i = Math.max(0, -start); i < end; i++) {
    to.left[start + i]! += sound[i]! * left;
    to.right[start + i]! += sound[i]! * right;
  }
}

/** White noise, -1 to 1. */
export function hiss(length: number, seed: number): Float32Array {
  const random = chance(seed);
  return Float32Array.from({ length }, () => random() * 2 - 1);
}

/** Lets pass what is below (`low`) or above a frequency. */
export function filter(
  sound: Float32Array,
  frequency: number,
  kind: 'low' | 'high',
  q = Math.SQRT1_2,
): Float32Array {
  const w = (2 * Math.PI * frequency) / RATE;
  const alpha = Math.sin(w) / (2 * q);
  const cos = Math.cos(w);
  const a0 = 1 + alpha;
  const b1 = (kind === 'low' ? 1 - cos : -1 - cos) / a0;
  const b0 = Math.abs(b1) / 2;
  const out = new Float32Array(sound.length);
  let [x1, x2, y1, y2] = [0, 0, 0, 0];
  for (let i = 0; i < sound.length; i++) {
    const x = sound[i]!;
    const y = b0 * x + b1 * x1 + b0 * x2 + ((2 * cos) / a0) * y1 - ((1 - alpha) / a0) * y2;
    [x2, x1, y2, y1] = [x1, x, y1, y];
    out[i] = y;
  }
  return out;
}

/** The sound of a room: four echoes that feed each other and grow duller. */
export function reverberate(dry: Float32Array, seconds: number, brightness: number, seed = 0): Float32Array {
  const lengths = [1557, 1973, 2411, 2903].map((length) => length + seed * 37);
  const lines = lengths.map((length) => new Float32Array(length));
  const dull = [0, 0, 0, 0];
  const keep = lengths.map((length) => 10 ** ((-3 * length) / RATE / seconds));
  const out = new Float32Array(dry.length);
  for (let i = 0; i < dry.length; i++) {
    const heard = lines.map((line, k) => line[i % lengths[k]!]!);
    const half = (heard[0]! + heard[1]! + heard[2]! + heard[3]!) / 2;
    for (let k = 0; k < 4; k++) {
      // Each line hears all others, none louder than it was: so the tail dies away evenly.
      dull[k]! += brightness * ((heard[k]! - half) * keep[k]! - dull[k]!);
      lines[k]![i % lengths[k]!] = dry[i]! + dull[k]!;
    }
    out[i] = (heard[0]! - heard[1]! + heard[2]! - heard[3]!) * 0.35;
  }
  return out;
}

/** Left and right in turns, as 32-bit floats, for ffmpeg. */
export function interleave({ left, right }: Stereo): Buffer {
  const both = new Float32Array(left.length * 2);
  for (let i = 0; i < left.length; i++) {
    both[i * 2] = left[i]!;
    both[i * 2 + 1] = right[i]!;
  }
  return Buffer.from(both.buffer);
}
