/** Boxes on a page, and where they go on a page of another shape. */
import type { Box, DesignLayer } from '../../../core';

export type { Box } from '../../../core';

export type Size = Pick<Box, 'w' | 'h'>;

export const right = ({ x, w }: Box) => x + w;
export const bottom = ({ y, h }: Box) => y + h;

export function around(boxes: readonly Box[]): Box {
  const [x, y] = [Math.min(...boxes.map((box) => box.x)), Math.min(...boxes.map((box) => box.y))];
  return { x, y, w: Math.max(...boxes.map(right)) - x, h: Math.max(...boxes.map(bottom)) - y };
}

export function overlap(a: Box, b: Box): Size {
  return {
    w: Math.max(0, Math.min(right(a), right(b)) - Math.max(a.x, b.x)),
    h: Math.max(0, Math.min(bottom(a), bottom(b)) - Math.max(a.y, b.y)),
  };
}

/** How much of a box lies in another, 0 to 1. Lines have no area, but a place. */
export function shareWithin(box: Box, holder: Box): number {
  const { w, h } = overlap(box, holder);
  const isBeside = w === 0 && (box.w > 0 || box.x < holder.x || box.x > right(holder));
  const isAbove = h === 0 && (box.h > 0 || box.y < holder.y || box.y > bottom(holder));
  return isBeside || isAbove ? 0 : (box.w > 0 ? w / box.w : 1) * (box.h > 0 ? h / box.h : 1);
}

/** The largest factor at which all of a page has room on another. */
export const fitFactor = (from: Size, to: Size) => Math.min(to.w / from.w, to.h / from.h);

export const isUpright = ({ rot = 0 }: DesignLayer) => rot % 360 === 0;

/** Up to here, a place belongs to the nearer edge. */
const MARGIN = 0.12;

/**
 * Leads from places along one side to those along its new length. Margins keep their proportion to what is on the page,
 * and the rest stretches between them.
 */
function stretch(from: number, to: number, factor: number): (at: number) => number {
  const margin = MARGIN * from;
  const inner = (to / 2 - margin * factor) / (from / 2 - margin);
  return (at) => {
    const isSecondHalf = at > from / 2;
    const gap = isSecondHalf ? from - at : at;
    const moved =
      gap < 0 ? (gap * to) / from : Math.min(gap, margin) * factor + Math.max(0, gap - margin) * inner;
    return isSecondHalf ? to - moved : moved;
  };
}

/** A page, or an area on it that holds other things: as it was, and as it will be. */
export interface Ground {
  readonly before: Box;
  readonly after: Box;
  /** What stands on it goes to its middle. */
  readonly isCentred?: boolean;
  across(x: number): number;
  down(y: number): number;
}

export function ground(before: Box, after: Box): Ground {
  const factor = fitFactor(before, after);
  const across = stretch(before.w, after.w, factor);
  const down = stretch(before.h, after.h, factor);
  return {
    before,
    after,
    across: (x) => after.x + across(x - before.x),
    down: (y) => after.y + down(y - before.y),
  };
}
