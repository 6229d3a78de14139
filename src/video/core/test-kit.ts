/** For tests of commands: an empty open project, and the page's toast line. Needs `happy-dom`. */
import { afterEach, beforeEach } from 'vitest';
import { SNAPSHOT_KEYS } from './tables/saved';
import { VX } from './vx';

/** Gives every test of the file a project of its own and puts back what was there. */
export function useEmptyProject(): void {
  let before: typeof VX;
  beforeEach(() => {
    before = { ...VX };
    for (const key of SNAPSHOT_KEYS.rows()) Object.assign(VX, { [key.id]: key.initial() });
    Object.assign(VX, {
      media: new Map(),
      sel: null,
      msel: [],
      time: 0,
      undo: [],
      redo: [],
      luts: {},
      series: new Map(),
    });
    document.body.innerHTML =
      '<div id="toast"><span id="toastMsg"></span><button id="toastAct"></button></div>';
  });
  afterEach(() => {
    Object.assign(VX, before);
  });
}

/** What the user was told last. */
export function toastText(): string {
  return document.getElementById('toastMsg')?.textContent ?? '';
}
