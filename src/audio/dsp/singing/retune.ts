/** How far each moment of a voice has to move to be in tune. */
import { clamp } from '../../../shell';
import { segmentNotes, smoothed } from './notes';

/** Semitones from the first note up. */
export const SCALE_STEPS = {
  major: [0, 2, 4, 5, 7, 9, 11],
  minor: [0, 2, 3, 5, 7, 8, 10],
  harmonic: [0, 2, 3, 5, 7, 8, 11],
  pentatonic: [0, 2, 4, 7, 9],
  minpent: [0, 3, 5, 7, 10],
  blues: [0, 3, 5, 6, 7, 10],
  chromatic: [0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11],
} as const;

export type Scale = keyof typeof SCALE_STEPS;

export function inScale(note: number, key: number, steps: readonly number[]): boolean {
  return steps.includes((((note - key) % 12) + 12) % 12);
}

/** The closest MIDI note of the scale, the lower one of two. */
export function nearestScaleNote(pitch: number, key: number, steps: readonly number[]): number {
  let best: number | null = null;
  for (let note = Math.floor(pitch) - 3; note <= Math.ceil(pitch) + 3; note++) {
    if (!inScale(note, key, steps)) continue;
    if (best === null || Math.abs(note - pitch) < Math.abs(best - pitch)) best = note;
  }
  return best ?? Math.round(pitch);
}

export interface Retuning {
  /** How long a note takes to get where it belongs, in ms. */
  speed: number;
  /** How much of the vibrato stays, and how much is corrected at all, in percent. */
  keep: number;
  str: number;
}

export interface RetuneResult {
  /** Semitones per frame. */
  shift: Float32Array;
  notes: number;
  /** Notes that become another note. */
  changed: number;
  /** The mean correction in cents. */
  avg: number;
}

export function retuneCurve(
  f0: ArrayLike<number>,
  hop: number,
  key: number,
  steps: readonly number[],
  { speed, keep, str }: Retuning,
): RetuneResult {
  const { m, notes } = segmentNotes(f0);
  const slow = smoothed(m, 12);
  const natural = clamp(keep / 100, 0, 1);
  const frames = speed / 1000 / hop;
  const follow = frames > 0 ? 1 - Math.exp(-1 / frames) : 1;
  const shift = new Float32Array(m.length);
  let changed = 0;
  let sum = 0;
  let before = { end: Number.NEGATIVE_INFINITY, needed: 0 };
  for (const { k0, k1, c } of notes) {
    const aim = nearestScaleNote(c, key, steps);
    if (aim !== Math.round(c)) changed++;
    const needed = aim - c;
    sum += Math.abs(needed);
    let glide = k0 - before.end <= 2 ? before.needed : 0;
    for (let k = k0; k < k1; k++) {
      const own = m[k]!;
      if (Number.isNaN(own)) continue;
      glide += (needed - glide) * follow;
      const vibrato = own - slow[k]!;
      const drift = slow[k]! - c;
      const whole = aim + vibrato * natural + drift * natural * 0.5 - own;
      const arrived = Math.abs(needed) > 0.001 ? clamp(glide / needed, 0, 1) : 1;
      shift[k] = (whole * arrived * str) / 100;
    }
    before = { end: k1, needed };
  }
  return { shift, notes: notes.length, changed, avg: notes.length > 0 ? (100 * sum) / notes.length : 0 };
}
