/** Letters in charts and tables. */
import { firstPlace } from '../../../shell';
import { fontCss } from '../../core';

export function setLetters(
  context: CanvasRenderingContext2D,
  font: string | undefined,
  weight: number,
  size: number,
): void {
  context.font = fontCss({ font, weight, size });
}

/** As much of the text as has room, with "…" behind it; never less than a letter. */
export function shortened(context: CanvasRenderingContext2D, text: string, room: number): string {
  const fits = (shown: string) => context.measureText(shown).width <= room;
  if (fits(text)) return text;
  const letters = [...text];
  const upTo = (count: number) => `${letters.slice(0, count).join('')}…`;
  const tooMany = firstPlace(letters.length, (count) => !fits(upTo(count)));
  return letters.length > 1 ? upTo(Math.max(1, tooMany - 1)) : text;
}
