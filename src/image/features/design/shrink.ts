import type { TextLayer } from '../../core';

const STEP = 0.96;

/** Makes the letters smaller until they fit, though no smaller than that part of their size. */
export function shrinkWhile(text: TextLayer, least: number, isTooLarge: () => boolean): void {
  const smallest = least * text.size;
  while (!text.curve && text.size > smallest && isTooLarge()) text.size *= STEP;
}
