/** What the transcript of the open clip is, and which of its words are selected. */
import { clamp } from '../../../shell';
import type { Channels, SpeechModel, TimedWord } from '../../dsp';
import { A } from '../state';
import type { ClipVersion } from '../versions';

export const ATR = {
  /** None before the speech was read. */
  words: null as TimedWord[] | null,
  /** The channels that the words lie in; when the clip has others, the words may be out of place. */
  ch: null as Channels | null,
  /** The first and the last selected word, in either order. */
  sel: null as readonly [number, number] | null,
  /** Where a selection with Shift begins. */
  anchor: null as number | null,
  open: false,
  /** Why these channels couldn't be read. */
  failed: null as { ch: Channels; reason: string } | null,
  /** Any language when empty. */
  lang: '',
  /** As it was last chosen when it is empty. */
  model: '' as SpeechModel | '',
};

/** In seconds. */
export type TimeRange = readonly [start: number, end: number];

export const isStale = () => Boolean(ATR.words?.length) && ATR.ch !== A.ch;

/** The words of each version of the clip that Undo and Redo lead to, and whether they lie at their sound there. */
const known = new Map<ClipVersion, { words: TimedWord[] | null; isInPlace: boolean }>();

/** Keeps the words for when the clip is that version again. */
export function keepWords(version: ClipVersion, isInPlace: boolean): void {
  const reached = new Set([...A.undo, ...A.redo].map((step) => step.version));
  for (const other of known.keys()) if (!reached.has(other)) known.delete(other);
  known.set(version, { words: ATR.words, isInPlace });
}

/** Answers whether the clip is a version again that had other words. */
export function bringWordsBack(): boolean {
  const before = known.get(A.version);
  if (!before) return false;
  const { words, isInPlace } = before;
  const ch = isInPlace ? A.ch : null;
  if (ATR.words === words && ATR.ch === ch) return false;
  Object.assign(ATR, { words, ch, sel: null, anchor: null });
  return true;
}

export const atrSample = (seconds: number) => Math.round(seconds * A.sr);

/** What goes when the words i to j are cut: they, and their share of the pauses around them. */
export function atrWordRange(i: number, j: number): TimeRange {
  const words = ATR.words ?? [];
  const first = Math.min(i, j);
  const last = Math.max(i, j);
  const [a, b] = [words[first], words[last]];
  if (!a || !b) return [0, 0];
  const before = words[first - 1];
  const after = words[last + 1];
  const start = before ? Math.max(before.e, a.s - 0.12) : Math.max(0, a.s - 0.08);
  const end = after ? Math.min(after.s - 0.02, b.e + 0.06) : Math.min(A.len / A.sr, b.e + 0.12);
  return [start, Math.max(start + 0.02, end)];
}

/** Sorted, inside the clip, and joined where next to nothing lies between them. */
export function mergeRanges(ranges: readonly TimeRange[], length: number): TimeRange[] {
  const merged: [number, number][] = [];
  const clamped = ranges
    .map(([start, end]) => [clamp(start, 0, length), clamp(end, 0, length)] as const)
    .filter(([start, end]) => end - start > 0.01)
    .sort(([a], [b]) => a - b);
  for (const [start, end] of clamped) {
    const last = merged.at(-1);
    if (last && start <= last[1] + 0.03) last[1] = Math.max(last[1], end);
    else merged.push([start, end]);
  }
  return merged;
}

/** Where a time lies after the ranges are gone. */
export function timeAfter(cuts: readonly TimeRange[], time: number): number {
  let removed = 0;
  for (const [start, end] of cuts) {
    if (time >= end) removed += end - start;
    else if (time > start) return start - removed;
  }
  return time - removed;
}
