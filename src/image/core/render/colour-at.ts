/** What a drawing shows at a point: most of its sheet is clear, and what lies below can be picked up there. */
import { newCanvas } from '../pixels/canvas';
import { IM, IMB } from '../state';
import type { PixelLayer } from '../types';
import { docToBitmap } from './matrices';

/** On the screen: thin lines are still to be picked up. */
const REACH_PX = 4;
const SIDE = 2 * REACH_PX + 1;
/** Fainter traces are hardly seen. */
const LEAST_ALPHA = 16;

export function hasColourAt(layer: PixelLayer, x: number, y: number): boolean {
  const bitmap = IMB.get(layer.src);
  if (!bitmap) return false;
  const [across, down, scale] = docToBitmap(layer, x, y);
  const reach = (REACH_PX / IM.z) * scale;
  const context = newCanvas(SIDE, SIDE).getContext('2d', { willReadFrequently: true })!;
  context.drawImage(bitmap.cv, across - reach, down - reach, 2 * reach, 2 * reach, 0, 0, SIDE, SIDE);
  const { data } = context.getImageData(0, 0, SIDE, SIDE);
  return data.some((value, i) => i % 4 === 3 && value >= LEAST_ALPHA);
}
