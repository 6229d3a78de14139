/** What a voice says in a short. */
import type { ShortsFormat } from './formats';
import { type ShortsList, trimText, versusNames } from './list';
import { spokenName } from './queries';

export interface ScriptLine {
  /** When its row begins. */
  a: string;
  /** With its answer. */
  b?: string;
}

export interface VoiceScript {
  lines: ScriptLine[];
  /** At the end. */
  cta: string;
}

const CURRENCIES: Readonly<Record<string, string>> = { '€': 'euros', $: 'dollars', '£': 'pounds' };

/** As it is read out: no emojis, and signs as words. */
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
const numberWord = (n: number) => NUMBER_WORDS[n] || String(n);

interface Said {
  format: ShortsFormat;
  title: string;
  name: string;
  place: string;
  i: number;
  n: number;
}

function askPrice(name: string): string {
  if (/^(?:an?|the|this|these)\s/i.test(name))
    return `How much is ${name.charAt(0).toLowerCase()}${name.slice(1)}?`;
  return /[^s]s$/i.test(name)
    ? `How much are these ${name.toLowerCase()}?`
    : `How much is this ${name.toLowerCase()}?`;
}

function rankLine({ format, name, place, i, n }: Said): string {
  if (format.letters) return `${'ABCDEFGHIJ'[i]}. ${name}.`;
  const number = numberWord(Number(place));
  if (format.order === 'down') {
    const isClimax = i > 0 && i === n - 1 && number === 'one';
    return isClimax ? `And number one… ${name}!` : `Number ${number}. ${name}.`;
  }
  return format.colors === 'easy' ? `${name}.` : `${name}… goes at number ${number}.`;
}

function duoLine({ format, name, i }: Said): string {
  const isSecond = i % 2 === 1;
  if (format.k === 'wyr')
    return isSecond ? `or ${name.toLowerCase()}?` : `Would you rather ${name.toLowerCase()}…`;
  if (format.k === 'thisorthat') return isSecond ? `or ${name}?` : `${i === 0 ? 'This or that? ' : ''}${name}…`;
  return `${name.charAt(0)}${name.slice(1).toLowerCase()}.`;
}

/** These say by themselves what the short is about. */
const WITHOUT_TITLE: ReadonlySet<string> = new Set(['wyr', 'thisorthat']);

function lineOf(said: Said): ScriptLine {
  const { format, title, name, place, i } = said;
  switch (format.fmt) {
    case 'rank':
      return { a: rankLine(said) };
    case 'tier':
      return { a: `${name}… ${place} tier.` };
    case 'score':
      return { a: `${name}.`, b: `${place} out of 10.` };
    case 'flag':
      return { a: spokenSentence(name), b: place === 'green' ? 'Green flag!' : 'Red flag!' };
    case 'guess':
      if (format.k === 'price') return { a: askPrice(name), b: `It's ${place}!` };
      return { a: i === 0 ? '' : `Number ${numberWord(i + 1)}.`, b: `It's ${name}!` };
    case 'facts':
      return { a: `Number ${numberWord(i + 1)}. ${spokenSentence(name)}` };
    case 'vs': {
      const [a, b] = versusNames(title).map(speakable);
      const result = place === 'draw' ? "It's a draw!" : `${place === 'b' ? b : a} wins!`;
      return { a: `Round ${numberWord(i + 1)}: ${name}.`, b: result };
    }
    case 'duo':
      return { a: duoLine(said) };
  }
}

export function voiceScript(format: ShortsFormat, { title, cta, items }: ShortsList): VoiceScript {
  const lines = items.map(({ name, place }, i) => {
    const said = { name: speakable(spokenName(name)), place: speakable(trimText(place)) };
    const line = lineOf({ format, title, ...said, i, n: items.length });
    if (i > 0 || WITHOUT_TITLE.has(format.k)) return line;
    return { ...line, a: `${spokenSentence(title.replace(/…$/, ''))} ${line.a}`.trim() };
  });
  return { lines, cta: spokenSentence(cta) };
}

/** As one reads it: what comes with the answer behind the rest. */
export const readScript = ({ lines, cta }: VoiceScript): string[] =>
  [...lines.map(({ a, b }) => (b ? `${a} … ${b}` : a)), cta].filter(Boolean);
