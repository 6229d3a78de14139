/** Texts as a voice reads them. */

const LARGE: Readonly<Record<string, string>> = {
  k: 'thousand',
  m: 'million',
  bn: 'billion',
  b: 'billion',
  tn: 'trillion',
};
const CURRENCIES: Readonly<Record<string, string>> = { '€': 'euros', $: 'dollars', '£': 'pounds' };

/** No emojis, and signs as words. */
export function speakable(text: string): string {
  // Amounts go first, while sign and number still stand together: "€1.5m" becomes "1.5 million
  // euros". The "m" in "$5 men" isn't taken for million, since a letter follows. "#1" must be
  // replaced before the leftover symbols are blanked.
  return text
    .replace(
      /([€$£])\s?(\d(?:[\d.,]*\d)?)(?:\s?(thousand|million|billion|trillion|k|m|bn?|tn)(?!\p{L}))?/giu,
      (_, sign: string, amount: string, large = '') =>
        [amount, LARGE[large.toLowerCase()] ?? large, CURRENCIES[sign]].filter(Boolean).join(' '),
    )
    .replace(/#(\d+)/g, 'number $1')
    .replaceAll('&', ' and ')
    .replace(/e\.g\.\s*/gi, 'like ')
    .replace(/[^\p{L}\p{N}\s.,!?'’:;€$£%-]/gu, ' ')
    .replace(/\s+/g, ' ')
    .trim();
}

export function spokenSentence(text: string): string {
  const said = speakable(text);
  // Empty text stays empty, so that no lone full stop is spoken.
  return !said || /[.!?]$/.test(said) ? said : `${said}.`;
}

const NUMBER_WORDS = ['', 'one', 'two', 'three', 'four', 'five', 'six', 'seven', 'eight', 'nine', 'ten'];

/**
 * Zero has an empty word and falls through to "0", just as 11 gives "11".
 */
export const numberWord = (n: number): string => NUMBER_WORDS[n] || String(n);
