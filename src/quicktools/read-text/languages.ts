/** The languages that text in pictures is read in. */
export const OCR_LANGUAGES = [
  ['eng', 'English'],
  ['nld', 'Dutch'],
  ['deu', 'German'],
  ['fra', 'French'],
  ['spa', 'Spanish'],
  ['por', 'Portuguese'],
] as const;

export type OcrLanguage = (typeof OCR_LANGUAGES)[number][0];

const OF_PAGES: Readonly<Record<string, OcrLanguage>> = {
  nl: 'nld',
  de: 'deu',
  fr: 'fra',
  es: 'spa',
  pt: 'por',
};

export const isOcrLanguage = (code: unknown): code is OcrLanguage =>
  OCR_LANGUAGES.some(([known]) => known === code);

/** The one to begin with, by the language of the browser. */
export const usualLanguage = (browser: string): OcrLanguage => OF_PAGES[browser.slice(0, 2)] ?? 'eng';

/** Most texts have English words in them, too. */
export const languagesFor = (chosen: OcrLanguage): OcrLanguage[] =>
  chosen === 'eng' ? ['eng'] : [chosen, 'eng'];

/** Without blanks at the ends of lines, or more than one empty line. */
export function cleanText(text: string): string {
  return text
    .replace(/[ \t]+\n/g, '\n')
    .replace(/\n{3,}/g, '\n\n')
    .trim();
}
