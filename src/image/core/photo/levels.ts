/** Levels and curves: which brightness becomes which. */
import { clamp } from '../../../shell';
import type { PhotoAdjust } from '../types';

type Curve = NonNullable<PhotoAdjust['curve']>;

const STRAIGHT = JSON.stringify([
  [0, 0],
  [1, 1],
]);

/** The curve through its points for each of the 256 steps; more than two points bend it a little. */
export function imCurveLut(points: Curve): Uint8ClampedArray {
  const sorted = points.toSorted(([a], [b]) => a - b);
  let segment = 0;
  return Uint8ClampedArray.from({ length: 256 }, (_, n) => {
    const at = n / 255;
    while (segment < sorted.length - 2 && at > sorted[segment + 1]![0]) segment++;
    const [x0, y0] = sorted[segment] ?? [0, 0];
    const [x1, y1] = sorted[segment + 1] ?? [x0, y0];
    const along = x1 > x0 ? clamp((at - x0) / (x1 - x0), 0, 1) : 0;
    const eased = sorted.length > 2 ? (along * along * (3 - 2 * along) + along) / 2 : along;
    return Math.round((y0 + (y1 - y0) * eased) * 255);
  });
}

/** None when levels and curve change nothing. */
export function levelTable({ lvB = 0, lvW, gam, curve }: PhotoAdjust): Uint8ClampedArray | null {
  const bent = curve?.length && JSON.stringify(curve) !== STRAIGHT ? imCurveLut(curve) : null;
  const white = lvW || 255;
  const gamma = gam || 1;
  if (!bent && !lvB && white === 255 && gamma === 1) return null;
  return Uint8ClampedArray.from({ length: 256 }, (_, n) => {
    const level = clamp((n - lvB) / Math.max(1, white - lvB), 0, 1) ** (1 / gamma) * 255;
    return bent ? bent[Math.round(level)]! : level;
  });
}
