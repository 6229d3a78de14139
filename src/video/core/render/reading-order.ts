/** Lines in pieces that are drawn one by one, also where words are read from right to left. */

const RIGHT_TO_LEFT = /[\p{Script=Arabic}\p{Script=Hebrew}\p{Script=Syriac}\p{Script=Thaana}\p{Script=Nko}]/u;

/** Whether a text is read from right to left, as its first letter tells; nothing when it has none. */
export function isRightToLeft(text: string): boolean | undefined {
  const letter = /\p{L}/u.exec(text)?.[0];
  return letter === undefined ? undefined : RIGHT_TO_LEFT.test(letter);
}

/** Words, and the white space between them. */
export const wordsIn = (line: string): string[] => line.split(/(\s+)/).filter(Boolean);

const segmenter = new Intl.Segmenter();

/** What people take for one letter may be several characters, as an emoji is. */
export const lettersIn = (text: string): string[] =>
  Array.from(segmenter.segment(text), ({ segment }) => segment);

/** The parts that can come up one after the other: letters that join their neighbours only stand in whole words. */
export const partsIn = (line: string): string[] => (RIGHT_TO_LEFT.test(line) ? wordsIn(line) : lettersIn(line));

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
