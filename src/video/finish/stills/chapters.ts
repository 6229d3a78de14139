/** The markers as chapters of a video platform's description. */
import { formatClock, joinWords } from '../../../shell';
import { chapterKey, VX, vDuration } from '../../core';
import { type TranscriptEntry, trEntries } from '../../tools';

export interface Chapter {
  /** Start in seconds. */
  t: number;
  /** Under which `VX.chapters` keeps the name that the user gave. */
  key: string;
  name: string;
}

/** Markers so close to the start or the end make no chapter of their own. */
const AFTER_START = 0.5;
const BEFORE_END = 1;
const NAME_WORDS = 6;
/** A word may begin this much before its chapter. */
const EARLY = 0.05;

/** In order. They are named by the user, or else by the first words that are said. */
export function chapterList(words: readonly Pick<TranscriptEntry, 'w' | 'T0'>[] = trEntries()): Chapter[] {
  const end = vDuration();
  const marked = VX.markers.filter((marker) => marker > AFTER_START && marker < end - BEFORE_END);
  const starts = [...new Set([0, ...marked])].sort((a, b) => a - b);
  return starts.map((t, i) => {
    const key = chapterKey(t);
    const first = words.filter(({ T0 }) => T0 >= t - EARLY).slice(0, NAME_WORDS);
    const said = joinWords(first.map(({ w }) => w.trim().replace(/[.,!?，。！？]+$/, '')).filter(Boolean));
    const usual = i === 0 ? 'Intro' : `Chapter ${i + 1}`;
    return { t, key, name: VX.chapters[key] || (said ? said[0]!.toUpperCase() + said.slice(1) : usual) };
  });
}

/** One line for each chapter, as descriptions have them. */
export function chapterText(chapters: readonly Chapter[]): string {
  return chapters.map(({ t, name }) => `${formatClock(t)} ${name}`).join('\n');
}

const LEAST_CHAPTERS = 3;
const LEAST_SECONDS = 10;

/** Why the platform wouldn't take the list; empty when it does. */
export function chapterWarning(chapters: readonly Chapter[]): string {
  if (chapters.length < LEAST_CHAPTERS) {
    return 'YouTube needs at least 3 chapters. Add markers (M) where each part starts.';
  }
  const ends = [...chapters.slice(1).map(({ t }) => t), vDuration()];
  const isShort = chapters.some(({ t }, i) => ends[i]! - t < LEAST_SECONDS);
  return isShort ? 'YouTube needs each chapter to be at least 10 seconds long.' : '';
}
