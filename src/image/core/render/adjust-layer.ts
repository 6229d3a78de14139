/** A layer that changes the colours of all that lies below it. */
import { adjustNow, adjustPlan, hasAdjust } from '../photo/adjusted';
import { newCanvas } from '../pixels/canvas';
import type { Drawing, LayerPicture } from '../tables/layer-types';
import type { AdjustLayer, Drawable } from '../types';

/**
 * Gives each copy a name of its own for `adjustNow`, since what lies below may have changed from
 * one call to the next.
 */
let version = 0;

const sizeOf = ({ width, height }: HTMLCanvasElement) => ({ width, height });

/** Measured on the page, so that it looks the same whatever part of it the view shows. */
export function adjustBelow(
  below: CanvasRenderingContext2D,
  { adj }: AdjustLayer,
  page: Pick<Drawable, 'w' | 'h'>,
  { scale, within }: Drawing,
): LayerPicture | null {
  if (!hasAdjust(adj)) return null;
  const toTarget = below.getTransform();
  const from = toTarget.transformPoint({ x: 0, y: 0 });
  const to = toTarget.transformPoint({ x: page.w, y: page.h });
  const { x, y, width, height } = within ?? { x: 0, y: 0, ...sizeOf(below.canvas) };
  // Only what lies both on the page and in the part being drawn is copied. Rounding outwards takes
  // in pixels that the page's edge covers in part.
  const [left, top] = [Math.max(x, Math.floor(from.x)), Math.max(y, Math.floor(from.y))];
  const right = Math.min(x + width, Math.ceil(to.x));
  const bottom = Math.min(y + height, Math.ceil(to.y));
  // None of the page is in view, so there is nothing to change.
  if (right <= left || bottom <= top) return null;
  const copy = newCanvas(right - left, bottom - top);
  copy.getContext('2d')!.drawImage(below.canvas, -left, -top);
  // Tells where the copy lies on the whole page, in target pixels: if the page starts at -30.5 and
  // the view at 0, `left` is 31.
  const part = {
    left: left - Math.floor(from.x),
    top: top - Math.floor(from.y),
    wholeWidth: to.x - from.x,
    wholeHeight: to.y - from.y,
    opaque: true,
  };
  version++;
  const cv = adjustNow(copy, `page ${version}`, adjustPlan(copy.width, copy.height, adj, part, scale));
  return { cv, x: left, y: top };
}
