/** Every change of the design can be taken back: each step keeps the text of what was there before. */
import { type Close, showToast, snapshotHistory } from '../../../shell';
import { followPage } from '../document';
import { mergeDesigns, sharedPart } from '../merge';
import {
  imDraw,
  imUndo,
  refreshHeader,
  refreshPanels,
  refreshSelectionOutline,
  scheduleDesignSave,
} from '../operations';
import { imSyncPage, withPageOnce } from '../page-list';
import { settleBitmaps, tidySoon } from '../pixels/tidy';
import { IM } from '../state';
import type { DesignDocument, DesignSnapshot } from '../types';
import { openSteps } from './open-steps';

export function takeDesignSnapshot(): DesignSnapshot {
  return JSON.stringify(IM.doc && withPageOnce(IM.doc));
}

/** Whether a hand is at the design: it must not change under it. */
export const isDesignHeld = () => IM.drag !== null || openSteps.size > 0;

const history = snapshotHistory({
  state: IM,
  take: takeDesignSnapshot,
  mostSteps: 80,
  open: openSteps,
  added(oldest) {
    leftBehind.get(IM.undo)?.splice(0, oldest.length);
    endUndoOffer();
    IM.dirty = true;
    scheduleDesignSave();
    tidySoon();
  },
});

export const { endOpenGestures: endOpenDesignGestures, openStep: openDesignStep } = history;

/** `before` is how the design stood when what is still being changed began. */
export const beforeEachDesignStep: (end: () => void, before: DesignSnapshot) => Close = history.beforeEachStep;

/** Adds a step, as the design stands or as it stood when a gesture began. Called before the change. */
export function pushDesignUndo(before?: DesignSnapshot): void {
  if (IM.doc) history.push(before);
}

/**
 * A command of the user: one step to undo, everything redrawn, saved soon. When the change answers `false` it had
 * nothing to do, and there is no step.
 */
export function editDesign(change: (doc: DesignDocument) => unknown): boolean {
  if (!IM.doc || !history.edit(() => change(IM.doc!))) return false;
  refreshPanels();
  imDraw();
  return true;
}

/** The steps as they would be had the design always been otherwise: under another name, say. */
export function rewriteSteps(rewrite: (before: DesignDocument) => void): void {
  const rewritten = (step: DesignSnapshot): DesignSnapshot => {
    const before = JSON.parse(step) as DesignDocument;
    rewrite(before);
    return JSON.stringify(before);
  };
  // The lists stay the same: what others have changed in between is known of them.
  for (const steps of [IM.undo, IM.redo]) steps.splice(0, steps.length, ...steps.map(rewritten));
}

/** The last two steps were one for the user. They stay apart when others have edited in between. */
export function joinLastSteps(): void {
  const at = IM.undo.length - 2;
  const left = leftBehind.get(IM.undo);
  if (at < 0 || left?.[at] !== undefined) return;
  IM.undo.pop();
  left?.splice(at, 1);
}

/** The design is changing within a step that is still open: it counts as unsaved already. */
export function refreshAfterStep(): void {
  IM.dirty = true;
  scheduleDesignSave();
  imDraw();
}

/** Ends a gesture that began with this snapshot: one step if it changed anything. Answers whether it did. */
export function endDesignGesture(before: DesignSnapshot): boolean {
  if (!IM.doc || !history.endGesture(before)) return false;
  refreshHeader();
  return true;
}

/** Puts the open design back to a snapshot, as a cancelled gesture does. Takes no step. */
export function restoreDesignSnapshot(snapshot: DesignSnapshot): void {
  const isSamePage = followPage();
  IM.doc = JSON.parse(snapshot) as DesignDocument;
  imSyncPage(IM.doc);
  settleBitmaps();
  if (IM.selMask && !isSamePage()) {
    // It belongs to the page that was, and has its size.
    IM.selMask = null;
    refreshSelectionOutline();
  }
  const { layers } = IM.doc;
  IM.sel = IM.sel.filter((id) => layers.some((layer) => layer.id === id));
  refreshPanels();
  imDraw();
}

/** How a step had left the design when others went on with it, by its place in the list of steps. */
const leftBehind = new WeakMap<DesignSnapshot[], (DesignSnapshot | undefined)[]>();

/** Called before others' edits come into the open design, so that undoing takes back nobody's but one's own. */
export function beforeOthersEdit(): void {
  let now: DesignSnapshot | undefined;
  for (const steps of [IM.undo, IM.redo]) {
    if (steps.length === 0) continue;
    const left = leftBehind.get(steps) ?? [];
    leftBehind.set(steps, left);
    left[steps.length - 1] ??= now ??= takeDesignSnapshot();
  }
}

/** The design as it stands, with nothing but that step taken back. */
function withoutStep(step: DesignSnapshot, left: DesignSnapshot, now: DesignSnapshot): DesignSnapshot {
  const [before, after, open] = [step, left, now].map((text) => JSON.parse(text) as DesignDocument);
  const { design } = mergeDesigns(sharedPart(after!), sharedPart(before!), sharedPart(open!), 'theirs');
  const shown = (before!.pages ?? [])[before!.cur ?? 0]?.id;
  const cur = Math.max(
    0,
    design.pages.findIndex(({ id }) => id === shown),
  );
  const { layers, bg } = design.pages[cur]!;
  return JSON.stringify({ ...design, smartOf: open!.smartOf, cur, layers, bg });
}

/** Takes the newest step back, or does it again. */
function stepBack(way: 'undo' | 'redo'): void {
  if (!IM.doc) return;
  const step = history.step(way);
  endUndoOffer();
  if (step === undefined) return;
  const [from, to] = way === 'undo' ? [IM.undo, IM.redo] : [IM.redo, IM.undo];
  const left = leftBehind.get(from);
  const leftSo = left?.[from.length];
  if (left && leftSo !== undefined) {
    left.length = from.length;
    // The step before it had left the design as this one found it.
    if (from.length > 0) left[from.length - 1] ??= step;
  }
  // Who edits it with us is no part of the design.
  const { room } = IM.doc;
  restoreDesignSnapshot(leftSo === undefined ? step : withoutStep(step, leftSo, to.at(-1)!));
  if (room === undefined) delete IM.doc.room;
  else IM.doc.room = room;
  IM.dirty = true;
  scheduleDesignSave();
}

export const undoStep = () => stepBack('undo');
export const redoStep = () => stepBack('redo');

let endOffer: Close = () => {};

/** The offer belongs to the last step, and goes with the next one. */
export const endUndoOffer = () => endOffer();

/** Tells what an edit did, and offers to take back that very step. */
export function toastWithUndo(message: string): void {
  endOffer = showToast(message, '', { label: 'Undo', fn: () => imUndo() });
}
