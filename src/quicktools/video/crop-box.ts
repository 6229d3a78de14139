/** The box that is cut out of a picture. Everything is counted in parts of its width and height. */
import { clamp } from '../../shell';

export interface CropBox {
  x: number;
  y: number;
  w: number;
  h: number;
}

/** The sides that a handle moves: "nw" the upper and the left one. "move" takes the whole box along. */
export type CropHandle = 'nw' | 'n' | 'ne' | 'e' | 'se' | 's' | 'sw' | 'w' | 'move';

export const CROP_HANDLES: readonly CropHandle[] = ['nw', 'n', 'ne', 'e', 'se', 's', 'sw', 'w'];

const LEAST = 0.05;

/**
 * The largest box of a shape, in the middle. `ratio` is its width by its height, both as parts of the picture's: a square in
 * a film of 16:9 has 9/16.
 */
export function largestBox(ratio: number): CropBox {
  const [w, h] = [Math.min(1, ratio), Math.min(1, 1 / ratio)];
  return { x: (1 - w) / 2, y: (1 - h) / 2, w, h };
}

export interface CropDrag {
  box: CropBox;
  handle: CropHandle;
  /** Where the pointer has come since, in parts of the picture. */
  dx: number;
  dy: number;
  /** As in `largestBox`; none for any shape. */
  ratio: number | null;
  /** The picture's own shape, width by height: it tells which way the pointer has gone further. */
  picture: number;
}

export function draggedBox(drag: CropDrag): CropBox {
  const { box, handle, dx, dy, ratio } = drag;
  if (handle === 'move') {
    return { ...box, x: clamp(box.x + dx, 0, 1 - box.w), y: clamp(box.y + dy, 0, 1 - box.h) };
  }
  let [left, top, right, bottom] = [box.x, box.y, box.x + box.w, box.y + box.h];
  if (handle.includes('w')) left = clamp(left + dx, 0, right - LEAST);
  if (handle.includes('e')) right = clamp(right + dx, left + LEAST, 1);
  if (handle.includes('n')) top = clamp(top + dy, 0, bottom - LEAST);
  if (handle.includes('s')) bottom = clamp(bottom + dy, top + LEAST, 1);
  const free = { x: left, y: top, w: right - left, h: bottom - top };
  return ratio === null ? free : inShape(free, drag, ratio);
}

/** One side of the box along one axis: the edge that stays, or the middle where neither is held. */
interface Anchor {
  at: number;
  /** What the box has to its one side of the anchor: 0, half or all of it. */
  before: 0 | 0.5 | 1;
}

function anchorOf(start: number, length: number, isBefore: boolean, isAfter: boolean): Anchor {
  if (isBefore) return { at: start + length, before: 1 };
  if (isAfter) return { at: start, before: 0 };
  return { at: start + length / 2, before: 0.5 };
}

function roomAt({ at, before }: Anchor): number {
  if (before === 0.5) return 2 * Math.min(at, 1 - at);
  return before === 1 ? at : 1 - at;
}

function inShape({ w, h }: CropBox, { box, handle, dx, dy, picture }: CropDrag, ratio: number): CropBox {
  const isCorner = handle.length === 2;
  const byWidth = isCorner ? Math.abs(dx) * picture > Math.abs(dy) : handle === 'e' || handle === 'w';
  const wanted = byWidth ? { w, h: w / ratio } : { w: h * ratio, h };
  const across = anchorOf(box.x, box.w, handle.includes('w'), handle.includes('e'));
  const down = anchorOf(box.y, box.h, handle.includes('n'), handle.includes('s'));
  const fitting = Math.min(1, roomAt(across) / wanted.w, roomAt(down) / wanted.h);
  const [width, height] = [wanted.w * fitting, wanted.h * fitting];
  return {
    x: across.at - across.before * width,
    y: down.at - down.before * height,
    w: width,
    h: height,
  };
}
