/** Recognised speech as words with their times. */
import { joinWords, languageOf, spaceBetween, wordsIn } from '../../../shell';
import type { TimedWord } from '../types';

/** Languages by the names under which they are offered. */
export const LANG_CODES: Readonly<Record<string, string>> = {
  english: 'en',
  spanish: 'es',
  german: 'de',
  french: 'fr',
  portuguese: 'pt',
  italian: 'it',
  dutch: 'nl',
  turkish: 'tr',
  arabic: 'ar',
  hindi: 'hi',
  japanese: 'ja',
  chinese: 'zh',
  korean: 'ko',
  russian: 'ru',
  polish: 'pl',
};

/** Sounds that people make while they think. */
const FILLER = /^(?:u+m+|u+h+m*|e+r+m*|a+h+|[äö]+h+m*|e+u+h+|h+m+|m+h*m+|mhm|uh-huh)[.,!?…]*$/i;
/** Elsewhere these are words: "he" in German, "a" in Portuguese. */
const ONLY_ENGLISH = /^(?:um|er)[.,!?…]*$/i;
/** So many words before and after one tell its language. */
const AROUND = 20;

function isAmongEnglish(words: readonly Pick<TimedWord, 'w'>[], i: number): boolean {
  const near = words.slice(Math.max(0, i - AROUND), i + AROUND + 1).filter(({ w }) => !FILLER.test(w));
  return ['en', ''].includes(languageOf(joinWords(near.map(({ w }) => w))));
}

/** The places of the words that can go without a loss. `also` are English words that mean little. */
export function fillersIn(words: readonly Pick<TimedWord, 'w'>[], also?: RegExp): ReadonlySet<number> {
  const isFiller = (w: string, i: number) => {
    const isSound = FILLER.test(w);
    if (isSound && !ONLY_ENGLISH.test(w)) return true;
    return (isSound || also?.test(w) === true) && isAmongEnglish(words, i);
  };
  return new Set(words.flatMap(({ w }, i) => (isFiller(w, i) ? [i] : [])));
}

/** The words of a stretch of text, each as long as its letters suggest. */
export function spreadWords(text: string, start: number, end: number): TimedWord[] {
  const words = wordsIn(text).map((word) => word.trim());
  const total = words.reduce((sum, word) => sum + word.length + 1, 0);
  let s = start;
  return words.map((w) => {
    const e = s + ((end - start) * (w.length + 1)) / total;
    const word = { w, s, e };
    s = e;
    return word;
  });
}

const lengthOf = (word: string) => word.replace(/\s/g, '').length;

/** A space before it, unless it is a mark that stands apart, as in French. */
const BEGINS_WORD = /^\s(?!\s*[!?…»”]+$)/;

/** Models on the device hear parts of words. The first one brings the space before the word along: " C", "'est", " peut", "-on". */
export function wordsOfParts(parts: readonly TimedWord[]): TimedWord[] {
  const phrases: TimedWord[][] = [];
  for (const part of parts) {
    const phrase = phrases.at(-1);
    if (phrase && !BEGINS_WORD.test(part.w)) phrase.push(part);
    else phrases.push([part]);
  }
  // Without spaces, a phrase holds many words. The letters of a part share its time.
  return phrases.flatMap((phrase) => {
    const letters = phrase.flatMap(({ w, s, e }) => {
      const each = (e - s) / lengthOf(w);
      return Array.from({ length: lengthOf(w) }, (_, i) => ({ s: s + i * each, e: s + (i + 1) * each }));
    });
    let next = 0;
    return wordsIn(phrase.map(({ w }) => w).join('')).map((word) => {
      const { s } = letters[next]!;
      next += lengthOf(word);
      return { w: word.trim(), s, e: letters[next - 1]!.e };
    });
  });
}

/** Models hear languages without spaces letter by letter. Those that make a word become one. */
export function wholeWords(heard: readonly TimedWord[]): TimedWord[] {
  const starts = new Set<number>();
  let letters = 0;
  for (const word of wordsIn(joinWords(heard.map(({ w }) => w)))) {
    starts.add(letters);
    letters += lengthOf(word);
  }
  const words: TimedWord[] = [];
  letters = 0;
  for (const { w, s, e } of heard) {
    const last = words.at(-1);
    if (last && !starts.has(letters) && !spaceBetween(last.w, w)) {
      last.w += w;
      last.e = e;
    } else words.push({ w, s, e });
    letters += lengthOf(w);
  }
  return words;
}
