/*
 * Sets two opaque pixels in a clear image of 9 by 7 and compares `distanceField` at every pixel
 * with the nearer distance, worked out directly.
 */
import { expect, test } from 'vitest';
import { distanceField } from './distance';

test('each pixel knows how far the nearest opaque one is', () => {
  const [width, height] = [9, 7];
  const rgba = new Uint8ClampedArray(4 * width * height);
  const dots = [
    [1, 1],
    [7, 5],
  ] as const;
  // Only alpha is set, as the field doesn't look at the colours.
  for (const [x, y] of dots) rgba[4 * (y * width + x) + 3] = 255;
  const field = distanceField(rgba, width, height);
  for (let y = 0; y < height; y++) {
    for (let x = 0; x < width; x++) {
      const nearest = Math.min(...dots.map(([dx, dy]) => Math.hypot(x - dx, y - dy)));
      expect(field[y * width + x]).toBeCloseTo(nearest, 4);
    }
  }
});
