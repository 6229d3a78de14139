/** The pixels that look like a given one: all of them, or those that hang together with it. */
import type { Pixels } from '../photo/adjust-pixels';

export interface AlikeOptions {
  /** Of the pixel to begin with; beyond the edge it is the nearest one. */
  readonly x: number;
  readonly y: number;
  /** 0 to 100. */
  readonly tolerance: number;
  readonly connected: boolean;
}

/** 1 for each pixel that belongs to it, row by row. */
export function alikePixels(
  { data, width, height }: Pixels,
  { x, y, tolerance, connected }: AlikeOptions,
): Uint8Array {
  const count = width * height;
  const inside = (place: number, size: number) => Math.min(size - 1, Math.max(0, Math.floor(place)));
  const seed = inside(y, height) * width + inside(x, width);
  const [r, g, b, a] = data.subarray(4 * seed, 4 * seed + 4) as unknown as [number, number, number, number];
  const most = (tolerance * 2.55) ** 2 * 3;
  const matches = (pixel: number): boolean => {
    const at = 4 * pixel;
    const [dr, dg, db, da] = [data[at]! - r, data[at + 1]! - g, data[at + 2]! - b, data[at + 3]! - a];
    return dr * dr + dg * dg + db * db + da * da <= most;
  };
  const found = new Uint8Array(count);
  if (!connected) {
    for (let pixel = 0; pixel < count; pixel++) found[pixel] = matches(pixel) ? 1 : 0;
    return found;
  }
  // Each pixel gets into the queue once at most.
  const queue = new Int32Array(count);
  let end = 0;
  const reach = (pixel: number): void => {
    if (found[pixel] || !matches(pixel)) return;
    found[pixel] = 1;
    queue[end++] = pixel;
  };
  reach(seed);
  for (let next = 0; next < end; next++) {
    const pixel = queue[next]!;
    const column = pixel % width;
    if (column > 0) reach(pixel - 1);
    if (column < width - 1) reach(pixel + 1);
    if (pixel >= width) reach(pixel - width);
    if (pixel < count - width) reach(pixel + width);
  }
  return found;
}
