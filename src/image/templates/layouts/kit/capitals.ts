/** Where a font has its letters: each fills its lines in another way. */
import { fontCss, measuringContext } from '../../../core';
import { keptWhileLaidOut } from './measure';

const SIZE = 100;
/** Most fonts' capitals stand this much above the middle of their line, and look right there. */
const USUAL_RISE = 0.055;

const capitalsIn = keptWhileLaidOut((css) => {
  const context = measuringContext();
  context.font = css;
  context.textBaseline = 'middle';
  const { actualBoundingBoxAscent: above, actualBoundingBoxDescent: under } = context.measureText('H');
  context.textBaseline = 'alphabetic';
  return { height: (above + under) / SIZE, rise: Math.max(0, (above - under) / 2 / SIZE - USUAL_RISE) };
});

/** Where the capitals of a one-line text end that has been raised by `rise`. */
export function bottomOfCapitals(
  { y, h, size }: { y: number; h: number; size: number },
  font: string,
  weight: number,
): number {
  return y + h / 2 + size * (capitalsOf(font, weight).height / 2 - USUAL_RISE);
}

/** As parts of the size: the height of capitals, and how much too high they would stand. */
export const capitalsOf = (font: string, weight: number): { height: number; rise: number } =>
  capitalsIn(fontCss({ font, weight, size: SIZE }));
