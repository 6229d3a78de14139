/** Photos that were taken on their side: who looks for faces in them wants to see them as they stand on the page. */
import type { Box } from '../geometry';
import { newCanvas } from '../pixels/canvas';
import { layerMatrix } from '../render/matrices';
import type { DesignLayer } from '../types';

const whole = (quarters: number) => ((quarters % 4) + 4) % 4;

/** Quarter turns to the right that bring the pixels of a layer nearest to how it stands on the page, 0 to 3. */
export function turnsOf(layer: DesignLayer): number {
  const { x, y } = layerMatrix(layer).inverse().transformPoint({ x: 0, y: -1, w: 0 });
  return whole(Math.round(Math.atan2(-x, -y) / (Math.PI / 2)));
}

/** A picture after that many quarter turns to the right; without any, it is the very same. */
export function turned<P extends HTMLCanvasElement | ImageBitmap>(
  picture: P,
  quarters: number,
): P | HTMLCanvasElement {
  const { width, height } = picture;
  const turns = whole(quarters);
  if (turns === 0) return picture;
  const canvas = turns === 2 ? newCanvas(width, height) : newCanvas(height, width);
  const context = canvas.getContext('2d')!;
  if (turns === 1) context.setTransform(0, 1, -1, 0, height, 0);
  else if (turns === 2) context.setTransform(-1, 0, 0, -1, width, height);
  else context.setTransform(0, -1, 1, 0, 0, width);
  context.drawImage(picture, 0, 0);
  return canvas;
}

/** Where a part of a picture lies when that is turned. */
export function turnedBox(
  { x, y, w, h }: Box,
  { width, height }: { width: number; height: number },
  quarters: number,
): Box {
  const turns = whole(quarters);
  if (turns === 1) return { x: height - y - h, y: x, w: h, h: w };
  if (turns === 2) return { x: width - x - w, y: height - y - h, w, h };
  return turns === 3 ? { x: y, y: width - x - w, w: h, h: w } : { x, y, w, h };
}
