/** Better levels and colours for a photo, worked out from its own. No model is needed for it. */
import { clamp } from '../../../shell';
import { DEFAULT_ADJ } from '../content/photo';
import { followLayer } from '../document';
import { editDesign, toastWithUndo } from '../history/undo';
import { isPixelLayer } from '../paint/layer-pixels';
import { bitmapReady } from '../pixels/bitmaps';
import { newCanvas } from '../pixels/canvas';
import { lumaAt } from '../pixels/luma';
import { IMB } from '../state';
import type { DesignLayer, PhotoAdjust } from '../types';

/**
 * Longest side, in pixels, of the reduced copy that is measured, so the cost doesn't grow with the
 * photo.
 */
const MOST_SEEN = 300;
/**
 * Pixels with a lower opacity are left out of the counts and the sums alike.
 */
const OPAQUE = 128;
/** Below this mean difference of its colours, 0 to 1, a photo looks dull. */
const DULL = 0.25;

/** None for a picture without any pixels. */
export function enhancementFor(pixels: Uint8ClampedArray): PhotoAdjust | null {
  const counts = new Uint32Array(256);
  let [count, chroma, red, blue] = [0, 0, 0, 0];
  for (let i = 0; i < pixels.length; i += 4) {
    const [r, g, b, opacity] = [pixels[i]!, pixels[i + 1]!, pixels[i + 2]!, pixels[i + 3]!];
    if (opacity < OPAQUE) continue;
    counts[Math.trunc(lumaAt(pixels, i))]!++;
    chroma += Math.max(r, g, b) - Math.min(r, g, b);
    red += r;
    blue += b;
    count++;
  }
  if (count === 0) return null;
  // Adds up the histogram from black until the wanted share of the counted pixels is reached. With
  // 100 pixels, a share of 0.005 needs a sum of 0.5, so the darkest level in use is the answer.
  const levelAt = (share: number): number => {
    let sum = 0;
    const level = counts.findIndex((own) => (sum += own) >= count * share);
    return level < 0 ? 255 : level;
  };
  // Half a percent at either end is passed over, so that a few stray pixels in a large photo don't
  // decide what counts as black and white.
  const [low, middle, high] = [levelAt(0.005), levelAt(0.5), levelAt(0.995)];
  // Brings the middle to the middle.
  const place = clamp((middle - low) / Math.max(1, high - low), 0.05, 0.95);
  // The limits on black and white keep a flat photo from being stretched to full contrast. Gamma
  // solves place = 0.5 ^ gam: a place of 0.25 gives 2, cut to 1.5. A mean blue 20 below the mean
  // red gives 120 * -20 / 255, rounded to a temperature of -9.
  return {
    lvB: Math.min(60, low),
    lvW: Math.max(190, high),
    gam: clamp(Math.log(place) / Math.log(0.5), 0.7, 1.5),
    vib: chroma / count / 255 < DULL ? 25 : 10,
    temp: clamp(Math.round((120 * (blue - red)) / count / 255), -25, 25),
    sharp: 15,
  };
}

export async function imAutoEnhance(layer: DesignLayer | undefined): Promise<void> {
  if (!isPixelLayer(layer)) return;
  const { src } = layer;
  // Taken before the wait, because the layer may be replaced or removed during it; the edit below
  // goes to what this finds afterwards.
  const find = followLayer(layer);
  await bitmapReady(src);
  const bitmap = IMB.get(src);
  const photo = find();
  if (!bitmap || !isPixelLayer(photo)) return;
  // Never enlarges: 3000 × 2000 gets a scale of 0.1, while a photo of 200 × 100 keeps 1.
  const scale = Math.min(1, MOST_SEEN / Math.max(bitmap.w, bitmap.h));
  const small = newCanvas(bitmap.w * scale, bitmap.h * scale);
  const context = small.getContext('2d', { willReadFrequently: true })!;
  context.drawImage(bitmap.cv, 0, 0, small.width, small.height);
  const better = enhancementFor(context.getImageData(0, 0, small.width, small.height).data);
  if (!better) return;
  // Later spreads win: the measured values replace the photo's own, and its other adjustments stay
  // as they were.
  editDesign(() => {
    photo.adj = { ...DEFAULT_ADJ, ...photo.adj, ...better };
  });
  toastWithUndo('Enhanced. Fine-tune it with the sliders.');
}
