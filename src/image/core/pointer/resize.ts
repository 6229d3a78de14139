/** Resizing a layer by a handle: the far side stays where it is, for turned layers too. */
import { scaleLengths } from '../fields';
import { centreOf, turn } from '../geometry';
import { type HandleKey, typeOf } from '../tables/layer-types';
import type { DesignLayer } from '../types';

const LEAST = 4;
const LEAST_TYPE = 4;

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
  const [u, v] = turn([dx, dy], -rot);
  const across = handle.includes('e') ? 1 : handle.includes('w') ? -1 : 0;
  const down = handle.includes('s') ? 1 : handle.includes('n') ? -1 : 0;
  let w = start.w + across * u;
  let h = start.h + down * v;
  const isCorner = across !== 0 && down !== 0;
  if (isCorner && shiftKey === Boolean(type?.free)) {
    const factor = Math.abs(w / start.w) > Math.abs(h / start.h) ? w / start.w : h / start.h;
    [w, h] = [start.w * factor, start.h * factor];
  }
  w = Math.max(LEAST, w);
  h = Math.max(LEAST, h);

  const id = layer.id;
  Object.assign(layer, structuredClone(start), { id, w, h });
  if (layer.type === 'text') {
    if (isCorner) {
      const factor = Math.max(w / start.w, LEAST_TYPE / layer.size);
      scaleLengths(layer, factor);
      layer.size = Math.round(layer.size * 10) / 10;
    }
    type?.layOut?.(layer);
  }
  const growsDown = layer.type === 'text' && !handle.includes('n');
  const shift = altKey
    ? ([0, 0] as const)
    : turn([(across * (layer.w - start.w)) / 2, ((growsDown ? 1 : down) * (layer.h - start.h)) / 2], rot);
  const [cx, cy] = centreOf(start);
  layer.x = cx + shift[0] - layer.w / 2;
  layer.y = cy + shift[1] - layer.h / 2;
}
