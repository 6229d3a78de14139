/** Where lines of text may break. */

/**
 * Chinese and Japanese have no spaces: there a line may end after any letter, but doesn't begin with what closes or
 * lengthens, nor end with what opens.
 */
const LETTER = '\\p{Script=Han}\\p{Script=Hiragana}\\p{Script=Katakana}';
const OPENING = '「『（【〈《〔';
const CLOSING = '、。，．・：；？！…」』）】〉》〕ー々ぁぃぅぇぉっゃゅょゎァィゥェォッャュョヮ';
const RUNS = new RegExp(
  `\\s+|[${OPENING}]*[${LETTER}][${CLOSING}]*|[${OPENING}]*[^\\s${LETTER}${OPENING}]+|\\S`,
  'gu',
);

/** Words and the spaces between them: a line may end after each. */
export function textRuns(paragraph: string): readonly string[] {
  return paragraph.match(RUNS) ?? [];
}
