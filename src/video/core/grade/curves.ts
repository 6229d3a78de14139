/** Tone curves: control points to tables. */
import type { CurvePoint, ToneCurves } from '../types';

export type CurveChannel = 'm' | 'r' | 'g' | 'b';
/**
 * The order is fixed: `curveTexels` takes the first entry as the common curve and writes the rest
 * to red, green and blue by position.
 */
export const CURVE_CHANNELS: readonly CurveChannel[] = ['m', 'r', 'g', 'b'];

const STRAIGHT: readonly CurvePoint[] = [
  [0, 0],
  [1, 1],
];
const TEXELS = 1024;

/**
 * A missing curve counts as straight. Otherwise only the two corner points in this order do: three
 * points along the diagonal still make a texture.
 */
function isStraight(points: readonly CurvePoint[] | undefined): boolean {
  if (!points) return true;
  return points.length === 2 && points.every(([x, y], i) => x === STRAIGHT[i]?.[0] && y === STRAIGHT[i]?.[1]);
}

/** Whether the curves change nothing. */
export function curvesIdentity(curves: ToneCurves | undefined | null): boolean {
  return !curves || CURVE_CHANNELS.every((channel) => isStraight(curves[channel]));
}

/** 256 values of a curve that runs through the points and never swings past them. */
export function curvePts(given: readonly CurvePoint[]): Float32Array {
  // Sorts a copy, so the caller's points keep their order.
  const points = [...given].sort((a, b) => a[0] - b[0]);
  if (points.length < 2) return Float32Array.from({ length: 256 }, (_, s) => s / 255);
  const tangents = monotoneTangents(points);
  const first = points[0]!;
  const last = points.at(-1)!;
  let segment = 0;
  return Float32Array.from({ length: 256 }, (_, s) => {
    const x = s / 255;
    if (x <= first[0]) return clamp01(first[1]);
    if (x >= last[0]) return clamp01(last[1]);
    // `segment` carries over between samples because x only rises. The two returns above keep x
    // strictly inside the points, so the loop stops in time and `width` is above zero even where
    // points share an x.
    while (x > points[segment + 1]![0]) segment++;
    const [x0, y0] = points[segment]!;
    const [x1, y1] = points[segment + 1]!;
    const width = x1 - x0;
    const t = (x - x0) / width;
    const u = 1 - t;
    return clamp01(
      y0 * (1 + 2 * t) * u * u +
        tangents[segment]! * width * t * u * u +
        y1 * t * t * (3 - 2 * t) -
        tangents[segment + 1]! * width * t * t * u,
    );
  });
}

/** Fritsch and Carlson's tangents: the curve rises and falls only where its points do. */
function monotoneTangents(points: readonly CurvePoint[]): number[] {
  // The floor of 1e-6 avoids a division by zero when two points share an x.
  const slopes = points.slice(1).map(([x, y], i) => (y - points[i]![1]) / Math.max(x - points[i]![0], 1e-6));
  const tangents = points.map((_, i) => {
    // An end point has one neighbour and takes that slope; a peak or valley gets 0.
    const before = slopes[i - 1] ?? slopes[i]!;
    const after = slopes[i] ?? before;
    return before * after <= 0 ? 0 : (before + after) / 2;
  });
  for (const [i, slope] of slopes.entries()) {
    if (slope === 0) {
      tangents[i] = tangents[i + 1] = 0;
      continue;
    }
    // Slopes 1 and 9 give their shared point the tangent 5. On the first segment the ratios 1 and
    // 5 measure about 5.1, so both tangents shrink by 3 / 5.1.
    const size = Math.hypot(tangents[i]! / slope, tangents[i + 1]! / slope);
    if (size > 3) {
      tangents[i] = (tangents[i]! * 3) / size;
      tangents[i + 1] = (tangents[i + 1]! * 3) / size;
    }
  }
  return tangents;
}

/** The texture's RGBA values: the common curve first, then each colour's own. */
export function curveTexels(curves: ToneCurves): Float32Array {
  const [master, ...colours] = CURVE_CHANNELS.map((channel) => curvePts(curves[channel] ?? STRAIGHT));
  const texels = new Float32Array(TEXELS * 4);
  for (let d = 0; d < TEXELS; d++) {
    const value = readTable(master!, d / (TEXELS - 1));
    for (const [c, table] of colours.entries()) texels[d * 4 + c] = readTable(table, value);
    texels[d * 4 + 3] = 1;
  }
  return texels;
}

function readTable(table: Float32Array, value: number): number {
  const position = value * 255;
  // Stopping at 254 keeps `at + 1` inside the table; value 1 reads entry 255 with a fraction of 1.
  const at = Math.min(254, Math.floor(position));
  return table[at]! + (table[at + 1]! - table[at]!) * (position - at);
}

function clamp01(value: number): number {
  return Math.min(1, Math.max(0, value));
}
