/** Works out a photo's pixels by plain sums, as the graphics card does where there is one. */
import { luma } from '../../../shell';
import type { AdjustSums } from './sums';

/** Where pixels lie in the whole picture, which vignette and grain are measured on. */
export interface PartOf {
  readonly left: number;
  readonly top: number;
  readonly wholeWidth: number;
  readonly wholeHeight: number;
  /** The size of the grain, and how far the sharpening looks, in pixels. */
  readonly cell: number;
  /** Every pixel comes out opaque. */
  readonly opaque?: boolean;
}

/** How a picture of some size is worked out. */
export interface AdjustPlan {
  readonly width: number;
  readonly height: number;
  /** Of the blur, in pixels. */
  readonly radius: number;
  readonly sums: AdjustSums;
  readonly part: PartOf;
}

export interface Pixels {
  readonly data: Uint8ClampedArray;
  readonly width: number;
  readonly height: number;
}

/** Noise between 0 and 1 that is always the same at the same place. */
export function noiseAt(x: number, y: number): number {
  let bits = Math.imul(x, 0x9e3779b1) ^ Math.imul(y, 0x85ebca6b);
  bits = Math.imul(bits ^ (bits >>> 15), 0x2c1b3c6d);
  bits = Math.imul(bits ^ (bits >>> 12), 0x297a2d39);
  return ((bits ^ (bits >>> 15)) >>> 8) / 0x1000000;
}

/** All but the sharpening and the levels. Changes the pixels. */
export function adjustColours({ data, width, height }: Pixels, sums: AdjustSums, part: PartOf): void {
  const { left, top, wholeWidth, wholeHeight, cell, opaque } = part;
  const { gain, high, low, contrast, hue, saturation, vibrance, gray, sepia, invert, vignette, grain } = sums;
  const [addR, addG, addB] = sums.add;
  const hasTones = high !== 0 || low !== 0;
  const hasColour = saturation !== 1 || vibrance !== 0 || gray !== 0;
  const [m0 = 0, m1 = 0, m2 = 0, m3 = 0, m4 = 0, m5 = 0, m6 = 0, m7 = 0, m8 = 0] = hue ?? [];
  const diagonal = Math.hypot(wholeWidth, wholeHeight) / 2;
  const offset = 0.5 - 0.5 * contrast;
  let i = 0;
  for (let row = top; row < top + height; row++) {
    for (let column = left; column < left + width; column++, i += 4) {
      let r = (data[i]! / 255) * gain + addR;
      let g = (data[i + 1]! / 255) * gain + addG;
      let b = (data[i + 2]! / 255) * gain + addB;
      if (hasTones) {
        const away = (luma(r, g, b) - 0.5) * 2;
        const more = away > 0 ? high * away : -low * away;
        r += more;
        g += more;
        b += more;
      }
      r = r * contrast + offset;
      g = g * contrast + offset;
      b = b * contrast + offset;
      if (hue) {
        const [r0, g0, b0] = [r, g, b];
        r = m0 * r0 + m1 * g0 + m2 * b0;
        g = m3 * r0 + m4 * g0 + m5 * b0;
        b = m6 * r0 + m7 * g0 + m8 * b0;
      }
      if (hasColour) {
        const grey = luma(r, g, b);
        let factor = saturation;
        if (vibrance !== 0) {
          const spread = Math.max(r, g, b) - Math.min(r, g, b);
          factor *= 1 + vibrance * (1 - spread);
        }
        factor *= 1 - gray;
        r = grey + (r - grey) * factor;
        g = grey + (g - grey) * factor;
        b = grey + (b - grey) * factor;
      }
      if (sepia !== 0) {
        const [r0, g0, b0] = [r, g, b];
        r += (Math.min(1, 0.393 * r0 + 0.769 * g0 + 0.189 * b0) - r0) * sepia;
        g += (Math.min(1, 0.349 * r0 + 0.686 * g0 + 0.168 * b0) - g0) * sepia;
        b += (Math.min(1, 0.272 * r0 + 0.534 * g0 + 0.131 * b0) - b0) * sepia;
      }
      if (invert !== 0) {
        r += (1 - 2 * r) * invert;
        g += (1 - 2 * g) * invert;
        b += (1 - 2 * b) * invert;
      }
      if (vignette !== 0) {
        const x = column - wholeWidth / 2;
        const y = row - wholeHeight / 2;
        const light = 1 - vignette * Math.max(0, Math.sqrt(x * x + y * y) / diagonal - 0.35);
        r *= light;
        g *= light;
        b *= light;
      }
      if (grain !== 0) {
        const noise = (noiseAt(Math.floor(column / cell), Math.floor(row / cell)) - 0.5) * grain;
        r += noise;
        g += noise;
        b += noise;
      }
      data[i] = r * 255;
      data[i + 1] = g * 255;
      data[i + 2] = b * 255;
      if (opaque) data[i + 3] = 255;
    }
  }
}

/** Colours move away from the mean of four neighbours that far away; the outermost pixels stay. Changes the pixels. */
export function sharpen({ data, width, height }: Pixels, amount: number, cell: number): void {
  const line = 4 * width;
  const side = 4 * cell;
  // Rows above are needed as they were, and the pixels are changed in place.
  const old: Uint8ClampedArray[] = [];
  for (let row = 0; row < height - cell; row++) {
    const start = row * line;
    const own = data.slice(start, start + line);
    const above = old[row % cell];
    old[row % cell] = own;
    if (!above || row < cell) continue;
    const below = start + cell * line;
    for (let i = side; i < line - side; i += 4) {
      for (let c = i; c < i + 3; c++) {
        const around = own[c - side]! + own[c + side]! + above[c]! + data[below + c]!;
        data[start + c] = own[c]! + (own[c]! - around / 4) * amount;
      }
    }
  }
}

export function applyTable(data: Uint8ClampedArray, table: Uint8ClampedArray): void {
  for (let i = 0; i < data.length; i += 4) {
    data[i] = table[data[i]!]!;
    data[i + 1] = table[data[i + 1]!]!;
    data[i + 2] = table[data[i + 2]!]!;
  }
}

/** Everything but the blur, on the pixels of a context. */
export function adjustContext(
  context: CanvasRenderingContext2D | OffscreenCanvasRenderingContext2D,
  sums: AdjustSums,
  part: PartOf,
): void {
  const { width, height } = context.canvas;
  const pixels = context.getImageData(0, 0, width, height);
  adjustColours(pixels, sums, part);
  if (sums.sharpen) sharpen(pixels, sums.sharpen, part.cell);
  if (sums.table) applyTable(pixels.data, sums.table);
  context.putImageData(pixels, 0, 0);
}
