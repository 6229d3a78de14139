/** Draws shapes: filled, and with a line around them. */
import { paintFill } from '../pixels/fill';
import { endShadow } from '../pixels/shadow';
import { shapeKinds } from '../tables/drawing';
import type { ShapeLayer } from '../types';
import type { Outlined } from './outlines';

const USUAL_WIDTH = 6;

/** Begins a new path with the outline of a shape. */
export function shapePath(context: CanvasRenderingContext2D, shape: Outlined): void {
  context.beginPath();
  shapeKinds.find(shape.kind ?? '')?.outline(context, shape);
}

export function paintShape(context: CanvasRenderingContext2D, layer: ShapeLayer): void {
  const isLine = shapeKinds.find(layer.kind)?.line;
  paintOutline(context, layer, () => shapePath(context, layer), isLine);
}

type Inked = Pick<ShapeLayer, 'w' | 'h' | 'fill' | 'stroke' | 'dash'>;

/** Fills what `trace` makes the current path, and draws a line along it. A mere line always shows. */
export function paintOutline(
  context: CanvasRenderingContext2D,
  { w, h, fill, stroke, dash }: Inked,
  trace: () => void,
  isLine = false,
): void {
  const paint = fill ? paintFill(context, fill, -w / 2, -h / 2, w, h) : null;
  trace();
  if (paint && !isLine) {
    context.fillStyle = paint;
    context.fill();
  }
  if (!stroke?.w && !isLine) return;
  // What casts a shadow is the filled shape, or the line when there is nothing else.
  if (paint && !isLine) endShadow(context);
  const width = stroke?.w || USUAL_WIDTH;
  context.lineWidth = width;
  context.strokeStyle = stroke?.c || paint || '#000';
  context.lineCap = 'round';
  context.lineJoin = 'round';
  context.setLineDash(dash ? [2 * width, 1.6 * width] : []);
  context.stroke();
}
