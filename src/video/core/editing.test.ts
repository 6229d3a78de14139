// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from 'vitest';
import { showToast } from '../../shell';
import { freeLane } from './items';
import { beforeEachStep, edit, endGesture, hintSoon, takeSnapshot, UNDO_ACTION, vRedo, vUndo } from './project';
import { isSelected, selAll, vSelect, vSetSel, vToggleSel } from './selection';
import { toastText, useEmptyProject } from './test-kit';
import { normItem, VX } from './vx';

// Checks selection, undo and redo, toasts and the choice of a lane against the shared `VX` state,
// on a project with three texts. Steps go through `edit`, while `takeSnapshot` gives the state as
// a string, so that two states can be compared whole.
useEmptyProject();
beforeEach(() => {
  // They run from 1 to 2.5, 2 to 3.5 and 3 to 4.5 seconds, so neighbours overlap; the lane test at
  // the end relies on these times.
  VX.texts = [1, 2, 3].map((id) => normItem({ id, text: `Text ${id}`, start: id, dur: 1.5 }, 'text'));
});

const text = (id: number) => ({ kind: 'text', id }) as const;
const ids = () => selAll().map((ref) => ref.id);

test('the item that was added last is the primary one, and taking it out hands over to the one before', () => {
  vSelect(text(1));
  vToggleSel(text(2));
  vToggleSel(text(3));
  // The primary one comes first and the one it replaced goes to the end of the rest: [1], [2, 1],
  // [3, 1, 2].
  expect(ids()).toEqual([3, 1, 2]);
  vToggleSel(text(3));
  expect(ids()).toEqual([2, 1]);
  vToggleSel(text(1));
  expect(ids()).toEqual([2]);
  // No text has the id 99, so it is dropped; the first of the list becomes the primary one.
  vSetSel([text(1), text(3), text(99)]);
  expect(ids()).toEqual([1, 3]);
  expect([isSelected('text', 3), isSelected('text', 2), isSelected('text', 99)]).toEqual([true, false, false]);
  vSelect({ kind: 'tr', id: 1 });
  expect(ids()).toEqual([]);
});

test('an edit is one step back and forth, also for what it removed from the selection', () => {
  const whole = takeSnapshot();
  vSelect(text(2));
  edit(() => {
    VX.texts = VX.texts.filter(({ id }) => id !== 2);
  });
  const cut = takeSnapshot();
  vUndo();
  // The first snapshot was taken before the selection, so this also shows that selecting leaves
  // the snapshot as it was.
  expect(takeSnapshot()).toBe(whole);
  expect(ids()).toEqual([2]);
  expect(toastText()).toBe('Undone');
  vRedo();
  expect(takeSnapshot()).toBe(cut);
  expect(VX.sel).toBeNull();
  // Nothing is left to redo here, and the call must not add a step.
  vRedo();
  expect(VX.undo).toHaveLength(1);
});

test('Undo is offered for its own edit, until there is another one', () => {
  const isOffered = () => document.getElementById('toast')?.className.includes('show');
  edit(() => VX.markers.push(1));
  showToast('Marked', '', UNDO_ACTION);
  expect(isOffered()).toBe(true);
  edit(() => VX.markers.push(2));
  expect(isOffered()).toBe(false);
});

test('a hint stays away when another edit comes first, so that its message keeps its Undo', () => {
  vi.useFakeTimers();
  const hint = () => hintSoon(() => showToast('Hint', 'tip', { label: 'Do it', fn() {} }), 700);
  edit(() => VX.markers.push(1));
  hint();
  edit(() => VX.markers.push(2));
  showToast('Marked', '', UNDO_ACTION);
  // Passes the 700 ms of the hint, which would have replaced the message if the second edit hadn't
  // called it off.
  vi.advanceTimersByTime(1000);
  expect(toastText()).toBe('Marked');
  hint();
  vi.advanceTimersByTime(1000);
  expect(toastText()).toBe('Hint');
  vi.useRealTimers();
});

test('a drag that an edit puts an end to is a step of its own', () => {
  const before = takeSnapshot();
  // Runs inside the next `edit`, before that one notes its own starting state: hence the first
  // undo gives [1] and the second the empty list.
  const stop = beforeEachStep(() => {
    stop();
    VX.markers = [1];
    endGesture(before);
  });
  edit(() => VX.markers.push(2));
  vUndo();
  expect(VX.markers).toEqual([1]);
  vUndo();
  expect(VX.markers).toEqual([]);
});

test('an edit that finds nothing to do leaves Undo and Redo as they are, and only a hundred steps are kept', () => {
  for (let i = 0; i < 101; i++) edit(() => VX.markers.push(i));
  // The 101 edits began from [], [0], [0, 1] and so on; the first of these states has been
  // dropped, so the oldest one left holds [0].
  const oldest = () => [VX.undo.length, JSON.parse(VX.undo[0]).markers];
  expect(oldest()).toEqual([100, [0]]);
  expect(edit(() => false)).toBe(false);
  expect(oldest()).toEqual([100, [0]]);
  vUndo();
  // Between undo and redo, an edit that answers `false` must not clear what can be redone.
  expect(edit(() => false)).toBe(false);
  vRedo();
  expect([VX.markers.length, ...oldest()]).toEqual([101, 100, [0]]);
});

test('what an edit did before it failed can be taken back', () => {
  const fails = () => {
    VX.markers = [1];
    throw new Error('halfway');
  };
  expect(() => edit(fails)).toThrow();
  vUndo();
  expect(VX.markers).toEqual([]);
});

test('a new text goes to the first lane that is free for all of its time', () => {
  expect(freeLane('text', 0, 1)).toBe(0);
  expect(freeLane('text', 2, 5)).toBe(1);
  // Lane 1 is free too, but the search begins at the lane that is asked for.
  expect(freeLane('text', 2, 5, 3)).toBe(3);
});
