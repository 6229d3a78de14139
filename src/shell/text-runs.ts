/** How people read a text: which way it runs, what its letters are, and where its lines may break. */

/**
 * Chinese and Japanese have no spaces: there a line may end after any letter, but doesn't begin with what closes or
 * lengthens, nor end with what opens.
 */
const LETTER = '\\p{Script=Han}\\p{Script=Hiragana}\\p{Script=Katakana}';
const OPENING = '「『（【〈《〔';
const CLOSING = '、。，．・：；？！…」』）】〉》〕ー々ぁぃぅぇぉっゃゅょゎァィゥェォッャュョヮ';
/** Keeps the words beside it on one line. */
const NO_BREAK = '\\u00a0\\u202f';
const SPACE = `[^\\S${NO_BREAK}]`;
const RUNS = new RegExp(
  `${SPACE}+|[${OPENING}]*[${LETTER}][${CLOSING}]*|[${OPENING}]*(?:[^\\s${LETTER}${OPENING}]|[${NO_BREAK}])+|\\S`,
  'gu',
);

/** Words and the spaces between them: a line may end after each. */
export function textRuns(paragraph: string): readonly string[] {
  return paragraph.match(RUNS) ?? [];
}

const RIGHT_TO_LEFT = /[\p{Script=Arabic}\p{Script=Hebrew}\p{Script=Syriac}\p{Script=Thaana}\p{Script=Nko}]/u;

/** Whether anything in it is read from right to left. */
export const hasRightToLeft = (text: string): boolean => RIGHT_TO_LEFT.test(text);

/** Whether a text is read from right to left, as its first letter tells; nothing when it has none. */
export function isRightToLeft(text: string): boolean | undefined {
  const letter = /\p{L}/u.exec(text)?.[0];
  return letter === undefined ? undefined : RIGHT_TO_LEFT.test(letter);
}

const segmenter = new Intl.Segmenter();

/** What people take for one letter may be several characters, as an emoji is. */
export const lettersIn = (text: string): string[] =>
  Array.from(segmenter.segment(text), ({ segment }) => segment);
