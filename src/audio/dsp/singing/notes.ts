/** The notes that somebody sings, found in the melody. */
import { median } from '../../../shell';

export interface NoteSegment {
  /** The first frame, and the one after the last. */
  k0: number;
  k1: number;
  /** As it was sung: the middle of its pitches, as a MIDI note with fractions. */
  c: number;
  /** The MIDI note that it should have. */
  t: number;
}

export interface SungNotes {
  /** The MIDI pitch of each frame; not a number where nobody sings. */
  m: Float64Array;
  notes: NoteSegment[];
}

/** In frames: a jump of the pitch, the shortest note, and the shortest that stands alone. */
const JUMP = 5;
const AGE = 8;
const SHORTEST = 5;
const ALONE = 15;

export const midiOf = (frequency: number) => 69 + 12 * Math.log2(frequency / 440);

/** The mean of what is sung within so many frames on both sides; not a number where nobody sings. */
export function smoothed(m: Float64Array, reach: number): Float64Array {
  return m.map((own, i) => {
    if (Number.isNaN(own)) return own;
    let sum = 0;
    let count = 0;
    for (let k = Math.max(0, i - reach); k <= Math.min(m.length - 1, i + reach); k++) {
      if (Number.isNaN(m[k]!)) continue;
      sum += m[k]!;
      count++;
    }
    return sum / count;
  });
}

function noteOf(m: Float64Array, k0: number, k1: number): NoteSegment {
  const c = median(m.subarray(k0, k1).filter((pitch) => !Number.isNaN(pitch)));
  return { k0, k1, c, t: Math.round(c) };
}

/** Where a note that begins at a frame ends: where the voice stops, or goes to another pitch and stays there. */
function endOfNote(slow: Float64Array, start: number): number {
  const heard: number[] = [];
  let reference = slow[start]!;
  let away = 0;
  let k = start;
  for (; k < slow.length && !Number.isNaN(slow[k]!); k++) {
    const value = slow[k]!;
    away = Math.abs(value - reference) > 0.5 ? away + 1 : 0;
    if (away >= JUMP && k - start >= AGE) return k - away + 1;
    heard.push(value);
    if (heard.length <= 12) reference = median(heard);
  }
  return k;
}

/** Notes too short to stand alone go to the neighbour that they touch, the closer one in pitch. */
function joinShort(m: Float64Array, notes: NoteSegment[]): void {
  for (let i = 0; i < notes.length; ) {
    const note = notes[i]!;
    const before = notes[i - 1];
    const after = notes[i + 1];
    const touching = [
      before?.k1 === note.k0 ? before : undefined,
      after?.k0 === note.k1 ? after : undefined,
    ].filter((other) => other !== undefined);
    if (note.k1 - note.k0 >= ALONE || touching.length === 0) {
      i++;
      continue;
    }
    const far = (other: NoteSegment) => Math.abs(other.c - note.c);
    const nearest = touching.reduce((best, other) => (far(other) < far(best) ? other : best));
    Object.assign(nearest, noteOf(m, Math.min(nearest.k0, note.k0), Math.max(nearest.k1, note.k1)));
    notes.splice(i, 1);
  }
}

/** `f0` holds Hz per frame, 0 where nobody sings; frames are 10 ms long. */
export function segmentNotes(f0: ArrayLike<number>): SungNotes {
  const m = Float64Array.from(f0, (pitch) => (pitch > 0 ? midiOf(pitch) : Number.NaN));
  const slow = smoothed(m, 9);
  const notes: NoteSegment[] = [];
  for (let k = 0; k < m.length; ) {
    if (Number.isNaN(m[k]!)) {
      k++;
      continue;
    }
    const end = endOfNote(slow, k);
    if (end - k >= SHORTEST) notes.push(noteOf(m, k, end));
    k = Math.max(k + 1, end);
  }
  joinShort(m, notes);
  return { m, notes };
}
