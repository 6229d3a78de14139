/** Recognised words as paragraphs to read, and as subtitles. */
import { endsSentence, type TimedWord, toSRT } from '../../audio/dsp';
import { formatClock, joinWords } from '../../shell';

/** A stretch of speech: its start and end in seconds, and what is said. */
export interface TextSpan {
  s: number;
  e: number;
  t: string;
}

/** Seconds of silence that begin a new one. */
const PARAGRAPH_PAUSE = 1.6;
const CUE_PAUSE = 0.7;
/** A paragraph may end with a sentence after so many words, and has to after the most. */
const PARAGRAPH_WORDS = { enough: 45, most: 110 } as const;
const CUE = { letters: 42, words: 8, enoughLetters: 14 } as const;
const SHORTEST_CUE = 0.6;
/** A cue stays this long after its last word, and ends this long before the next one. */
const LINGERS = 0.4;
const APART = 0.05;

const said = (words: readonly TimedWord[]) => joinWords(words.map(({ w }) => w));

type Begins = (current: readonly TimedWord[], next: TimedWord, pause: number) => boolean;

function inGroups(words: readonly TimedWord[], begins: Begins): TimedWord[][] {
  const groups: TimedWord[][] = [];
  for (const word of words) {
    const current = groups.at(-1);
    if (current && !begins(current, word, word.s - current.at(-1)!.e)) current.push(word);
    else groups.push([word]);
  }
  return groups;
}

export function transcriptParagraphs(words: readonly TimedWord[]): TextSpan[] {
  const { enough, most } = PARAGRAPH_WORDS;
  const groups = inGroups(
    words,
    (current, next, pause) =>
      pause > PARAGRAPH_PAUSE ||
      current.length > most ||
      (current.length > enough && endsSentence(current.at(-1)!.w, next.w)),
  );
  return groups.map((group) => ({
    s: group[0]!.s,
    e: group.at(-1)!.e,
    t: said(group).replace(/\s+([,.!?…;:])/g, '$1'),
  }));
}

export function transcriptCues(words: readonly TimedWord[]): TextSpan[] {
  const groups = inGroups(words, (current, next, pause) => {
    const { length } = said(current);
    return (
      pause > CUE_PAUSE ||
      current.length >= CUE.words ||
      length + next.w.length > CUE.letters ||
      (length > CUE.enoughLetters && endsSentence(current.at(-1)!.w, next.w))
    );
  });
  return groups.map((group, i) => {
    const s = group[0]!.s;
    const last = group.at(-1)!.e;
    const next = groups[i + 1]?.[0]?.s ?? Number.POSITIVE_INFINITY;
    return { s, e: Math.max(last, s + SHORTEST_CUE, Math.min(last + LINGERS, next - APART)), t: said(group) };
  });
}

export const cuesToSrt = (cues: readonly TextSpan[]): string =>
  toSRT(cues.map(({ s, e, t }) => ({ start: s, dur: e - s, text: t })));

/** The paragraphs one under the other, each with its beginning before it if wanted. */
export const transcriptText = (words: readonly TimedWord[], withTimes: boolean): string =>
  transcriptParagraphs(words)
    .map(({ s, t }) => (withTimes ? `[${formatClock(Math.max(0, s))}] ${t}` : t))
    .join('\n\n');
