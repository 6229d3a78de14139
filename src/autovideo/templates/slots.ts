/** Short ways to write templates down. */
import { type ClipGrade, defaultGrade, LOOKS, type TextItem } from '../../video/core';
import type { TemplateSlot } from './record';

/** As many slots of one length, all with the same look. */
export function templateSlots(n: number, dur: number, extra: Partial<TemplateSlot> = {}): TemplateSlot[] {
  return Array.from({ length: n }, () => ({ dur, fit: 'fill', ...extra }));
}

export function lookFx(name: string): ClipGrade {
  return { ...defaultGrade(), ...LOOKS[name], look: name };
}

/** Where a text stands, from the place that `pos` gives it, in parts of the frame. */
export const at = (y: number, x = 0): TextItem['xf'] => ({ x, y, scale: 1, rot: 0, opacity: 1 });

/** How templates show what is said. */
export const TPL_CAP_STYLE = {
  font: 'bold',
  size: 'm',
  style: 'outline',
  pos: 'middle',
  anim: 'pop',
  color: '#ffffff',
  hl: '#ffd23f',
  xf: { x: 0, y: 0.2, scale: 1, rot: 0, opacity: 1 },
} as const satisfies Partial<TextItem>;
