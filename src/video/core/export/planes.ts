/** Pixels in the way in which videos keep them: brightness for each, colour for four together. */

/** How much red and blue count in a colour's brightness, by BT.709. */
const RED = 0.2126;
const BLUE = 0.0722;
const GREEN = 1 - RED - BLUE;

/** Whole numbers are multiplied several times as fast. */
const WHOLE = 1 << 16;
/** Videos leave some values out at both ends. */
const BRIGHTNESS = (219 / 255) * WHOLE;
const TINT = (112 / 255) * WHOLE;

const Y_RED = Math.round(BRIGHTNESS * RED);
const Y_GREEN = Math.round(BRIGHTNESS * GREEN);
const Y_BLUE = Math.round(BRIGHTNESS * BLUE);
const U_RED = Math.round((-TINT * RED) / (1 - BLUE));
const U_GREEN = Math.round((-TINT * GREEN) / (1 - BLUE));
const V_GREEN = Math.round((-TINT * GREEN) / (1 - RED));
const V_BLUE = Math.round((-TINT * BLUE) / (1 - RED));
const FULL_TINT = Math.round(TINT);
/** Halves are rounded up. */
const Y_LEAST = 16.5 * WHOLE;
const UV_MIDDLE = 4 * 128.5 * WHOLE;

export const planesSize = (width: number, height: number) => 1.5 * width * height;

/**
 * Writes a picture of four bytes a pixel as I420 into `planes`. `red` and `blue` are their places in a pixel; both sides are
 * even, as those of videos are.
 */
export function writePlanes(
  pixels: Uint8Array,
  [red, blue]: readonly [red: number, blue: number],
  width: number,
  height: number,
  planes: Uint8Array,
): void {
  let u = width * height;
  let v = u + u / 4;
  const row = 4 * width;
  for (let y = 0; y < height; y += 2) {
    let at = y * row;
    let place = y * width;
    for (let x = 0; x < width; x += 2) {
      const r0 = pixels[at + red]!;
      const g0 = pixels[at + 1]!;
      const b0 = pixels[at + blue]!;
      const r1 = pixels[at + 4 + red]!;
      const g1 = pixels[at + 5]!;
      const b1 = pixels[at + 4 + blue]!;
      const r2 = pixels[at + row + red]!;
      const g2 = pixels[at + row + 1]!;
      const b2 = pixels[at + row + blue]!;
      const r3 = pixels[at + row + 4 + red]!;
      const g3 = pixels[at + row + 5]!;
      const b3 = pixels[at + row + 4 + blue]!;
      planes[place] = (Y_LEAST + Y_RED * r0 + Y_GREEN * g0 + Y_BLUE * b0) >> 16;
      planes[place + 1] = (Y_LEAST + Y_RED * r1 + Y_GREEN * g1 + Y_BLUE * b1) >> 16;
      planes[place + width] = (Y_LEAST + Y_RED * r2 + Y_GREEN * g2 + Y_BLUE * b2) >> 16;
      planes[place + width + 1] = (Y_LEAST + Y_RED * r3 + Y_GREEN * g3 + Y_BLUE * b3) >> 16;
      const r = r0 + r1 + r2 + r3;
      const g = g0 + g1 + g2 + g3;
      const b = b0 + b1 + b2 + b3;
      planes[u++] = (UV_MIDDLE + U_RED * r + U_GREEN * g + FULL_TINT * b) >> 18;
      planes[v++] = (UV_MIDDLE + FULL_TINT * r + V_GREEN * g + V_BLUE * b) >> 18;
      at += 8;
      place += 2;
    }
  }
}
