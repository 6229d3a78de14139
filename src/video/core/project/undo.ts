/** Every change of the project can be taken back: each step keeps the text of what was there before. */
import { type Close, endOffer, showToast, snapshotHistory } from '../../../shell';
import { vFind } from '../items';
import { drawVideoView, vPause, vRefresh } from '../operations';
import { SNAPSHOT_KEYS } from '../tables/saved';
import type { UndoSnapshot, VideoDocument, VideoProject } from '../types';
import { VX } from '../vx';
import { vSaveSoon } from './autosave';
import { keepOnlySeries, seriesIn } from './series';

export function takeSnapshot(project: VideoDocument = VX): UndoSnapshot {
  const fields = SNAPSHOT_KEYS.rows().map(({ id }) => [id, (project as VideoProject)[id]]);
  return JSON.stringify(Object.fromEntries(fields));
}

const history = snapshotHistory({
  state: VX,
  take: takeSnapshot,
  mostSteps: 100,
  added(oldest, undone) {
    endOffer(vUndo);
    endRedoOffer();
    dropSeries([...oldest, ...undone]);
  },
});

export const { beforeEachStep, endOpenGestures, openStep, push: pushUndo } = history;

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
  if (!history.edit(change)) return false;
  vRefresh();
  vSaveSoon();
  return true;
}

/**
 * Ends a gesture that began with this snapshot: one step if it changed anything. Answers whether it did. What else
 * must be redrawn than Undo's button, the caller knows.
 */
export function endGesture(before: UndoSnapshot): boolean {
  if (!history.endGesture(before)) return false;
  drawVideoView();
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

function stepBack(way: 'undo' | 'redo'): boolean {
  endOpenGestures();
  if (VX[way].length === 0) return false;
  vPause();
  restoreSnapshot(history.step(way)!);
  return true;
}

let endRedoOffer: Close = () => {};

export function vUndo(): void {
  if (stepBack('undo')) endRedoOffer = showToast('Undone', '', { label: 'Redo', fn: vRedo });
}

export function vRedo(): void {
  endRedoOffer();
  stepBack('redo');
}

/** For the toast of an edit that can be taken back. */
export const UNDO_ACTION = { label: 'Undo', fn: vUndo } as const;

/** Tells a hint in a moment, unless another edit comes first: that one's own message and its "Undo" count more. */
export function hintSoon(tell: () => void, ms: number): void {
  const newest = VX.undo.at(-1);
  setTimeout(() => {
    if (VX.undo.at(-1) === newest) tell();
  }, ms);
}
