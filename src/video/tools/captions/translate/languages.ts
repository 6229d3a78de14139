/** The languages that captions and voices can be translated into, and which models lead from one to another. */

export const TRANSLATE_LANGS = [
  ['en', 'English'],
  ['es', 'Spanish'],
  ['fr', 'French'],
  ['de', 'German'],
  ['it', 'Italian'],
  ['nl', 'Dutch'],
  ['pt', 'Portuguese'],
  ['tr', 'Turkish'],
  ['ru', 'Russian'],
  ['pl', 'Polish'],
  ['ar', 'Arabic'],
  ['hi', 'Hindi'],
  ['zh', 'Chinese'],
  ['ja', 'Japanese'],
  ['ko', 'Korean'],
] as const;

export const languageName = (code: string): string =>
  TRANSLATE_LANGS.find(([known]) => known === code)?.[1] ?? code;

/** Languages with a small model of their own. */
const OPUS_TO_ENGLISH = ['es', 'fr', 'de', 'it', 'nl', 'tr', 'ru', 'pl', 'ar', 'hi', 'zh', 'ja', 'ko', 'pt'];
const OPUS_FROM_ENGLISH = ['es', 'fr', 'de', 'it', 'nl', 'ru', 'ar', 'hi', 'zh', 'ja', 'pt'];

export interface TranslationStep {
  /** Its folder. */
  model: string;
  /** What each text must begin with, to say which language is wanted. */
  prefix?: string;
  /** One model for all languages, which is told both with each text. */
  m2m?: boolean;
  from: string;
  to: string;
}

function opusStep(from: string, to: string): TranslationStep {
  // Portuguese shares its models with its relatives.
  if (to === 'pt') return { model: 'opus-mt-en-ROMANCE', prefix: '>>pt<< ', from, to };
  if (from === 'pt') return { model: 'opus-mt-ROMANCE-en', from, to };
  const named = (code: string) => (code === 'ja' ? 'jap' : code);
  return { model: `opus-mt-${named(from)}-${named(to)}`, from, to };
}

/** Small models where there are some, through English if need be; else the large one for all languages. */
export function trRoute(from: string, to: string): TranslationStep[] {
  const intoEnglish = OPUS_TO_ENGLISH.includes(from);
  const outOfEnglish = OPUS_FROM_ENGLISH.includes(to);
  if (from === 'en' && outOfEnglish) return [opusStep('en', to)];
  if (intoEnglish && to === 'en') return [opusStep(from, 'en')];
  if (intoEnglish && outOfEnglish) return [opusStep(from, 'en'), opusStep('en', to)];
  return [{ model: 'm2m100_418M', m2m: true, from, to }];
}
