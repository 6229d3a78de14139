/** What is spoken as one line of a dub, and how its text is shown. */
import { endsSentence, type TimedWord } from '../../../../audio/dsp';
import { joinWords, lineOf, wordsIn } from '../../../../shell';
import type { CaptionCue } from '../../../core';

export interface DubLine {
  /** When it is said in the video, in seconds. */
  s: number;
  e: number;
  text: string;
  /** Where the new voice says it. */
  ds?: number;
  de?: number;
}

/** Shorter sentences are said in one breath with the next one. */
const LEAST_WORDS = 3;
const MOST_WORDS = 28;
/** A longer silence ends a line, in seconds. */
const PAUSE = 0.7;

export function groupDubLines(words: readonly TimedWord[]): DubLine[] {
  const lines: DubLine[] = [];
  let line: TimedWord[] = [];
  for (const [i, word] of words.entries()) {
    line.push(word);
    const next = words[i + 1];
    const ends = endsSentence(word.w, next?.w) && line.length >= LEAST_WORDS;
    if (next && !ends && next.s - word.e <= PAUSE && line.length < MOST_WORDS) continue;
    lines.push({ s: line[0]!.s, e: word.e, text: joinWords(line.map(({ w }) => w)) });
    line = [];
  }
  return lines;
}

const SHORTEST = 0.4;

/** Captions of a few words each, which share the time of their line. */
export function dubCaptions(lines: readonly DubLine[], wordsEach: number): CaptionCue[] {
  return lines.flatMap(({ text, s, e, ds = s, de = e }) => {
    const words = wordsIn(text);
    const count = Math.ceil(words.length / wordsEach);
    const length = (de - ds) / count;
    return Array.from({ length: count }, (_, i) => ({
      text: lineOf(words.slice(i * wordsEach, (i + 1) * wordsEach)),
      start: ds + i * length,
      dur: Math.max(SHORTEST, length),
    }));
  });
}
