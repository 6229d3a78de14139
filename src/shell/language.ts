/** Which language a text is in, and what is written differently because of it. */
import { EMPTY_WORDS } from './empty-words';

export type Language = keyof typeof EMPTY_WORDS;

const sets = new Map<Language, ReadonlySet<string>>();

/** The words that say nothing of what a text is about, in small letters. */
export function emptyWords(language: Language): ReadonlySet<string> {
  const words = sets.get(language) ?? new Set(EMPTY_WORDS[language].split(/\s+/));
  sets.set(language, words);
  return words;
}

/** Words, or what counts as one where there are no spaces. */
const BY_SCRIPT: readonly (readonly [Language, words: RegExp])[] = [
  ['ru', /\p{Script=Cyrillic}+/gu],
  ['el', /\p{Script=Greek}+/gu],
  ['hi', /\p{Script=Devanagari}+/gu],
  ['ar', /\p{Script=Arabic}+/gu],
  ['ko', /\p{Script=Hangul}+/gu],
  ['th', /\p{Script=Thai}{1,4}/gu],
  ['zh', /[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}]{1,2}/gu],
];
const LATIN = /\p{Script=Latin}+/gu;
const OTHERS = /(?!\p{Script=Latin})\p{L}/u;
const KANA = /[\p{Script=Hiragana}\p{Script=Katakana}]/u;

/** Letters that no other of these languages has. */
const OWN_LETTERS: readonly (readonly [Language, letters: RegExp])[] = [
  ['de', /ß/],
  ['fr', /[œêùû]|\b[ldjcnmst]['’](?=\p{L}{2})/iu],
  ['es', /[ñ¿¡]/i],
  ['pt', /[ãõ]/i],
  ['pl', /[ąćęłńśźż]/i],
  ['tr', /[ığşİ]/],
  ['da', /[æø]/i],
];

/** In how many languages each word is, and which. */
let known: Map<string, Language[]> | undefined;

function knownWords(): Map<string, Language[]> {
  if (known) return known;
  known = new Map();
  for (const language of Object.keys(EMPTY_WORDS) as Language[]) {
    for (const word of emptyWords(language)) known.set(word, [...(known.get(word) ?? []), language]);
  }
  return known;
}

function ofLatin(text: string): Language | '' {
  const points = new Map<Language, number>();
  const add = (language: Language, count: number) => points.set(language, (points.get(language) ?? 0) + count);
  for (const [word] of text.toLowerCase().matchAll(LATIN)) {
    const languages = knownWords().get(word) ?? [];
    for (const language of languages) add(language, 1 / languages.length);
  }
  for (const [language, letters] of OWN_LETTERS) if (letters.test(text)) add(language, 1);
  const [first, second] = [...points].sort(([, a], [, b]) => b - a);
  return first && first[1] > (second?.[1] ?? 0) ? first[0] : '';
}

/** Titles are asked about for every frame. */
const MOST_KEPT = 1000;
const answers = new Map<string, Language | ''>();

/** The language that most of a text is in; none when it has too few words to tell. */
export function languageOf(text: string): Language | '' {
  const known = answers.get(text);
  if (known !== undefined) return known;
  if (answers.size >= MOST_KEPT) answers.clear();
  const language = findLanguage(text);
  answers.set(text, language);
  return language;
}

function findLanguage(text: string): Language | '' {
  if (!OTHERS.test(text)) return ofLatin(text);
  const count = (words: RegExp) => text.match(words)?.length ?? 0;
  let most = count(LATIN);
  let found: Language | '' = '';
  for (const [language, words] of BY_SCRIPT) {
    const own = count(words);
    if (own === 0 || own < most) continue;
    most = own;
    found = language;
  }
  if (!found) return ofLatin(text);
  return found === 'zh' && KANA.test(text) ? 'ja' : found;
}

/**
 * Turkish words that others have, too, as names or for something else: "size", "Kim", "comida sana". "Bir" isn't among them:
 * it is beer in Indonesian, but many Turkish texts have no other sign.
 */
const SHARED_WITH_TURKISH = new Set(
  `ama ancak asla az bana belki ben beni beri bile biz bu buna da de eden eder en etti gider göre hala hangi hemen hep her ile ilk ise
    kadar kendi ki kim mi mu ne neden o olan ona onu orada pek sana sen seni senin size son var ve ya yok zaman
    zaten`.split(/\s+/),
);

/** By a letter, an ending or a word that only Turkish has. */
const isSurelyTurkish = (text: string) =>
  /[ığşİ]|iyor/.test(text) ||
  (text.toLowerCase().match(LATIN) ?? []).some(
    (word) => emptyWords('tr').has(word) && !SHARED_WITH_TURKISH.has(word),
  );

const isTurkish = (text: string) => languageOf(text) === 'tr' && isSurelyTurkish(text);

/** The language of a text whose capital letters aren't those of the others: Turkish has two kinds of i, Greek drops accents. */
export function languageOfCapitals(text: string): 'tr' | 'el' | '' {
  if (!/[iı\p{Script=Greek}]/u.test(text)) return '';
  if (isTurkish(text)) return 'tr';
  return languageOf(text) === 'el' ? 'el' : '';
}

/** One word alone may be a name, as Ali is. */
const isInAnother = (text: string) => /\S\s+\S/.test(text) && !['tr', ''].includes(languageOf(text));

/** A few words often don't tell that they are Turkish: `among` are the texts that were said with them. */
export function upperCase(text: string, among: readonly string[] = []): string {
  let language = languageOfCapitals(text);
  if (!language && among.length > 0 && !isInAnother(text)) {
    const turkish = among.filter(isTurkish).length;
    if (turkish > 0 && turkish >= among.filter(isInAnother).length) language = 'tr';
  }
  return language ? text.toLocaleUpperCase(language) : text.toUpperCase();
}
