/** Where notes lie on the grid, in pixels from its corner. */
import { clamp } from '../../../shell';
import { currentPart, KS, type PianoRollNote, songSteps } from '../state';

export interface Point {
  x: number;
  y: number;
}

/** How near to a note's right end a press stretches it. */
const EDGE = 7;
const TOUCH_EDGE = 16;

export const KEYS_WIDTH = 56;
export const RULER_HEIGHT = 20;
export const VELOCITY_HEIGHT = 54;

const MIN_CELL = 8;
const MAX_CELL = 60;

export const pitchToY = (pitch: number) => (KS.hi - pitch) * KS.rowH;
export const stepToX = (step: number) => step * KS.cellW;
export const yToPitch = (y: number) => KS.hi - Math.floor(y / KS.rowH);

export function gridSize(): { width: number; height: number } {
  return { width: stepToX(songSteps()), height: (KS.hi - KS.lo + 1) * KS.rowH };
}

export function fitCell(width: number): number {
  return clamp(width, MIN_CELL, MAX_CELL);
}

export interface Hit {
  pitch: number;
  step: number;
  /** The current part's note there. */
  note: PianoRollNote | undefined;
  /** At the note's right end. */
  edge: boolean;
}

export function ksHitTest({ x, y }: Point, touch = false): Hit {
  const pitch = yToPitch(y);
  const step = Math.floor(x / KS.cellW);
  const note = currentPart()?.notes.find(({ p, s, l }) => p === pitch && s <= step && step < s + l);
  if (!note) return { pitch, step, note, edge: false };
  // A short note keeps two thirds to be moved by.
  const reach = Math.min(touch ? TOUCH_EDGE : EDGE, stepToX(note.l) / 3);
  return { pitch, step, note, edge: x >= stepToX(note.s + note.l) - reach };
}

/** The current part's notes that a box between two corners touches. */
export function notesInBox(from: Point, to: Point): PianoRollNote[] {
  const highest = yToPitch(Math.min(from.y, to.y));
  const lowest = yToPitch(Math.max(from.y, to.y));
  const first = Math.floor(Math.min(from.x, to.x) / KS.cellW);
  const end = Math.ceil(Math.max(from.x, to.x) / KS.cellW);
  return (currentPart()?.notes ?? []).filter(
    ({ p, s, l }) => p >= lowest && p <= highest && s < end && s + l > first,
  );
}
