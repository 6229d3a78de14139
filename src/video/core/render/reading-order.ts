/** Lines in pieces that are drawn one by one, also where words are read from right to left. */
import { hasRightToLeft, isRightToLeft, lettersIn, spaceBetween } from '../../../shell';

/** Words, and the white space between them. */
export const wordsIn = (line: string): string[] => line.split(/(\s+)/).filter(Boolean);

/**
 * Cuts lines, one after the other, where the words that are spoken end. Some languages have no space there; `ends` are the
 * letters before the end of each word.
 */
export function spokenWords(ends: readonly number[]): (line: string) => string[] {
  let letters = 0;
  return (line) =>
    wordsIn(line).flatMap((piece) => {
      const from = letters;
      if (!piece.trim()) return piece;
      letters += piece.length;
      if (spaceBetween(piece, piece)) return piece;
      const cuts = [from, ...ends.filter((end) => end > from && end < letters), letters];
      return cuts.slice(1).map((end, i) => piece.slice(cuts[i]! - from, end - from));
    });
}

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
