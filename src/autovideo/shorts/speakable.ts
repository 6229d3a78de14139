/** Texts as a voice reads them. */

const CURRENCIES: Readonly<Record<string, string>> = { '€': 'euros', $: 'dollars', '£': 'pounds' };

/** No emojis, and signs as words. */
export function speakable(text: string): string {
  return text
    .replace(
      /([€$£])\s?(\d(?:[\d.,]*\d)?)/g,
      (_, sign: string, amount: string) => `${amount} ${CURRENCIES[sign]}`,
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
  return !said || /[.!?]$/.test(said) ? said : `${said}.`;
}

const NUMBER_WORDS = ['', 'one', 'two', 'three', 'four', 'five', 'six', 'seven', 'eight', 'nine', 'ten'];

export const numberWord = (n: number): string => NUMBER_WORDS[n] || String(n);
