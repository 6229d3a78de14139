/** Colour tables from ".cube" files. */
import type { CubeLut } from '../types';

/** The largest edge that graphics cards take, and more than any camera maker's table has. */
const LARGEST_EDGE = 256;

const bits = new Float32Array(1);
const words = new Uint32Array(bits.buffer);

/** The nearest half float, as its 16 bits. */
export function toHalfFloat(value: number): number {
  bits[0] = value;
  const word = words[0]!;
  const sign = (word >>> 16) & 0x8000;
  const size = word & 0x7fffffff;
  if (size >= 0x47800000) return sign | (size > 0x7f800000 ? 0x7e00 : 0x7c00);
  // Below 2^-14 halves lose digits one by one; adding 0.5 lines them up at the end of the word.
  if (size < 0x38800000) {
    bits[0] = Math.abs(value) + 0.5;
    return sign | (words[0]! - 0x3f000000);
  }
  return sign | ((size - 0x38000000 + 0xfff + ((size >>> 13) & 1)) >>> 13);
}

/** Red, green and blue of each entry as half floats with alpha 1, ready for a 3D texture. */
export function lutToHalfFloat(values: ArrayLike<number>, n: number): Uint16Array {
  const half = new Uint16Array(n ** 3 * 4).fill(toHalfFloat(1));
  for (let i = 0; i < n ** 3; i++) {
    for (let c = 0; c < 3; c++) half[i * 4 + c] = toHalfFloat(values[i * 3 + c]!);
  }
  return half;
}

/** The table with these values, in the two forms that graphics cards take. */
export function lutOf(values: ArrayLike<number>, n: number): Omit<CubeLut, 'name'> {
  const data = new Uint8Array(n ** 3 * 4).fill(255);
  for (let i = 0; i < n ** 3; i++) {
    for (let c = 0; c < 3; c++)
      data[i * 4 + c] = Math.round(Math.min(1, Math.max(0, values[i * 3 + c]!)) * 255);
  }
  return { n, data, h: lutToHalfFloat(values, n) };
}

/** Reads a 3D colour table; fails for anything else. */
export function parseCube(text: string): Omit<CubeLut, 'name'> {
  let n = 0;
  let count = 0;
  let values = new Float32Array(0);
  for (const raw of text.split('\n')) {
    const line = raw.trim();
    if (!line || line.startsWith('#')) continue;
    if (/^LUT_3D_SIZE/i.test(line)) {
      n = Number.parseInt(line.split(/\s+/)[1] ?? '', 10);
      if (!(n >= 2 && n <= LARGEST_EDGE)) break;
      values = new Float32Array(n ** 3 * 3);
      count = 0;
      continue;
    }
    if (/^[a-z_]/i.test(line) || count * 3 >= values.length) continue;
    const numbers = line.split(/\s+/).map(Number);
    if (numbers.length < 3 || !numbers.every(Number.isFinite)) continue;
    values.set(numbers.slice(0, 3), count++ * 3);
  }
  if (values.length === 0 || count * 3 < values.length) throw new Error('Not a 3D .cube LUT');
  return lutOf(values, n);
}
