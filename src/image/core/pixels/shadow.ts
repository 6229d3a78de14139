/** Shadows as a canvas casts them. */
import type { Shadow } from '../types';

/** The canvas measures shadows in device pixels, whatever its transform. */
export function setShadow(context: CanvasRenderingContext2D, { x, y, b, c }: Shadow, scale: number): void {
  context.shadowColor = c;
  context.shadowBlur = b * scale;
  context.shadowOffsetX = x * scale;
  context.shadowOffsetY = y * scale;
}

export function endShadow(context: CanvasRenderingContext2D): void {
  context.shadowColor = 'transparent';
}

/** Draws the shadow of something without the thing itself, which is put far beside the canvas meanwhile. */
export function castShadow(
  context: CanvasRenderingContext2D,
  shadow: Shadow,
  scale: number,
  draw: () => void,
): void {
  const away = context.canvas.width + context.canvas.height + 4000;
  context.save();
  context.setTransform(new DOMMatrix([1, 0, 0, 1, -away, 0]).multiply(context.getTransform()));
  setShadow(context, shadow, scale);
  context.shadowOffsetX += away;
  draw();
  context.restore();
}
