/**
 * Fills a hole in a picture: with the place nearby whose surroundings look most like the hole's, fitted to the colours
 * at its edge.
 */
import type { Pixels } from '../photo/adjust-pixels';

/** The search begins on a picture no longer than this. */
const SEARCH_SIDE = 96;
/** Known pixels so near to the hole say what has to fit. */
const RIM = 4;
const MOST_SAMPLES = 500;

type Offset = readonly [dx: number, dy: number];

interface Box {
  readonly left: number;
  readonly top: number;
  readonly right: number;
  readonly bottom: number;
}

/** Around the hole and its rim, `right` and `bottom` being beyond it. */
function boxOf(hole: Uint8Array, width: number, height: number, rim: number): Box | null {
  let [left, top, right, bottom] = [width, height, -1, -1];
  for (let y = 0, i = 0; y < height; y++) {
    for (let x = 0; x < width; x++, i++) {
      if (!hole[i]) continue;
      if (x < left) left = x;
      if (x > right) right = x;
      if (y < top) top = y;
      bottom = y;
    }
  }
  if (right < 0) return null;
  return {
    left: Math.max(0, left - rim),
    top: Math.max(0, top - rim),
    right: Math.min(width, right + rim + 1),
    bottom: Math.min(height, bottom + rim + 1),
  };
}

/** The known pixels around the hole, and those of the hole itself. */
function rimAndHole({ width, height }: Pixels, hole: Uint8Array, box: Box, rim: number) {
  const around: number[] = [];
  const inside: number[] = [];
  const near = (x: number, y: number): boolean => {
    for (const [dx, dy] of [
      [rim, 0],
      [-rim, 0],
      [0, rim],
      [0, -rim],
      [1, 0],
      [-1, 0],
      [0, 1],
      [0, -1],
    ] as const) {
      const [u, v] = [x + dx, y + dy];
      if (u >= 0 && v >= 0 && u < width && v < height && hole[v * width + u]) return true;
    }
    return false;
  };
  for (let y = box.top; y < box.bottom; y++) {
    for (let x = box.left; x < box.right; x++) {
      const i = y * width + x;
      if (hole[i]) inside.push(i);
      else if (near(x, y)) around.push(i);
    }
  }
  return { around, inside };
}

/** A smaller picture. A pixel belongs to the hole if any of those that it stands for does. */
function reduced({ data, width, height }: Pixels, hole: Uint8Array, by: number) {
  const [w, h] = [Math.ceil(width / by), Math.ceil(height / by)];
  const sums = new Float64Array(4 * w * h);
  const smallHole = new Uint8Array(w * h);
  for (let y = 0, i = 0; y < height; y++) {
    for (let x = 0; x < width; x++, i++) {
      const at = Math.floor(y / by) * w + Math.floor(x / by);
      if (hole[i]) smallHole[at] = 1;
      for (let c = 0; c < 3; c++) sums[4 * at + c]! += data[4 * i + c]!;
      sums[4 * at + 3]! += 1;
    }
  }
  const small = new Uint8ClampedArray(4 * w * h);
  for (let i = 0; i < small.length; i++) small[i] = sums[i]! / sums[i | 3]!;
  return { picture: { data: small, width: w, height: h }, hole: smallHole };
}

const sample = (pixels: readonly number[]) => {
  const step = Math.ceil(pixels.length / MOST_SAMPLES);
  return step > 1 ? pixels.filter((_, i) => i % step === 0) : pixels;
};

/** The offset among these at which what lies around the hole looks most like it does here. */
function bestOffset(picture: Pixels, hole: Uint8Array, rim: number, offsets: Iterable<Offset>): Offset | null {
  const { data, width, height } = picture;
  const box = boxOf(hole, width, height, rim);
  if (!box) return null;
  const parts = rimAndHole(picture, hole, box, rim);
  const around = sample(parts.around);
  const inside = sample(parts.inside);
  let best: Offset | null = null;
  let least = Infinity;
  for (const [dx, dy] of offsets) {
    if (box.left + dx < 0 || box.top + dy < 0 || box.right + dx > width || box.bottom + dy > height) continue;
    const by = dy * width + dx;
    if (inside.some((i) => hole[i + by])) continue;
    let apart = 0;
    for (const i of around) {
      if (hole[i + by]) apart = Infinity;
      const [from, to] = [4 * i, 4 * (i + by)];
      for (let c = 0; c < 3; c++) apart += (data[from + c]! - data[to + c]!) ** 2;
      if (apart >= least) break;
    }
    if (apart < least) [best, least] = [[dx, dy], apart];
  }
  return best;
}

