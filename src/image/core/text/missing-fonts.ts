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
}

const heights = new WeakMap<TextLayer, Height>();

/** A text gets higher or lower by the lines that were written since, as far as the other letters tell. */
export function keptHeight(layer: TextLayer, standIn: number): number {
  const known = heights.get(layer);
  const least = layer.size * lineHeight(layer);
  // Somebody who has the font may have changed it meanwhile.
  const isOwn = known?.h === layer.h;
  const h = isOwn ? Math.max(least, known.h + standIn - known.standIn) : layer.h || standIn;
  heights.set(layer, { h, standIn });
  return h;
}
