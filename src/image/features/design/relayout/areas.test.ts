/*
 * Checks which part of a picture `cropFor` shows in a box of 1280 × 720, given the part seen
 * before.
 */
import { expect, test } from 'vitest';
import type { Fractions } from '../../../core';
import { cropFor } from './areas';

const whole = { x: 0, y: 0, w: 1, h: 1 };
const wide = { w: 1280, h: 720 };

// In the first row 720 / 1280 = 0.5625 of the height stays, with 0.21875 cut off at either end. In
// the last, centring would start left of the picture, so x stops at 0.
test.each<[string, Fractions, [number, number], Fractions]>([
  [
    'a square photo on a wide page loses its top and foot',
    whole,
    [1080, 1080],
    { x: 0, y: 0.21875, w: 1, h: 0.5625 },
  ],
  ['what a square had cut off comes back', { x: 0.21875, y: 0, w: 0.5625, h: 1 }, [1280, 720], whole],
  [
    'a face near the edge stays large, and in the picture',
    { x: 0, y: 0.4, w: 0.2, h: 0.2 },
    [900, 900],
    { x: 0, y: 0.4, w: 16 / 45, h: 0.2 },
  ],
])('%s', (_, before, [w, h], after) => {
  const crop = cropFor(before, { w, h }, wide);
  for (const key of ['x', 'y', 'w', 'h'] as const) expect(crop[key]).toBeCloseTo(after[key], 6);
});
