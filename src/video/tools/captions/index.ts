/** Captions, the video's transcript, shapes, translation. */

export { vAddTemplate } from './add-template';
export { type TranscriptEntry, trEntries } from './transcript/words';
export { languageName, TRANSLATE_LANGS, type TranslationStep, trRoute } from './translate/languages';
export { type TranslateProgress, translateLinesAi, translateList } from './translate/translate';
