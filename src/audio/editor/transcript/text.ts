/** The transcript as plain text and as captions. */
import { endsSentence, type TimedText, type TimedWord, toSRT } from '../../dsp';

/** A pause of so many seconds begins a paragraph. */
const PARAGRAPH_PAUSE = 1.4;
const CUE_WORDS = 8;

export function beginsParagraph(words: readonly TimedWord[], i: number): boolean {
  return i > 0 && words[i]!.s - words[i - 1]!.e > PARAGRAPH_PAUSE;
}

export function atrPlainText(words: readonly TimedWord[]): string {
  const text = words.map(({ w }, i) => (i === 0 ? '' : beginsParagraph(words, i) ? '\n\n' : ' ') + w).join('');
  return text.replace(/\s+([.,!?;:])/g, '$1');
}

export function transcriptSrt(words: readonly TimedWord[]): string {
  const cues: TimedText[] = [];
  let said: TimedWord[] = [];
  for (const [i, word] of words.entries()) {
    said.push(word);
    if (said.length < CUE_WORDS && !endsSentence(word.w, words[i + 1]?.w) && i < words.length - 1) continue;
    const start = said[0]!.s;
    cues.push({ start, dur: word.e - start, text: said.map(({ w }) => w).join(' ') });
    said = [];
  }
  return toSRT(cues);
}
