/** The button that a design seems to have. */
import { measuringContext } from '../../../core';
import { type Shape, shapeLayer, type Text, textLayer } from './layers';

interface PillSpec {
  /** Of its middle, or with `align` "left" of its left edge. */
  x: number;
  y: number;
  size: number;
  fill: string;
  ink: string;
  font: string;
  weight?: number;
  align?: 'center' | 'left';
}

export function pillLayers(text: string, spec: PillSpec): [pill: Shape, text: Text] {
  const { x, y, size, fill, ink, font, weight = 700, align = 'center' } = spec;
  const context = measuringContext();
  context.font = `${weight} ${size}px "${font}"`;
  context.letterSpacing = '0px';
  const w = context.measureText(text).width + 2.4 * size;
  const h = 2.3 * size;
  const left = align === 'center' ? x - w / 2 : x;
  const label = textLayer(text, { font, weight, size, color: ink, w, x: left });
  label.y = y + (h - label.h) / 2;
  return [shapeLayer('round', [left, y, w, h], fill, { radius: 100 }), label];
}
