/** What is spoken as one line of a dub, and how its text is shown. */
import { endsSentence, type TimedWord } from '../../../../audio/dsp';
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
    lines.push({ s: line[0]!.s, e: word.e, text: line.map(({ w }) => w.trim()).join(' ') });
    line = [];
  }
  return lines;
}

const SHORTEST = 0.4;

/** Languages that are written without spaces. */
const UNSPACED = /[\u3040-\u30ff\u3400-\u9fff]/;

/** The words as they are written, with the signs and spaces that follow them. */
function writtenWords(text: string): string[] {
  if (!UNSPACED.test(text)) return text.match(/\S+\s*/g) ?? [];
  const words: string[] = [];
  for (const { segment, isWordLike } of new Intl.Segmenter('zh', { granularity: 'word' }).segment(text)) {
    if (isWordLike || words.length === 0) words.push(segment);
    else words.push(words.pop() + segment);
  }
  return words;
}

/** Captions of a few words each, which share the time of their line. */
export function dubCaptions(lines: readonly DubLine[], wordsEach: number): CaptionCue[] {
  return lines.flatMap(({ text, s, e, ds = s, de = e }) => {
    const words = writtenWords(text);
    const count = Math.ceil(words.length / wordsEach);
    const length = (de - ds) / count;
    return Array.from({ length: count }, (_, i) => ({
      text: words
        .slice(i * wordsEach, (i + 1) * wordsEach)
        .join('')
        .trim(),
      start: ds + i * length,
      dur: Math.max(SHORTEST, length),
    }));
  });
}
