/** Recognised words as lines to be read along. */
import { joinWords } from '../../../shell';
import type { TimedWord } from '../types';
import { endsSentence } from './sentences';

/** Word by word, or full lines. */
export type CaptionStyleMode = 'words' | 'lines';

export interface CaptionLine {
  /** Seconds from the start of the range. */
  start: number;
  dur: number;
  text: string;
  /** Their times count from the line's start. */
  words: TimedWord[];
}

const LIMITS = {
  words: { words: 3, letters: 18 },
  lines: { words: 7, letters: 42 },
} as const;

const lettersOf = (line: readonly TimedWord[]) => line.reduce((sum, { w }) => sum + w.length + 1, 0);

function endsLine(line: readonly TimedWord[], next: TimedWord | undefined, mode: CaptionStyleMode): boolean {
  const last = line.at(-1)!;
  if (!next || endsSentence(last.w, next.w)) return true;
  const gap = next.s - last.e;
  if (gap > 0.5 || (line.length > 1 && /[,，、،]$/.test(last.w))) return true;
  const most = LIMITS[mode];
  const letters = lettersOf(line);
  if (line.length < most.words && letters < most.letters) return false;
  // A sentence's last word shouldn't stand alone.
  const mayJoin =
    endsSentence(next.w) &&
    line.length <= most.words &&
    letters + next.w.length < most.letters + 8 &&
    gap < 0.3;
  return !mayJoin;
}

/** The words between two times, in lines. */
export function captionsFromWords(
  words: readonly TimedWord[],
  t0: number,
  t1: number,
  mode: CaptionStyleMode = 'lines',
): CaptionLine[] {
  const heard = words.filter(({ s, e }) => e > t0 + 0.05 && s < t1 - 0.05);
  const lines: TimedWord[][] = [];
  let line: TimedWord[] = [];
  for (const [i, word] of heard.entries()) {
    line.push(word);
    if (!endsLine(line, heard[i + 1], mode)) continue;
    lines.push(line);
    line = [];
  }
  return lines.map((said, i) => {
    const start = Math.max(t0, said[0]!.s);
    const last = said.at(-1)!.e;
    const next = lines[i + 1]?.[0]?.s;
    const end = Math.min(t1, next === undefined ? last + 0.4 : Math.min(next, last + 0.6));
    return {
      start: start - t0,
      dur: Math.max(0.25, end - start),
      text: joinWords(said.map(({ w }) => w)),
      words: said.map(({ w, s, e }) => ({ w, s: Math.max(0, s - start), e: e - start })),
    };
  });
}
