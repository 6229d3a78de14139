/** A text layer's font, as canvas and page take it. */
import type { TextLayer } from '../types';

export const USUAL_FONT = 'Inter';
const FALLBACKS = '"Instrument Sans", system-ui, sans-serif';

/** Quotes and backslashes in a name would make the canvas ignore font and size. */
export function plainFamily(family: string | undefined): string {
  return family?.replace(/["'\\]/g, '') || USUAL_FONT;
}

export function fontCss({
  italic,
  weight = 400,
  size,
  font,
}: Pick<TextLayer, 'italic' | 'weight' | 'size' | 'font'>): string {
  return `${italic ? 'italic ' : ''}${weight} ${size}px "${plainFamily(font)}", ${FALLBACKS}`;
}

export function lineHeight({ lh }: Pick<TextLayer, 'lh'>): number {
  return lh || 1.2;
}