function* offsetsAround([x, y]: Offset, across: number, down: number): Iterable<Offset> {
  for (let dy = -down; dy <= down; dy++) for (let dx = -across; dx <= across; dx++) yield [x + dx, y + dy];
}

function findSource(picture: Pixels, hole: Uint8Array): Offset | null {
  const by = Math.ceil(Math.max(picture.width, picture.height) / SEARCH_SIDE);
  const small = reduced(picture, hole, by);
  const { width, height } = small.picture;
  const rough = bestOffset(
    small.picture,
    small.hole,
    Math.ceil(RIM / by),
    offsetsAround([0, 0], width, height),
  );
  if (!rough || by === 1) return rough;
  const near: Offset = [rough[0] * by, rough[1] * by];
  return bestOffset(picture, hole, RIM, offsetsAround(near, by, by)) ?? near;
}

/** Four values for each pixel, and how far they are known: 0 to 1. */
interface Field {
  readonly values: Float32Array;
  readonly known: Float32Array;
  readonly width: number;
  readonly height: number;
}

/** Gives the unknown places smooth values between the known ones: the means of ever larger squares. */
function spread({ values, known, width, height }: Field): void {
  if (width * height <= 1) return;
  const [w, h] = [Math.ceil(width / 2), Math.ceil(height / 2)];
  const half: Field = {
    ...{ values: new Float32Array(4 * w * h), known: new Float32Array(w * h) },
    ...{ width: w, height: h },
  };
  for (let y = 0, i = 0; y < height; y++) {
    for (let x = 0; x < width; x++, i++) {
      const to = (y >> 1) * w + (x >> 1);
      half.known[to]! += known[i]!;
      for (let c = 0; c < 4; c++) half.values[4 * to + c]! += known[i]! * values[4 * i + c]!;
    }
  }
  for (let i = 0; i < half.known.length; i++) {
    const sum = half.known[i]!;
    if (sum > 0) for (let c = 0; c < 4; c++) half.values[4 * i + c]! /= sum;
    half.known[i] = Math.min(1, sum);
  }
  spread(half);
  for (let y = 0, i = 0; y < height; y++) {
    const v = Math.min(h - 1, Math.max(0, y / 2 - 0.25));
    const top = Math.trunc(v);
    const down = top < h - 1 ? 4 * w : 0;
    for (let x = 0; x < width; x++, i++) {
      const share = known[i]!;
      if (share === 1) continue;
      const u = Math.min(w - 1, Math.max(0, x / 2 - 0.25));
      const left = Math.trunc(u);
      const right = left < w - 1 ? 4 : 0;
      for (let c = 0; c < 4; c++) {
        const at = 4 * (top * w + left) + c;
        const upper = half.values[at]! + (half.values[at + right]! - half.values[at]!) * (u - left);
        const lower =
          half.values[at + down]! + (half.values[at + down + right]! - half.values[at + down]!) * (u - left);
        values[4 * i + c] = values[4 * i + c]! * share + (upper + (lower - upper) * (v - top)) * (1 - share);
      }
    }
  }
}

/** `hole` has a 1 for each pixel to fill. Works on the data itself. Without anything around it the hole stays. */
export function fillHole(picture: Pixels, hole: Uint8Array): void {
  const { data, width, height } = picture;
  const box = boxOf(hole, width, height, RIM);
  if (!box) return;
  const { around, inside } = rimAndHole(picture, hole, box, RIM);
  if (around.length === 0) return;
  const offset = findSource(picture, hole);
  // Where no place is large enough, the colours at the edge have to do.
  const source = (i: number, c: number): number =>
    offset ? data[4 * (i + offset[1] * width + offset[0]) + c]! : 0;
  const [w, h] = [box.right - box.left, box.bottom - box.top];
  const place = (i: number) => (Math.floor(i / width) - box.top) * w + (i % width) - box.left;
  const field = { values: new Float32Array(4 * w * h), known: new Float32Array(w * h), width: w, height: h };
  for (const i of around) {
    const at = place(i);
    field.known[at] = 1;
    for (let c = 0; c < 4; c++) field.values[4 * at + c] = data[4 * i + c]! - source(i, c);
  }
  spread(field);
  // The source may reach into the hole by a few pixels that the search has not looked at.
  const filled = inside.map((i) => [0, 1, 2, 3].map((c) => source(i, c) + field.values[4 * place(i) + c]!));
  for (const [n, i] of inside.entries()) data.set(filled[n]!, 4 * i);
}
