/*
 * Checks `resizeBy` on a photo of 100 by 100, dragged without modifier keys. The first cases start
 * from a crop that shows 0.2 to 0.7 of the width at full height, and compare the crop that
 * results. The last one has no crop and compares place and size.
 */
import { expect, test } from 'vitest';
import type { PixelLayer } from '../types';
import { resizeBy } from './resize';

const photo = (fields: Partial<PixelLayer> = {}): PixelLayer =>
  ({ id: 'l1', name: '', type: 'image', src: 'b1', x: 0, y: 0, w: 100, h: 100, ...fields }) as PixelLayer;
const no = { shiftKey: false, altKey: false };

test.each([
  ['shows more of it on the side that moves', 'e', 50, { x: 0.2, y: 0, w: 0.75, h: 1 }],
  ['shows less of it', 'w', 50, { x: 0.45, y: 0, w: 0.25, h: 1 }],
  ['enlarges it where there is no more', 'e', 300, { x: 0, y: 0.25, w: 1, h: 0.5 }],
  ['keeps the part from a corner', 'se', 50, { x: 0.2, y: 0, w: 0.5, h: 1 }],
] as const)('a new shape of a frame %s', (_, handle, by, part) => {
  const layer = photo({ crop: { x: 0.2, y: 0, w: 0.5, h: 1 } });
  // `by` goes in for both directions, as a side handle ignores the one that it doesn't move.
  resizeBy(layer, structuredClone(layer), handle, by, by, no);
  expect(layer.crop).toEqual(part);
});

test('a photo without a frame is stretched from its sides', () => {
  const layer = photo();
  resizeBy(layer, structuredClone(layer), 'e', 50, 0, no);
  expect([layer.x, layer.w, layer.h, layer.crop]).toEqual([0, 150, 100, undefined]);
});
