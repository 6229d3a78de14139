/** Words that tell what a text is about, in any language. */
import { emptyWords, type Language } from '../shell';

/** In small letters, without its marks and without what an apostrophe ties to it. */
export function plainWord(word: string, language: Language | ''): string {
  const plain = word
    .toLocaleLowerCase(language || 'en')
    .replace(/^[^\p{L}\p{M}\p{N}]+|[^\p{L}\p{M}\p{N}]+$/gu, '')
    .replaceAll('’', "'");
  if (language === 'fr' || language === 'it') return plain.replace(/^\p{L}+'/u, '');
  return language === 'tr' ? plain.replace(/'.*/, '') : plain;
}

const SHORTEST = 4;
/** Words in other alphabets are shorter; one Chinese letter may be a forest. Japanese has its grammar in letters of its own. */
const SHORT = /^(?:[^\p{Script=Latin}\p{Script=Cyrillic}\p{Script=Greek}]{2,}|\p{Script=Han})$/u;
const GRAMMAR = /^\p{Script=Hiragana}+$/u;

/** Whether a plain word means something by itself, as no number does. What doesn't in English depends on what the words are for. */
export const isTelling = (word: string, language: Language | '', english: ReadonlySet<string>): boolean =>
  /\p{L}/u.test(word) &&
  (word.length >= SHORTEST || SHORT.test(word)) &&
  !GRAMMAR.test(word) &&
  !(language && language !== 'en' ? emptyWords(language) : english).has(word);
