/** The button that a design seems to have. */
import { fontCss, measuringContext } from '../../../core';
import { capitalsOf } from './capitals';
import { inkOn } from './colours';
import { fitText, type Made, shapeLayer } from './layers';

export interface PillSpec {
  size: number;
  fill: string;
  ink?: string | undefined;
  font: string;
  align?: 'left' | 'center' | 'right';
}

/** Its place is counted from 0; words that have no room in the box get smaller. Without words there is no pill. */
export function ctaPill(text: string, box: { x: number; w: number }, spec: PillSpec): Made[] {
  if (!text.trim()) return [];
  const { size, fill, ink = inkOn(fill), font, align = 'center' } = spec;
  const weight = 700;
  const context = measuringContext();
  context.font = fontCss({ font, weight, size });
  context.letterSpacing = '0px';
  const w = Math.min(box.w, context.measureText(text).width + 2.6 * size);
  const h = 2.3 * size;
  const x = box.x + (box.w - w) * { left: 0, center: 0.5, right: 1 }[align];
  const label = fitText(text, { font, weight, size, color: ink, w: w - size, x: x + size / 2 }, 1);
  label.y = (h - label.h) / 2 + capitalsOf(font, weight).rise * label.size;
  return [shapeLayer('round', [x, 0, w, h], fill, { radius: 100 }), label];
}
