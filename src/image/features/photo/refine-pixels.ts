/** Makes the edge of a mask follow the photo, and as soft, hard or wide as is asked. */
import { boxMean, imGuided } from './guided';
import { pixelValues } from './pixel-values';

/** All from 0 to 1, but for `shift`, which moves the edge in above 0 and out below. */
export interface RefineOptions {
  /** How closely the edge follows the photo; 0 leaves it as it is. */
  readonly detail: number;
  readonly smooth: number;
  readonly feather: number;
  readonly contrast: number;
  readonly shift: number;
}

/** `luma` is the photo's, `alpha` the mask's; both from 0 to 1. Feathering comes later, in the mask's own size. */
export function refineAlpha(
  luma: Float32Array,
  alpha: Float32Array,
  width: number,
  height: number,
  { detail, smooth, contrast, shift }: RefineOptions,
): Float32Array {
  const longest = Math.max(width, height);
  let refined = alpha;
  if (detail > 0) {
    const radius = Math.max(2, Math.round(longest * (0.004 + 0.006 * detail)));
    refined = imGuided(luma, alpha, width, height, radius, 10 ** (-2 - 2.2 * detail));
  }
  if (smooth > 0) {
    refined = boxMean(refined, width, height, Math.max(1, Math.round(smooth * longest * 0.004)));
  }
  const moved = 0.25 * shift + 0.5;
  return pixelValues(refined.length, (i) =>
    Math.min(1, Math.max(0, (refined[i]! - moved) * (1 + 6 * contrast) + 0.5)),
  );
}
