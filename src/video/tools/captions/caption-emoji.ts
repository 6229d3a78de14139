/** Emoji for what a caption says. */

import { anyWord, languageOf } from '../../../shell';

/** Not in plain letters and digits. */
export const PICTOGRAPH = /\p{Extended_Pictographic}/u;

/** The first line with one of the caption's words counts. */
const CAPTION_EMOJI: readonly (readonly [words: string, emoji: string])[] = [
  ['money|cash|paid|rich|dollars?|euros?', '💰'],
  ['love|loved|heart', '❤️'],
  ['fire|hot|lit', '🔥'],
  ['funny|laugh|lol|hilarious', '😂'],
  ['idea|tip|trick|secret', '💡'],
  ['win|won|best|champion', '🏆'],
  ['fast|quick|speed', '⚡'],
  ['crazy|insane|mind', '🤯'],
  ['look|watch|see', '👀'],
  ['growth|grow|launch|rocket', '🚀'],
  ['time|clock|minutes?', '⏰'],
  ['yes|right|correct', '✅'],
  ['no|wrong|mistake', '❌'],
];

/** Other languages have words that only look the same. */
export function emojiFor(text: string, language: string = languageOf(text)): string | null {
  const isEnglish = language === 'en' || language === '';
  const rule = CAPTION_EMOJI.find(([words]) => isEnglish && anyWord(words).test(text));
  return rule?.[1] ?? (/\?\s*$/.test(text) ? '🤔' : null);
}
