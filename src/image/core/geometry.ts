/** Where layers lie on the stage: corners, handles, what is under a point, and where edges meet. */
import { IM } from './state';
import { ALL_HANDLES, type HandleKey, typeOf } from './tables/layer-types';
import type { DesignLayer, Drawable } from './types';

export type Point = readonly [x: number, y: number];
type Turned = Pick<DesignLayer, 'x' | 'y' | 'w' | 'h' | 'rot'>;

export interface Handle {
  k: HandleKey;
  /** On the stage. */
  x: number;
  y: number;
}

export interface Box {
  x: number;
  y: number;
  w: number;
  h: number;
}

const KNOB_PX = 26;
const LINE_REACH_PX = 8;
const SNAP_PX = 6;

/** A point of the stage, in its own pixels, on the page. */
export function screenToDoc(sx: number, sy: number): [x: number, y: number] {
  return [(sx - IM.ox) / IM.z, (sy - IM.oy) / IM.z];
}

export function docToScreen([x, y]: readonly [x: number, y: number]): [sx: number, sy: number] {
  return [IM.ox + x * IM.z, IM.oy + y * IM.z];
}

export function turn([x, y]: Point, degrees: number): Point {
  const angle = (degrees * Math.PI) / 180;
  const [cos, sin] = [Math.cos(angle), Math.sin(angle)];
  return [x * cos - y * sin, x * sin + y * cos];
}

export function centreOf({ x, y, w, h }: Box): Point {
  return [x + w / 2, y + h / 2];
}

/** Top left, top right, bottom right and bottom left of the box as it is turned, on the page. */
export function layerCorners(layer: Turned): [Point, Point, Point, Point] {
  const { w, h, rot = 0 } = layer;
  const [cx, cy] = centreOf(layer);
  const corner = (across: number, down: number): Point => {
    const [x, y] = turn([(across * w) / 2, (down * h) / 2], rot);
    return [cx + x, cy + y];
  };
  return [corner(-1, -1), corner(1, -1), corner(1, 1), corner(-1, 1)];
}

/** The smallest upright box around layers as they are turned. */
export function boundsOf(layers: readonly Turned[]): Box {
  const points = layers.flatMap(layerCorners);
  const xs = points.map(([x]) => x);
  const ys = points.map(([, y]) => y);
  const [x, y] = [Math.min(...xs), Math.min(...ys)];
  return { x, y, w: Math.max(...xs) - x, h: Math.max(...ys) - y };
}

/** The upright box around a box that is turned or scaled. */
export function boxThrough(matrix: DOMMatrixReadOnly, { x, y, w, h }: Box): Box {
  const corners = [
    [x, y],
    [x + w, y],
    [x, y + h],
    [x + w, y + h],
  ].map(([px, py]) => matrix.transformPoint({ x: px, y: py }));
  const xs = corners.map((corner) => corner.x);
  const ys = corners.map((corner) => corner.y);
  const [left, top] = [Math.min(...xs), Math.min(...ys)];
  return { x: left, y: top, w: Math.max(...xs) - left, h: Math.max(...ys) - top };
}

export function handlePoints(layer: DesignLayer): Handle[] {
  const [nw, ne, se, sw] = layerCorners(layer).map(docToScreen) as readonly Point[] as [
    Point,
    Point,
    Point,
    Point,
  ];
  const between = ([ax, ay]: Point, [bx, by]: Point): Point => [(ax + bx) / 2, (ay + by) / 2];
  const [n, e, s, w] = [between(nw, ne), between(ne, se), between(se, sw), between(sw, nw)];
  const centre = between(n, s);
  // A flat layer has no direction from its middle to its foot.
  const down = turn([0, 1], layer.rot ?? 0);
  const foot = Math.hypot(s[0] - centre[0], s[1] - centre[1]) + KNOB_PX;
  const rot: Point = [centre[0] + down[0] * foot, centre[1] + down[1] * foot];
  const places = { nw, ne, se, sw, n, e, s, w, rot };
  return (typeOf(layer)?.handles?.(layer) ?? ALL_HANDLES).map((k) => ({ k, x: places[k][0], y: places[k][1] }));
}

/** A layer that is smaller than `least` to each side of its middle counts as that large. */
function covers(layer: DesignLayer, x: number, y: number, least: number): boolean {
  const [cx, cy] = centreOf(layer);
  const [u, v] = turn([x - cx, y - cy], -(layer.rot ?? 0));
  // A thin line is still there to be picked up.
  const stroke = 'stroke' in layer ? (layer.stroke?.w ?? 6) : 0;
  const isLine = layer.type === 'path' || (layer.type === 'shape' && layer.kind === 'line');
  const reach = isLine ? Math.max(LINE_REACH_PX / IM.z, stroke) : 0;
  const isWithin = (at: number, side: number) => Math.abs(at) <= Math.max(side / 2 + reach, least);
  const isInBox = isWithin(u, layer.w) && isWithin(v, layer.h);
  return isInBox && typeOf(layer)?.isAt?.(layer, x, y) !== false;
}

/** Whether the pointer can pick it up. */
export function isTouchable(layer: DesignLayer): boolean {
  return !layer.hidden && !layer.locked && !typeOf(layer)?.untouchable;
}

/** The topmost layer under a point of the page. Selected ones may be missed by a finger that is `near` their middle. */
export function imHit(x: number, y: number, near = 0): DesignLayer | null {
  const isHit = (layer: DesignLayer) => covers(layer, x, y, IM.sel.includes(layer.id) ? near : 0);
  return IM.doc?.layers.findLast((layer) => isTouchable(layer) && isHit(layer)) ?? null;
}

function nearest(targets: readonly number[], edges: readonly number[]): { by: number; at: number } | null {
  let best: { by: number; at: number } | null = null;
  for (const at of targets) {
    for (const edge of edges) {
      const by = at - edge;
      if (Math.abs(by) < Math.min(SNAP_PX / IM.z, Math.abs(best?.by ?? Infinity))) best = { by, at };
    }
  }
  return best;
}

/** The way that a box goes when it is moved near edges and middles of the page and of other layers. */
export function snapMove(page: Drawable, box: Box, dx: number, dy: number): Point {
  IM.guides = [];
  const others = page.layers.filter(({ id, hidden }) => !hidden && !IM.sel.includes(id));
  const lines = (start: number, size: number) => [start, start + size / 2, start + size];
  const across = nearest(
    [...lines(0, page.w), ...others.flatMap(({ x, w }) => lines(x, w))],
    lines(box.x + dx, box.w),
  );
  const down = nearest(
    [...lines(0, page.h), ...others.flatMap(({ y, h }) => lines(y, h))],
    lines(box.y + dy, box.h),
  );
  if (across) IM.guides.push({ v: across.at });
  if (down) IM.guides.push({ h: down.at });
  return [dx + (across?.by ?? 0), dy + (down?.by ?? 0)];
}
