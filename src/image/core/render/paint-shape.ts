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
  const { w, h, fill, stroke, dash } = layer;
  const isLine = shapeKinds.find(layer.kind)?.line;
  const paint = fill ? paintFill(context, fill, -w / 2, -h / 2, w, h) : null;
  shapePath(context, layer);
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
