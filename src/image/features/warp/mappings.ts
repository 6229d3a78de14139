/** Where each point of a bent layer goes, in fractions of its box. */
import { clamp } from '../../../shell';
import type { LayerWarp, Point } from '../../core';

export type Mapping = (u: number, v: number) => Point;
export type Corners = readonly [Point, Point, Point, Point];

export const WARP_MODES = [
  ['none', 'None'],
  ['arch', 'Arch'],
  ['arc', 'Arc'],
  ['bulge', 'Bulge'],
  ['squeeze', 'Squeeze'],
  ['wave', 'Wave'],
  ['flag', 'Flag'],
  ['rise', 'Rise'],
  ['pin', 'Distort'],
] as const;

export const USUAL_AMOUNT = 0.5;

/** Clockwise from the top left. */
export const SQUARE: Corners = [
  [0, 0],
  [1, 0],
  [1, 1],
  [0, 1],
];
/** How far a corner can be pulled out of the box, in sides of it. */
export const FARTHEST = 1.5;

export const limitCorner = ([u, v]: Point): [u: number, v: number] => [
  clamp(u, -FARTHEST, 1 + FARTHEST),
  clamp(v, -FARTHEST, 1 + FARTHEST),
];

export function cornersOf({ c }: Pick<LayerWarp, 'c'>): Corners {
  return c?.length === 4 ? (c.map(limitCorner) as unknown as Corners) : SQUARE;
}

/** The unit square as it is seen when its corners lie there. */
export function quadMap([[x0, y0], [x1, y1], [x2, y2], [x3, y3]]: Corners): Mapping {
  const [sx, sy] = [x0 - x1 + x2 - x3, y0 - y1 + y2 - y3];
  let [g, h] = [0, 0];
  if (Math.abs(sx) > 1e-9 || Math.abs(sy) > 1e-9) {
    const [dx1, dx2, dy1, dy2] = [x1 - x2, x3 - x2, y1 - y2, y3 - y2];
    const area = dx1 * dy2 - dx2 * dy1 || 1e-9;
    g = (sx * dy2 - dx2 * sy) / area;
    h = (dx1 * sy - sx * dy1) / area;
  }
  const [a, b] = [x1 - x0 + g * x1, x3 - x0 + h * x3];
  const [d, e] = [y1 - y0 + g * y1, y3 - y0 + h * y3];
  return (s, t) => {
    const depth = g * s + h * t + 1;
    return [(a * s + b * t + x0) / depth, (d * s + e * t + y0) / depth];
  };
}

/** Around a circle below the layer, or above it; `aspect` is height to width. */
function arc(amount: number, aspect: number): Mapping {
  const angle = 0.95 * Math.PI * amount;
  if (Math.abs(angle) < 0.01) return (u, v) => [u, v];
  const side = Math.sign(angle);
  const radius = 1 / Math.abs(angle);
  return (u, v) => {
    const along = (u - 0.5) * Math.abs(angle);
    const reach = radius + side * (0.5 - v) * aspect;
    const y = 0.5 * aspect + side * (radius - reach * Math.cos(along));
    return [0.5 + reach * Math.sin(along), y / aspect];
  };
}

/** 1 in the middle, 0 at both ends. */
const hill = (at: number) => 1 - (2 * at - 1) ** 2;

export function imWarpFn(warp: LayerWarp, aspect = 1): Mapping {
  const a = clamp(warp.amt ?? USUAL_AMOUNT, -1, 1);
  switch (warp.mode) {
    case 'arch':
      return (u, v) => [u, v - 0.35 * a * hill(u)];
    case 'arc':
      return arc(a, aspect);
    case 'bulge':
      return (u, v) => [u, 0.5 + (v - 0.5) * (1 + 0.6 * a * hill(u))];
    case 'squeeze':
      return (u, v) => [0.5 + (u - 0.5) * (1 - 0.5 * a * hill(v)), v];
    case 'wave':
      return (u, v) => [u, v + 0.1 * a * Math.sin(3 * Math.PI * u)];
    case 'flag':
      return (u, v) => [u, v + 0.12 * a * Math.sin(2 * Math.PI * u) * (0.3 + u)];
    case 'rise':
      return (u, v) => [u, v - 0.3 * a * u + 0.15 * a];
    case 'pin':
      return quadMap(cornersOf(warp));
    default:
      return (u, v) => [u, v];
  }
}
