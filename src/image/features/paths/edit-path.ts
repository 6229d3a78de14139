/** The points of a path and the handles of its curves, for dragging. */
import type { DesignLayer, PathLayer, PathPoint, Point } from '../../core';
import { renormalizePath } from './geometry';
import { drawDot, drawSquare, drawThread } from './marks';
import { boxToStage, type EditHandle, type PointEdit } from './point-edit';

const anchor = ({ u, v }: PathPoint): Point => [u, v];
const inward = ({ iu, iv }: PathPoint): Point => [iu, iv];
const outward = ({ ou, ov }: PathPoint): Point => [ou, ov];

/**
 * Measured in fractions of the box. The tolerance absorbs rounding, so a handle that was scaled
 * along with its anchor still counts as lying on it.
 */
const isSame = ([u, v]: Point, [u2, v2]: Point) => Math.hypot(u - u2, v - v2) < 1e-6;

/** A corner's handles lie on its anchor: a drag moves the corner, and with Alt pulls a curve out of it. */
function handles(layer: DesignLayer, withAlt: boolean): EditHandle[] {
  const { pts } = layer as PathLayer;
  const curves = pts.flatMap((point, i): EditHandle[] =>
    [
      { k: 'in' as const, i, at: inward(point) },
      { k: 'out' as const, i, at: outward(point) },
    ].filter(({ at }) => withAlt || !isSame(at, anchor(point))),
  );
  // Anchors come last because the first handle within reach wins a press: a curve handle close to
  // its anchor can still be grabbed.
  return [...curves, ...pts.map((point, i): EditHandle => ({ k: 'a', i, at: anchor(point) }))];
}

/** A smooth point stays smooth, unless Alt is held. */
function drag(layer: DesignLayer, { k, i }: EditHandle, [u, v]: Point, withAlt: boolean): void {
  const point = (layer as PathLayer).pts[i];
  if (!point) return;
  // The grabbed position mirrored through the anchor: with the anchor at u = 0.5 and a handle
  // dragged to 0.7, the other handle goes to 0.3.
  const opposite: Point = [2 * point.u - u, 2 * point.v - v];
  if (k === 'a') {
    // Both handles move by the same step as the anchor, which keeps the shape of the curve around
    // it.
    const [du, dv] = [u - point.u, v - point.v];
    const { iu, iv, ou, ov } = point;
    Object.assign(point, { u, v, iu: iu + du, iv: iv + dv, ou: ou + du, ov: ov + dv });
    return;
  }
  if (k === 'in' || !withAlt) [point.iu, point.iv] = k === 'in' ? [u, v] : opposite;
  if (k === 'out' || !withAlt) [point.ou, point.ov] = k === 'out' ? [u, v] : opposite;
}

function draw(context: CanvasRenderingContext2D, layer: DesignLayer): void {
  const { pts } = layer as PathLayer;
  for (const point of pts) {
    const [from, middle, to] = [inward(point), anchor(point), outward(point)].map((at) =>
      boxToStage(layer, at),
    ) as [Point, Point, Point];
    drawThread(context, from, middle, to);
    if (!isSame(inward(point), anchor(point))) drawDot(context, from, 4);
    if (!isSame(outward(point), anchor(point))) drawDot(context, to, 4);
  }
  // A second pass, so that no thread or dot of a later point covers an anchor.
  for (const point of pts) drawSquare(context, boxToStage(layer, anchor(point)), 10);
}

export const pathEdit: PointEdit = {
  id: 'pathEdit',
  label: 'End editing the points of a path',
  handles,
  drag,
  // The box is fitted only once the drag is over; until then fractions may leave 0 to 1.
  settle: (layer) => renormalizePath(layer as PathLayer),
  draw,
};
