/*
 * Runs the history against a small design, with the drawing and saving operations replaced by
 * empty functions. Own changes go through `editDesign`, those of others are announced with
 * `beforeOthersEdit` and then made directly, and the layers are compared as text after each undo
 * or redo.
 */
import { expect, test } from 'vitest';
import { newDesignDocument } from '../document';
import {
  imDraw,
  refreshHeader,
  refreshSelectionOutline,
  renderLeftPanel,
  renderRightPanel,
  scheduleDesignSave,
} from '../operations';
import { IM } from '../state';
import type { DesignLayer } from '../types';
import { beforeOthersEdit, editDesign, redoStep, rewriteSteps, undoStep } from './undo';

const nothing = () => {};
for (const draw of [
  ...[imDraw, refreshHeader, renderLeftPanel, renderRightPanel],
  ...[refreshSelectionOutline, scheduleDesignSave],
]) {
  draw.provide(nothing);
}

const layer = (id: string) => ({ id, type: 'text', text: id, x: 0, y: 0 }) as DesignLayer;
const show = () => IM.doc!.layers.map(({ id, x, y }) => `${id} ${x} ${y}`).join(', ');
const mine = (change: () => void) => editDesign(change);
const theirs = (change: () => void) => {
  // Has to come before the change, so that the history can tell it from the own steps.
  beforeOthersEdit();
  change();
};

test('only own steps are taken back and done again, whatever others do in between', () => {
  IM.doc = newDesignDocument(100, 100);
  IM.doc.pages = [{ id: 'p', layers: [], bg: null }];
  IM.doc.layers = [layer('a'), layer('b')];
  const at = (id: string) => IM.doc!.layers.find((one) => one.id === id)!;
  mine(() => (at('a').x = 1));
  mine(() => (at('a').x = 2));
  theirs(() => (at('b').y = 1));
  mine(() => IM.doc!.layers.push(layer('c')));
  theirs(() => (at('b').y = 2));
  theirs(() => IM.doc!.layers.push(layer('d')));
  expect(show()).toBe('a 2 0, b 0 2, c 0 0, d 0 0');
  // As for a copy of the design, which has another name.
  rewriteSteps((before) => {
    // The steps must still undo and redo properly after their snapshots have been rewritten.
    before.name = 'Copy';
  });
  const steps = (step: () => void, count: number) =>
    Array.from({ length: count }, () => {
      step();
      return show();
    });
  // Undoing removes c, then takes a from 2 to 1 and to 0. The others' b at 2 and their layer d
  // stay throughout.
  expect(steps(undoStep, 3)).toEqual(['a 2 0, b 0 2, d 0 0', 'a 1 0, b 0 2, d 0 0', 'a 0 0, b 0 2, d 0 0']);
  theirs(() => (at('b').y = 3));
  // b was moved to 3 between undoing and redoing, and redoing must not set it back.
  expect(steps(redoStep, 3)).toEqual([
    'a 1 0, b 0 3, d 0 0',
    'a 2 0, b 0 3, d 0 0',
    'a 2 0, b 0 3, c 0 0, d 0 0',
  ]);
  // What somebody else has changed since stays.
  theirs(() => (at('a').x = 9));
  // The own steps set a to 1 and 2, but 9 came later from somebody else, so undoing them leaves it
  // alone while c still goes.
  expect(steps(undoStep, 3).at(-1)).toBe('a 9 0, b 0 3, d 0 0');
});

test('selected pixels go when undoing leads to another page', () => {
  const selected = {} as HTMLCanvasElement;
  IM.doc = newDesignDocument(100, 100);
  IM.doc.pages = [0, 1].map(() => ({ layers: [], bg: null }));
  mine(() => IM.doc!.layers.push(layer('a')));
  mine(() => IM.doc!.layers.push(layer('b')));
  IM.selMask = selected;
  undoStep();
  expect(IM.selMask).toBe(selected);
  // The remaining step was made before this switch, so undoing it leads away from the page now
  // shown and drops the selection. The undo before it stayed on one page and kept the same mask.
  IM.doc.cur = 1;
  undoStep();
  expect(IM.selMask).toBeNull();
});
