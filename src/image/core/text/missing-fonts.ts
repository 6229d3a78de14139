/** Texts whose font this device can't have: others draw them with it, so they keep the height that it gave them. */
import type { TextLayer } from '../types';
import { lineHeight, plainFamily } from './font-css';

const missing = new Set<string>();

export function noteFont(family: string, isMissing: boolean): void {
  if (isMissing) missing.add(family);
  else missing.delete(family);
}

export const isFontMissing = (family: string | undefined): boolean => missing.has(plainFamily(family));

interface Height {
  readonly h: number;
  /** With the letters that stand in. */
  readonly standIn: number;
  readonly size: number;
}

const heights = new WeakMap<TextLayer, Height>();

/**
 * A text gets higher or lower with its letters, and by the lines that were written since, as far as the other letters
 * tell.
 */
export function keptHeight(layer: TextLayer, standIn: number): number {
  const known = heights.get(layer);
  const { size } = layer;
  let h = layer.h || standIn;
  // Somebody who has the font may have changed it meanwhile.
  if (known?.h === h) {
    const scale = size / known.size;
    h = Math.max(size * lineHeight(layer), standIn + (known.h - known.standIn) * scale);
  }
  heights.set(layer, { h, standIn, size });
  return h;
}
