/** Pictures in few colours: what a pixel can't show is made up for by those around it. */
import { clamp } from '../../base';

/** Finds the nearest entry for a colour; those that differ by less than 8 in each channel share one. */
export function nearestIn(palette: Uint8Array): (r: number, g: number, b: number) => number {
  const known = new Int16Array(32_768).fill(-1);
  const colours = palette.length / 3;
  return (r, g, b) => {
    const cell = ((r >> 3) << 10) | ((g >> 3) << 5) | (b >> 3);
    if (known[cell]! >= 0) return known[cell]!;
    let nearest = 0;
    let least = Number.POSITIVE_INFINITY;
    for (let i = 0; i < colours; i++) {
      const dr = r - palette[3 * i]!;
      const dg = g - palette[3 * i + 1]!;
      const db = b - palette[3 * i + 2]!;
      const apart = 2 * dr * dr + 4 * dg * dg + 3 * db * db;
      if (apart < least) [least, nearest] = [apart, i];
    }
    known[cell] = nearest;
    return nearest;
  };
}

export interface DitheredPicture {
  /** Red, green, blue and opacity of each pixel. */
  rgba: ArrayLike<number>;
  width: number;
  height: number;
}

/**
 * The entry for each pixel. `kept` is how much of an error the neighbours get. With `clear`, pixels that can't be seen get
 * the entry 0, and all others count from 1.
 */
export function ditheredIndices(
  { rgba, width, height }: DitheredPicture,
  palette: Uint8Array,
  { kept, clear = false }: { kept: number; clear?: boolean },
): Uint8Array<ArrayBuffer> {
  const nearest = nearestIn(palette);
  const indices = new Uint8Array(width * height);
  const first = clear ? 1 : 0;
  const right = (7 / 16) * kept;
  const belowLeft = (3 / 16) * kept;
  const below = (5 / 16) * kept;
  const belowRight = (1 / 16) * kept;
  // Errors for this row and the next, with a pixel to spare on both sides.
  let errors = new Float32Array(3 * (width + 2));
  let following = new Float32Array(3 * (width + 2));
  for (let y = 0; y < height; y++) {
    for (let x = 0; x < width; x++) {
      const at = y * width + x;
      if (clear && rgba[4 * at + 3] === 0) continue;
      const e = 3 * (x + 1);
      const r = clamp(rgba[4 * at]! + errors[e]!, 0, 255);
      const g = clamp(rgba[4 * at + 1]! + errors[e + 1]!, 0, 255);
      const b = clamp(rgba[4 * at + 2]! + errors[e + 2]!, 0, 255);
      const index = nearest(r | 0, g | 0, b | 0);
      indices[at] = index + first;
      const er = r - palette[3 * index]!;
      const eg = g - palette[3 * index + 1]!;
      const eb = b - palette[3 * index + 2]!;
      errors[e + 3]! += er * right;
      errors[e + 4]! += eg * right;
      errors[e + 5]! += eb * right;
      following[e - 3]! += er * belowLeft;
      following[e - 2]! += eg * belowLeft;
      following[e - 1]! += eb * belowLeft;
      following[e]! += er * below;
      following[e + 1]! += eg * below;
      following[e + 2]! += eb * below;
      following[e + 3]! += er * belowRight;
      following[e + 4]! += eg * belowRight;
      following[e + 5]! += eb * belowRight;
    }
    [errors, following] = [following, errors];
    following.fill(0);
  }
  return indices;
}
