/** Lines in pieces that are drawn one by one, also where words are read from right to left. */
import { hasRightToLeft, isRightToLeft, lettersIn } from '../../../shell';

/** Words, and the white space between them. */
export const wordsIn = (line: string): string[] => line.split(/(\s+)/).filter(Boolean);

/** The parts that can come up one after the other: letters that join their neighbours only stand in whole words. */
export const partsIn = (line: string): string[] => (hasRightToLeft(line) ? wordsIn(line) : lettersIn(line));

/**
 * The places of a line's pieces in the order in which they stand from left to right. Words that are read the other way than
 * the line keep together, with the numbers behind them.
 */
export function fromLeft(pieces: readonly string[], rightToLeft: boolean): number[] {
  const order: number[] = [];
  while (order.length < pieces.length) {
    const start = order.length;
    let end = start + 1;
    if (isRightToLeft(pieces[start]!) === !rightToLeft) {
      for (let i = end; i < pieces.length; i++) {
        const way = isRightToLeft(pieces[i]!);
        if (way === rightToLeft) break;
        if (way !== undefined || /\p{N}/u.test(pieces[i]!)) end = i + 1;
      }
    }
    for (let i = end - 1; i >= start; i--) order.push(i);
  }
  return rightToLeft ? order.reverse() : order;
}
