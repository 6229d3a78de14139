import { expect, it } from 'vitest';
import { segmentNotes } from '../../dsp';
import { NoteSheet } from './sung-notes';

/** Frames of one pitch, as Hz. */
const sung = (midi: number, frames: number) => Array<number>(frames).fill(440 * 2 ** ((midi - 69) / 12));
const rest = (frames: number) => Array<number>(frames).fill(0);

const sheetOf = (...frames: number[][]) => new NoteSheet(segmentNotes(frames.flat()));

it('snaps notes to the nearest one of the key, upwards when two are as near', () => {
  // C♯ lies between C and D; A♯ a little low is still nearer to B than to A only by going up first.
  const sheet = sheetOf(sung(61.2, 40), rest(10), sung(64, 40), rest(10), sung(69.8, 40));
  sheet.snapToKey();
  expect(sheet.notes.map(({ t }) => t)).toEqual([62, 64, 71]);
  sheet.scale = 'chromatic';
  sheet.snapToKey();
  expect(sheet.notes.map(({ t }) => t)).toEqual([61, 64, 70]);
});

it('keeps the wobble or flattens it, and stays inside the rows that show', () => {
  const wobble = Array.from({ length: 60 }, (_, i) => 60.2 + 0.3 * Math.sin(i / 2)).flatMap((m) => sung(m, 1));
  const sheet = sheetOf(wobble, rest(5));
  const [note] = sheet.notes;
  sheet.move(note!, 200);
  expect(note!.t).toBe(sheet.top - 1);
  sheet.putBack(note!);
  expect(note!.t).toBe(60);

  sheet.steadiness = 1;
  expect(sheet.target()[30]).toBe(60);
  expect(sheet.target()[62]).toBeNaN();
  sheet.steadiness = 0;
  expect(sheet.target()[30]! - sheet.m[30]!).toBeCloseTo(60 - note!.c, 9);
  expect(sheet.shift()[62]).toBe(0);
});
