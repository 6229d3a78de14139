/** Recognised speech as words with their times. */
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
export const FILLER_RE = /^(?:u+m+|u+h+m*|e+r+m*|a+h+|h+m+|m+h*m+|mhm|uh-huh)[.,!?…]*$/i;

/** The words of a stretch of text, each as long as its letters suggest. */
export function spreadWords(text: string, start: number, end: number): TimedWord[] {
  const words = text.split(/\s+/).filter(Boolean);
  const total = words.reduce((sum, word) => sum + word.length + 1, 0);
  let s = start;
  return words.map((w) => {
    const e = s + ((end - start) * (w.length + 1)) / total;
    const word = { w, s, e };
    s = e;
    return word;
  });
}
