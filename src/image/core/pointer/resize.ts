/** Resizing a layer by a handle: the far side stays where it is, for turned layers too. */
import { clamp } from '../../../shell';
import { scaleLengths } from '../fields';
import { centreOf, turn } from '../geometry';
import { type HandleKey, typeOf } from '../tables/layer-types';
import type { DesignLayer, Fractions } from '../types';

/**
 * Sides stop here, so dragging a handle past the far side never gives a size of zero or less.
 */
const LEAST = 4;
const LEAST_TYPE = 4;

/** The part of a photo that shows when its frame gets another shape: more or less of it, never stretched. */
function partInFrame(
  crop: Fractions,
  [wider, higher]: readonly [number, number],
  [across, down]: readonly [number, number],
): Fractions {
  // Above 1 only when the frame asks for more than the whole photo. Both sides are then divided by
  // it, which keeps the proportions: a crop of 0.5 by 1 in a frame four times as wide would be 2
  // by 1, and becomes 1 by 0.5.
  const tooLarge = Math.max(1, crop.w * wider, crop.h * higher);
  const w = (crop.w * wider) / tooLarge;
  const h = (crop.h * higher) / tooLarge;
  // The edges that stay where they are show what they did.
  const place = (from: number, before: number, length: number, side: number) =>
    clamp(from + ((1 - side) / 2) * (before - length), 0, 1 - length);
  return { x: place(crop.x, crop.w, w, across), y: place(crop.y, crop.h, h, down), w, h };
}

export function resizeBy(
  layer: DesignLayer,
  start: DesignLayer,
  handle: Exclude<HandleKey, 'rot'>,
  dx: number,
  dy: number,
  { shiftKey, altKey }: Pick<PointerEvent, 'shiftKey' | 'altKey'>,
): void {
  const type = typeOf(start);
  const rot = start.rot ?? 0;
  // Brings the drag into the layer's own directions, where the handles lie on its sides.
  const [u, v] = turn([dx, dy], -rot);
  const across = handle.includes('e') ? 1 : handle.includes('w') ? -1 : 0;
  const down = handle.includes('s') ? 1 : handle.includes('n') ? -1 : 0;
  let w = start.w + across * u;
  let h = start.h + down * v;
  const isCorner = across !== 0 && down !== 0;
  // Corners keep the proportions unless Shift is held; for types that are `free` it is the other
  // way round. The side that changed more decides: 100 by 50 dragged to 150 by 60 becomes 150 by
  // 75.
  if (isCorner && shiftKey === Boolean(type?.free)) {
    const factor = Math.abs(w / start.w) > Math.abs(h / start.h) ? w / start.w : h / start.h;
    [w, h] = [start.w * factor, start.h * factor];
  }
  w = Math.max(LEAST, w);
  h = Math.max(LEAST, h);

  const id = layer.id;
  // Everything starts over from the copy, the crop and letter size too, so each call stands alone.
  // Only the layer's id is kept.
  Object.assign(layer, structuredClone(start), { id, w, h });
  if (layer.type === 'text') {
    if (isCorner) {
      const factor = Math.max(w / start.w, LEAST_TYPE / layer.size);
      scaleLengths(layer, factor);
      layer.size = Math.round(layer.size * 10) / 10;
    }
    // Has to run before the layer is placed, since the layout may change its size and the lines
    // below read `layer.w` and `layer.h`.
    type?.layOut?.(layer);
  }
  if (layer.type === 'image' && layer.crop && Math.abs(w / start.w - h / start.h) > 1e-6) {
    // A flipped photo shows its left part on the right, so the side that stays is the other one in
    // the crop. With Alt both sides move, and the middle of the crop stays.
    const flipped = [layer.flipX ? -across : across, layer.flipY ? -down : down] as const;
    layer.crop = partInFrame(layer.crop, [w / start.w, h / start.h], altKey ? [0, 0] : flipped);
  }
  // Text keeps its top edge when its lines break anew, even from a side handle, which would
  // otherwise let it grow both ways.
  const growsDown = layer.type === 'text' && !handle.includes('n');
  // The centre goes half of the growth towards the handle, turned back onto the page: 50 more
  // width from `e` moves it by 25, and the left edge stays.
  const shift = altKey
    ? ([0, 0] as const)
    : turn([(across * (layer.w - start.w)) / 2, ((growsDown ? 1 : down) * (layer.h - start.h)) / 2], rot);
  const [cx, cy] = centreOf(start);
  layer.x = cx + shift[0] - layer.w / 2;
  layer.y = cy + shift[1] - layer.h / 2;
}
