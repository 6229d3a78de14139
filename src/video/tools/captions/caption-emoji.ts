/** Emoji for what a caption says. */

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

export function emojiFor(text: string): string | null {
  const rule = CAPTION_EMOJI.find(([words]) => new RegExp(`\\b(?:${words})\\b`, 'i').test(text));
  return rule?.[1] ?? (/\?\s*$/.test(text) ? '🤔' : null);
}
