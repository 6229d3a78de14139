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

/** Thai and its neighbours have no spaces either, and only a dictionary knows where their words end. */
const SOUTH_EAST = '\\p{Script=Thai}\\p{Script=Lao}\\p{Script=Khmer}\\p{Script=Myanmar}';
const IS_SOUTH_EAST = new RegExp(`[${SOUTH_EAST}]`, 'u');

/** Words and the spaces between them: a line may end after each. */
export function textRuns(paragraph: string): readonly string[] {
  const runs: readonly string[] = paragraph.match(RUNS) ?? [];
  return IS_SOUTH_EAST.test(paragraph) ? runs.flatMap((run) => (run.trim() ? wordsIn(run) : run)) : runs;
}

/** Wraps at spaces, and where languages without any may break; a word that is wider than the line stands alone, whole. */
export function wrapLines(
  pen: Pick<CanvasRenderingContext2D, 'measureText'>,
  text: string,
  width: number,
): string[] {
  return text.split(/\r?\n/).flatMap((paragraph) => {
    const lines: string[] = [];
    let line = '';
    let space = '';
    for (const run of textRuns(paragraph)) {
      if (!run.trim()) {
        space = ' ';
        continue;
      }
      const longer = line ? line + space + run : run;
      if (line && pen.measureText(longer).width > width) {
        lines.push(line);
        line = run;
      } else {
        line = longer;
      }
      space = '';
    }
    return [...lines, line];
  });
}

const UNSPACED = `${LETTER}${SOUTH_EAST}`;
const IS_UNSPACED = new RegExp(`[${UNSPACED}]`, 'u');
/** Numbers stand close to such letters, and "，" to everything. A line break stands between the two words. */
const WIDE_MARK = '[\\u3001-\\u303f\\uff00-\\uffef]';
const CLOSE = new RegExp(
  `[${UNSPACED}]\\p{P}*\\n\\p{P}*[${UNSPACED}\\p{N}]|\\p{N}\\n[${UNSPACED}]|${WIDE_MARK}\\n|\\n${WIDE_MARK}|\\s\\n|\\n\\s`,
  'u',
);
const dictionary = new Intl.Segmenter('zh', { granularity: 'word' });

export const EMOJI =
  /\p{Extended_Pictographic}(?:\p{Emoji_Modifier}|\u{fe0f}|\u{200d})*|\p{Regional_Indicator}{2}/gu;

const IS_WORD = /[\p{L}\p{N}]/u;
/** What stands alone before a word, as "«" does in French, belongs to it. */
const BEFORE_WORD = /^[\p{Ps}\p{Pi}\p{Sc}¿¡#@]+\s*$/u;
/** The dictionary cuts "18:00" and "Wi-Fi" in two. */
const GOES_ON = new RegExp(`(?![${UNSPACED}])[\\p{L}\\p{N}][!-/:-@]{1,3}$`, 'u');

/** The words of a text, each with the marks and the space behind it. A mark or an emoji alone is no word. */
export function wordsIn(text: string): string[] {
  const pieces = (text.replace(/\s+/g, ' ').match(/\S+ ?/g) ?? []).flatMap((piece) =>
    IS_UNSPACED.test(piece) ? Array.from(dictionary.segment(piece), ({ segment }) => segment) : piece,
  );
  const words: string[] = [];
  let opening = '';
  for (const piece of pieces) {
    if (IS_WORD.test(piece)) {
      if (!opening && !IS_UNSPACED.test(piece) && GOES_ON.test(words.at(-1) ?? '')) opening = words.pop()!;
      words.push(opening + piece);
      opening = '';
    } else if (words.length === 0 || opening || BEFORE_WORD.test(piece)) opening += piece;
    else words[words.length - 1] += piece;
  }
  if (opening) words.push((words.pop() ?? '') + opening);
  return words;
}

/** Some of these words as a line. */
export const lineOf = (words: readonly string[]): string => words.join('').trim();

/** Finds any of these words, with "|" between them. For "\\b" a word ends before every accent. */
export const anyWord = (words: string): RegExp =>
  new RegExp(`(?<![\\p{L}\\p{M}])(?:${words})(?![\\p{L}\\p{M}])`, 'iu');

/** What stands between two words that follow each other: nothing in Chinese, say. */
export const spaceBetween = (word: string, next: string): '' | ' ' =>
  CLOSE.test(`${word}\n${next}`) ? '' : ' ';

/** Words as the text that they make. */
export const joinWords = (words: readonly string[]): string =>
  words
    .map((word, i) => (i > 0 ? spaceBetween(words[i - 1]!, word) : '') + word)
    .join('')
    .trim();

const RIGHT_TO_LEFT = /[\p{Script=Arabic}\p{Script=Hebrew}\p{Script=Syriac}\p{Script=Thaana}\p{Script=Nko}]/u;

/** Whether anything in it is read from right to left. */
export const hasRightToLeft = (text: string): boolean => RIGHT_TO_LEFT.test(text);

/** Whether a text is read from right to left, as its first letter tells; nothing when it has none. */
export function isRightToLeft(text: string): boolean | undefined {
  const letter = /\p{L}/u.exec(text)?.[0];
  return letter === undefined ? undefined : RIGHT_TO_LEFT.test(letter);
}

/** For canvases and styles: it says at which end of a line the full stop stands. */
export const textDirection = (text: string): 'rtl' | 'ltr' => (isRightToLeft(text) ? 'rtl' : 'ltr');

const segmenter = new Intl.Segmenter();

/** What people take for one letter may be several characters, as an emoji is. */
export const lettersIn = (text: string): string[] =>
  Array.from(segmenter.segment(text), ({ segment }) => segment);
