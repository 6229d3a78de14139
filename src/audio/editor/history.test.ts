// @vitest-environment happy-dom
import { expect, test } from 'vitest';
import { spliceAudio } from './clip';
import { installHistory, redo, stepsOverBudget, undo } from './history';
import { commitEdit, render, scheduleSave, updateUI } from './operations';
import { waysOver } from './remap-markers';
import { A, type AudioUndoEntry } from './state';

/**
 * An undo step in which only the channels matter; the rest is empty, as the budget is about the
 * size of the arrays.
 */
const step = (ch: Float32Array[]): AudioUndoEntry => ({
  ch,
  sel: null,
  cursor: 0,
  label: '',
  markers: [],
  mnames: {},
  ways: waysOver(0, 0, 0, 0),
  version: {},
});

test('the oldest steps go when memory is short; an array that several steps hold counts once', () => {
  const [shared, now, before, first] = [1, 2, 3, 4].map(() => new Float32Array(250)) as [
    Float32Array,
    Float32Array,
    Float32Array,
    Float32Array,
  ];
  // Oldest first. Each array takes 250 × 4 = 1000 bytes. From the newest step back, the totals
  // with the open clip are 2000, 3000 and 4000 bytes. At 3000 only the oldest step goes beyond the
  // budget, and it stays; at 2999 the middle one does, so the one before it goes.
  const steps = [step([first, shared]), step([before, shared]), step([now, shared])];
  expect(stepsOverBudget([now, shared], steps, 4000)).toBe(0);
  expect(stepsOverBudget([now, shared], steps, 3000)).toBe(0);
  // The step that goes beyond the budget stays itself.
  expect(stepsOverBudget([now, shared], steps, 2999)).toBe(1);
});

test('Undo brings back the selection and the cursor of before, and Redo those after the step', async () => {
  document.body.innerHTML =
    '<div id="toast"><span id="toastMsg"></span><button id="toastAct"></button></div><canvas id="wave"></canvas>';
  // Nothing needs to be drawn or saved here. The next test installs nothing itself and relies on
  // this set-up.
  for (const idle of [updateUI, scheduleSave, render]) idle.provide(() => {});
  installHistory();
  const where = () => [A.sel, A.cursor, A.ch?.[0]?.length];
  Object.assign(A, {
    ch: [new Float32Array(100)],
    len: 100,
    sel: { a: 10, b: 30 },
    cursor: 10,
    undo: [],
    redo: [],
  });
  commitEdit([new Float32Array(80)], 'Delete', null, 5);
  expect(where()).toEqual([null, 5, 80]);
  // Changed after the edit, so Redo must bring back what was selected when Undo was called, not
  // the `null` of the commit.
  A.sel = { a: 1, b: 2 };
  await undo();
  expect(where()).toEqual([{ a: 10, b: 30 }, 10, 100]);
  await redo();
  expect(where()).toEqual([{ a: 1, b: 2 }, 5, 80]);
});

test('Undo takes back the edit, and leaves markers that were set since then at their sound', async () => {
  Object.assign(A, {
    ch: [new Float32Array(100)],
    len: 100,
    markers: [15, 60],
    mnames: { 60: 'End' },
    undo: [],
    redo: [],
  });
  // Cutting out [10, 30) removes the marker at 15 and moves the one at 60 to 40, together with its
  // name.
  const spliced = await spliceAudio(10, 30, null);
  commitEdit(spliced, 'Delete', null);
  expect([A.markers, A.mnames]).toEqual([[40], { 40: 'End' }]);
  // The markers at 5 and 20 are new. Undo leaves 5 alone, moves 20 and 40 behind the restored
  // sound, to 40 and 60, and brings back 15.
  A.markers = [5, 20, 40];
  await undo();
  expect([A.markers, A.mnames]).toEqual([[5, 15, 40, 60], { 60: 'End' }]);
  // Redo drops 15 again and moves those behind the cut by 20, including the new one, from 90 to
  // 70.
  A.markers = [5, 15, 40, 60, 90];
  await redo();
  expect(A.markers).toEqual([5, 20, 40, 70]);
});
