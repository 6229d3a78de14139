/** The transcript as plain text and as captions. */
import { joinWords, spaceBetween } from '../../../shell';
import { endsSentence, type TimedText, type TimedWord, toSRT } from '../../dsp';

/** A pause of so many seconds begins a paragraph. */
const PARAGRAPH_PAUSE = 1.4;
/**
 * The most words that one caption holds.
 */
const CUE_WORDS = 8;

export function beginsParagraph(words: readonly TimedWord[], i: number): boolean {
  // Measured from the end of the word before to the start of this one; a pause of exactly the
  // limit doesn't count.
  return i > 0 && words[i]!.s - words[i - 1]!.e > PARAGRAPH_PAUSE;
}

export function atrPlainText(words: readonly TimedWord[]): string {
  const before = (i: number) =>
    beginsParagraph(words, i) ? '\n\n' : i > 0 ? spaceBetween(words[i - 1]!.w, words[i]!.w) : '';
  const text = words.map(({ w }, i) => before(i) + w).join('');
  // Takes out white space before a punctuation mark, so "there !" becomes "there!".
  return text.replace(/\s+([.,!?;:])/g, '$1');
}

export function transcriptSrt(words: readonly TimedWord[]): string {
  const cues: TimedText[] = [];
  let said: TimedWord[] = [];
  for (const [i, word] of words.entries()) {
    said.push(word);
    // A cue closes when it is full, at the end of a sentence, or at the last word, so no words are
    // left over after the loop. Twenty words without a sentence end give cues of 8, 8 and 4.
    if (said.length < CUE_WORDS && !endsSentence(word.w, words[i + 1]?.w) && i < words.length - 1) continue;
    const start = said[0]!.s;
    cues.push({ start, dur: word.e - start, text: joinWords(said.map(({ w }) => w)) });
    said = [];
  }
  return toSRT(cues);
}
