/** Paths: curves through points that are kept as fractions of their layer's box. */
import {
  type Box,
  centreOf,
  type DesignLayer,
  type PathLayer,
  type PathPoint,
  type PenPoint,
  type Point,
  svgNumber,
  turn,
} from '../../core';

type Placed = Pick<DesignLayer, 'x' | 'y' | 'w' | 'h' | 'rot' | 'flipX' | 'flipY'>;

/** A fraction of the box, on the page. */
export function boxToPage(layer: Placed, u: number, v: number): Point {
  const [cx, cy] = centreOf(layer);
  const across = (u - 0.5) * layer.w * (layer.flipX ? -1 : 1);
  const down = (v - 0.5) * layer.h * (layer.flipY ? -1 : 1);
  const [x, y] = turn([across, down], layer.rot ?? 0);
  return [cx + x, cy + y];
}

export function pageToBox(layer: Placed, x: number, y: number): Point {
  const [cx, cy] = centreOf(layer);
  const [across, down] = turn([x - cx, y - cy], -(layer.rot ?? 0));
  return [(across * (layer.flipX ? -1 : 1)) / layer.w + 0.5, (down * (layer.flipY ? -1 : 1)) / layer.h + 0.5];
}

interface Tracer {
  moveTo(x: number, y: number): void;
  bezierCurveTo(x1: number, y1: number, x2: number, y2: number, x: number, y: number): void;
  closePath(): void;
}

/** Two points have no inside. */
export const isClosed = ({ closed, pts }: Pick<PathLayer, 'closed' | 'pts'>) =>
  Boolean(closed) && pts.length > 2;

/** Follows the path in its box, which lies around the origin. */
function follow(layer: Pick<PathLayer, 'w' | 'h' | 'pts' | 'closed'>, tracer: Tracer): void {
  const { w, h, pts } = layer;
  const [first] = pts;
  if (!first) return;
  const x = (u: number) => (u - 0.5) * w;
  const y = (v: number) => (v - 0.5) * h;
  tracer.moveTo(x(first.u), y(first.v));
  const ends = isClosed(layer) ? [...pts.slice(1), first] : pts.slice(1);
  for (const [i, { iu, iv, u, v }] of ends.entries()) {
    const { ou, ov } = pts[i]!;
    tracer.bezierCurveTo(x(ou), y(ov), x(iu), y(iv), x(u), y(v));
  }
  if (isClosed(layer)) tracer.closePath();
}

export function tracePath(context: CanvasRenderingContext2D, layer: PathLayer): void {
  context.beginPath();
  follow(layer, context);
}

/** As the "d" of an SVG path. */
export function pathToSvgData(layer: Pick<PathLayer, 'w' | 'h' | 'pts' | 'closed'>): string {
  const steps: string[] = [];
  const step =
    (letter: string) =>
    (...numbers: number[]) =>
      void steps.push(letter + numbers.map(svgNumber).join(' '));
  follow(layer, { moveTo: step('M'), bezierCurveTo: step('C'), closePath: step('Z') });
  return steps.join(' ');
}

type DrawnPath = Box & Required<Pick<PathLayer, 'pts' | 'closed'>>;

/** The box around points and handles on the page, and where they lie in it. */
export function imPathFromDoc(points: readonly PenPoint[], closed: boolean): DrawnPath {
  const xs = points.flatMap(({ x, ix, ox }) => [x, ix, ox]);
  const ys = points.flatMap(({ y, iy, oy }) => [y, iy, oy]);
  const [left, top] = [Math.min(...xs), Math.min(...ys)];
  const w = Math.max(1, Math.max(...xs) - left);
  const h = Math.max(1, Math.max(...ys) - top);
  const across = (x: number) => (x - left) / w;
  const down = (y: number) => (y - top) / h;
  const pts = points.map(
    ({ x, y, ix, iy, ox, oy }): PathPoint => ({
      ...{ u: across(x), v: down(y) },
      ...{ iu: across(ix), iv: down(iy) },
      ...{ ou: across(ox), ov: down(oy) },
    }),
  );
  return { x: left, y: top, w, h, pts, closed };
}

/** Fits the box to its points again, after some were moved. What is drawn stays where it is. */
export function renormalizePath(layer: PathLayer): void {
  const x = (u: number) => layer.x + u * layer.w;
  const y = (v: number) => layer.y + v * layer.h;
  const points = layer.pts.map(({ u, v, iu, iv, ou, ov }) => ({
    ...{ x: x(u), y: y(v) },
    ...{ ix: x(iu), iy: y(iv) },
    ...{ ox: x(ou), oy: y(ov) },
  }));
  const { pts, ...box } = imPathFromDoc(points, Boolean(layer.closed));
  // The layer turns and flips about another middle now.
  const [u, v] = [(centreOf(box)[0] - layer.x) / layer.w, (centreOf(box)[1] - layer.y) / layer.h];
  const [cx, cy] = boxToPage(layer, u, v);
  Object.assign(layer, { pts, w: box.w, h: box.h, x: cx - box.w / 2, y: cy - box.h / 2 });
}

/** How far points and handles lie outside the box, while they are moved. */
export function pointsBeyond({ pts, w, h }: PathLayer): number {
  const out = (fraction: number, side: number) => (Math.abs(fraction - 0.5) - 0.5) * side;
  return pts.reduce(
    (most, { u, v, iu, iv, ou, ov }) =>
      Math.max(most, ...[u, iu, ou].map((at) => out(at, w)), ...[v, iv, ov].map((at) => out(at, h))),
    0,
  );
}
