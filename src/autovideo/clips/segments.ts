/** Where people begin and end to speak. Without words their voices tell, and where nobody speaks, the shots. */
import { endsSentence } from '../../audio/dsp';
import { clamp, firstPlace } from '../../shell';
import { speechThreshold } from '../../video/core';
import type { ClipAnalysis } from './types';

export interface SpeechSegment {
  s: number;
  e: number;
  /** What is said; only where words are known. */
  text?: string;
}

/** Seconds of silence after which something new begins. */
const NEW_THOUGHT = 0.8;

/** Decibels between the room and a voice; with less there is no telling them apart. */
const LEAST_RANGE = 6;
/** Levels below the threshold that end a stretch of speech. */
const QUIET_LEVELS = 4;
const SHORT_GAP = 0.25;
/** Shorter ones, as a cough or a "so", belong to what follows them closely. */
const SHORT_SPEECH = 0.8;
const CLOSE = 1.5;

/** Where nobody speaks, a shot is cut into pieces of about this many seconds. */
const PIECE_SECONDS = 4;

const known = new WeakMap<object, readonly SpeechSegment[]>();

/** In the order of time. */
export function speechSegments(an: ClipAnalysis): readonly SpeechSegment[] {
  // Both are replaced when they change, never changed.
  const heard = an.words ?? an.db;
  let segments = known.get(heard);
  if (!segments) {
    segments = an.words ? sentences(an.words) : voicedParts(an);
    known.set(heard, segments);
  }
  return segments;
}

function sentences(words: NonNullable<ClipAnalysis['words']>): SpeechSegment[] {
  const segments: SpeechSegment[] = [];
  let open: Required<SpeechSegment> | null = null;
  for (const [i, { w, s, e }] of words.entries()) {
    open = open ? { s: open.s, e, text: `${open.text} ${w}` } : { s, e, text: w };
    const next = words[i + 1];
    if (next && !endsSentence(w, next.w) && next.s - e <= NEW_THOUGHT) continue;
    segments.push(open);
    open = null;
  }
  return segments;
}

function voicedParts(an: ClipAnalysis): SpeechSegment[] {
  const { thr, range } = speechThreshold(an.db);
  const parts = range >= LEAST_RANGE ? loudParts(an, thr) : [];
  return parts.length >= Math.max(3, an.dur / 30) ? parts : shotPieces(an);
}

function loudParts({ db, rate }: ClipAnalysis, threshold: number): SpeechSegment[] {
  const parts: SpeechSegment[] = [];
  const add = (first: number, last: number) => {
    const [s, e] = [first / rate, (last + 1) / rate];
    const before = parts.at(-1);
    const gap = before ? s - before.e : Infinity;
    const isShort = before !== undefined && before.e - before.s < SHORT_SPEECH;
    if (before && (gap < SHORT_GAP || (isShort && gap < CLOSE))) before.e = e;
    else parts.push({ s, e });
  };
  let first = -1;
  let last = -1;
  for (const [i, level] of db.entries()) {
    if (level > threshold) {
      if (first < 0) first = i;
      last = i;
    } else if (first >= 0 && i - last >= QUIET_LEVELS) {
      add(first, last);
      first = -1;
    }
  }
  if (first >= 0) add(first, last);
  return parts;
}

function shotPieces({ cuts, dur }: ClipAnalysis): SpeechSegment[] {
  const edges = [0, ...cuts, dur];
  return edges.slice(1).flatMap((end, i) => {
    const start = edges[i]!;
    const count = Math.max(1, Math.round((end - start) / PIECE_SECONDS));
    const length = (end - start) / count;
    return Array.from({ length: count }, (_, k) => ({ s: start + k * length, e: start + (k + 1) * length }));
  });
}

/** How far an edge may move to a quieter place, in seconds. */
const CALM_REACH = 1;

/** The nearest time that isn't inside a word; without words, the quietest one nearby. */
export function betweenWords({ words, db, rate, dur }: ClipAnalysis, t: number): number {
  if (words) {
    const at = firstPlace(words.length, (i) => words[i]!.e > t);
    const word = words[at];
    if (!word || word.s >= t) return t;
    return t - word.s < word.e - t ? word.s : word.e;
  }
  if (t <= 0 || t >= dur) return t;
  const middle = Math.floor(t * rate);
  const reach = CALM_REACH * rate;
  let best = clamp(middle, 0, db.length - 1);
  for (let i = Math.max(0, middle - reach); i <= Math.min(db.length - 1, middle + reach); i++) {
    const isNearer = Math.abs(i - middle) < Math.abs(best - middle);
    if (db[i]! < db[best]! || (db[i] === db[best] && isNearer)) best = i;
  }
  return best === middle ? t : (best + 0.5) / rate;
}
