/** The button that a design seems to have. */
import { capitalsOf } from './capitals';
import { buttonOf } from './colours';
import { fitText, inkBox, type Made, shapeLayer, textLayer } from './layers';

export interface PillSpec {
  size: number;
  /** The smallest size of its letters. */
  least?: number;
  fill: string;
  ink?: string | undefined;
  font: string;
  align?: 'left' | 'center' | 'right';
}

/** Its place is counted from 0; words that have no room in the box get smaller. Without words there is no pill. */
export function ctaPill(text: string, box: { x: number; w: number }, spec: PillSpec): Made[] {
  if (!text.trim()) return [];
  const { font, align = 'center', least = 0 } = spec;
  const size = Math.max(spec.size, least);
  const { fill, ink } = buttonOf(spec.fill, spec.ink);
  const weight = 700;
  const words = inkBox(textLayer(text, { font, weight, size, w: Infinity }));
  const w = Math.min(box.w, words.w + 2.6 * size);
  const h = 2.3 * size;
  const x = box.x + (box.w - w) * { left: 0, center: 0.5, right: 1 }[align];
  const label = fitText(text, { font, weight, size, color: ink, w: w - size, x: x + size / 2 }, 1);
  label.y = (h - label.h) / 2 + capitalsOf(font, weight).rise * label.size;
  return [shapeLayer('round', [x, 0, w, h], fill, { radius: 100 }), label];
}
