/** Every change of the project can be taken back: each step keeps the text of what was there before. */
import { type Close, showToast } from '../../../shell';
import { vFind } from '../items';
import { updateSelButtons, vPause, vRefresh } from '../operations';
import { SNAPSHOT_KEYS } from '../tables/saved';
import type { UndoSnapshot, VideoDocument, VideoProject } from '../types';
import { VX } from '../vx';
import { vSaveSoon } from './autosave';
import { keepOnlySeries, seriesIn } from './series';

const MOST_STEPS = 100;
/** An hour of captions and steadied clips is megabytes of text, which each step keeps. */
const MOST_CHARACTERS = 100_000_000;
const LEAST_STEPS = 20;

export function takeSnapshot(project: VideoDocument = VX): UndoSnapshot {
  const fields = SNAPSHOT_KEYS.rows().map(({ id }) => [id, (project as VideoProject)[id]]);
  return JSON.stringify(Object.fromEntries(fields));
}

const openGestures = new Set<() => void>();

/**
 * Ends what is still being changed, a text that is typed or an item that is dragged, as a step of its own. Edits that
 * finish meanwhile would else come before it, with half of it in their step.
 */
export function beforeEachStep(end: () => void): Close {
  openGestures.add(end);
  return () => openGestures.delete(end);
}

export function endOpenGestures(): void {
  for (const end of [...openGestures]) end();
}

/** Adds a step, as the project stands or as it stood when a gesture began. Called before the change. */
export function pushUndo(before?: UndoSnapshot): void {
  endOpenGestures();
  // Not before that: a drag may change something only when it ends.
  VX.undo.push(before ?? takeSnapshot());
  const dropped = VX.redo;
  VX.redo = [];
  let size = VX.undo.reduce((sum, { length }) => sum + length, 0);
  while (VX.undo.length > MOST_STEPS || (size > MOST_CHARACTERS && VX.undo.length > LEAST_STEPS)) {
    size -= VX.undo[0]!.length;
    dropped.push(VX.undo.shift()!);
  }
  dropSeries(dropped);
}

/** What only these steps named has nobody left. */
function dropSeries(steps: readonly UndoSnapshot[]): void {
  if (VX.series.size === 0 || steps.length === 0) return;
  let now: UndoSnapshot | undefined;
  keepOnlySeries(
    new Set(steps.flatMap((step) => [...seriesIn(step)])),
    (id) => VX.undo.some((step) => step.includes(id)) || (now ??= takeSnapshot()).includes(id),
  );
}

/**
 * A command of the user: one step to undo, everything redrawn, saved soon. When the change answers `false` it had
 * nothing to do, and there is no step.
 */
export function edit(change: () => unknown): boolean {
  pushUndo();
  if (change() === false) {
    VX.undo.pop();
    return false;
  }
  vRefresh();
  vSaveSoon();
  return true;
}

/**
 * Ends a gesture that began with this snapshot: one step if it changed anything. Answers whether it did. What else
 * must be redrawn than Undo's button, the caller knows.
 */
export function endGesture(before: UndoSnapshot): boolean {
  if (takeSnapshot() === before) return false;
  pushUndo(before);
  updateSelButtons();
  vSaveSoon();
  return true;
}

/** Puts the fields that a snapshot holds back into the project. Texts hold no fields that were unset. */
export function applySnapshot(snapshot: UndoSnapshot): void {
  const held = JSON.parse(snapshot) as Partial<VideoProject>;
  for (const { id, initial } of SNAPSHOT_KEYS.rows()) {
    Object.assign(VX, { [id]: Object.hasOwn(held, id) ? held[id] : initial() });
  }
}

export function restoreSnapshot(snapshot: UndoSnapshot): void {
  applySnapshot(snapshot);
  VX.msel = [];
  if (!vFind(VX.sel)) VX.sel = null;
  vRefresh();
  vSaveSoon();
}

export function vUndo(): void {
  endOpenGestures();
  const before = VX.undo.pop();
  if (before === undefined) return;
  vPause();
  VX.redo.push(takeSnapshot());
  restoreSnapshot(before);
  showToast('Undone', '', { label: 'Redo', fn: vRedo });
}

export function vRedo(): void {
  endOpenGestures();
  const after = VX.redo.pop();
  if (after === undefined) return;
  vPause();
  VX.undo.push(takeSnapshot());
  restoreSnapshot(after);
}

/** For the toast of an edit that can be taken back. */
export const UNDO_ACTION = { label: 'Undo', fn: vUndo } as const;
