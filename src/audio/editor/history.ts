/** Undo and redo of whole steps. Steps hold the channels before them by reference, so that they cost no copy. */
import { endOffer, Failure, showBusy, showToast, type ToastAction } from '../../shell';
import { channelBytes } from '../dsp';
import { audioChanged, markerWays, spliceAudio } from './clip';
import { inTurn } from './edit';
import { commitEdit, scheduleSave, updateUI } from './operations';
import { freeUndoEntry, loadUndoChannels } from './parked-history';
import { stopPlayback } from './playback';
import { putAway } from './put-away';
import { type MarkerWays, markersBack, moveMarkers } from './remap-markers';
import { A, type AudioUndoEntry } from './state';

const MAX_STEPS = 40;
const MIB = 1024 ** 2;
/** From this size on steps don't hold whole clips: see `putAway`. */
const LONG_CLIP_BYTES = 250 * MIB;
const LONG_CLIP_STEPS = 12;
/** So many whole clips may wait in memory until they are put away, or stay there if the store has no room. */
const MOST_HELD = 2;
const WARN_AFTER_MS = 2500;
const MAX_BUDGET_BYTES = 1.6 * 1024 * MIB;
/** The share of the machine's memory that the clip and its history may take. */
const MEMORY_SHARE = 0.2;

/** The toast button that takes an edit back. */
export const undoToastAction: ToastAction = { label: 'Undo', fn: () => void undo() };

function snapshot(label: string, ways: MarkerWays): AudioUndoEntry {
  return {
    ch: A.ch,
    sel: A.sel && { ...A.sel },
    cursor: A.cursor,
    label,
    markers: A.markers,
    mnames: A.mnames,
    ways,
    version: A.version,
  };
}

/** How much the clip and its steps may hold, on a machine with so many GiB. */
export function historyBudget(
  memory = (globalThis.navigator as { deviceMemory?: number })?.deviceMemory,
): number {
  return Math.min(MAX_BUDGET_BYTES, Math.min(memory ?? 4, 8) * 1024 * MIB * MEMORY_SHARE);
}

/** The oldest steps that don't fit any more; arrays that several steps share count once. */
export function stepsOverBudget(
  current: AudioUndoEntry['ch'],
  steps: readonly AudioUndoEntry[],
  budget: number,
): number {
  const counted = new Set(current);
  let total = channelBytes([...counted]);
  for (let index = steps.length - 1; index >= 0; index--) {
    for (const samples of steps[index]!.ch ?? []) {
      if (counted.has(samples)) continue;
      counted.add(samples);
      total += samples.byteLength;
    }
    if (total > budget) return index;
  }
  return 0;
}

function dropOldest(count: number): void {
  for (const entry of A.undo.splice(0, count)) freeUndoEntry(entry);
}

function keepWithinMemory(): void {
  if (channelBytes(A.ch) <= LONG_CLIP_BYTES) {
    dropOldest(stepsOverBudget(A.ch, A.undo, historyBudget()));
    return;
  }
  dropOldest(Math.max(0, A.undo.length - LONG_CLIP_STEPS));
  const newest = A.undo.at(-1);
  if (newest?.ch) putAway(newest, A.ch);
  const held = A.undo.filter(({ ch }) => channelBytes(ch) > LONG_CLIP_BYTES);
  if (held.length <= MOST_HELD) return;
  dropOldest(A.undo.indexOf(held.at(-MOST_HELD)!));
  if (A.undoWarned) return;
  A.undoWarned = true;
  const text = 'This recording is very long, so only the last changes can be undone.';
  // The edit's own toast comes first.
  setTimeout(() => showToast(text), WARN_AFTER_MS);
}

interface Direction {
  from: 'undo' | 'redo';
  to: 'undo' | 'redo';
  busy: string;
  failure: string;
  done(label: string): void;
}

const BACK: Direction = {
  from: 'undo',
  to: 'redo',
  busy: 'Undoing',
  failure: "Couldn't undo that change.",
  done: (label) => showToast(`Undid ${label}`, '', { label: 'Redo', fn: () => void redo() }),
};

const FORWARD: Direction = {
  from: 'redo',
  to: 'undo',
  busy: 'Redoing',
  failure: "Couldn't redo that change.",
  done: (label) => showToast(`Redid ${label}`),
};

async function step(way: Direction): Promise<void> {
  const entry = A[way.from].at(-1);
  if (!entry || A.undoBusy) return;
  stopPlayback(true);
  const { patch } = entry;
  let { ch } = entry;
  if (!ch || patch) {
    const current = A.ch;
    A.undoBusy = true;
    const busy = showBusy(way.busy);
    try {
      ch ??= await loadUndoChannels(entry);
      if (patch) ch = await spliceAudio(patch.a, patch.a + patch.n, ch, busy.progress);
      // Another clip may have been opened meanwhile: the step isn't one of its own.
      if (A.ch !== current) throw new Failure('gone');
    } catch {
      // The step stays: the store may have had a bad moment.
      showToast(way.failure, 'warn');
      return;
    } finally {
      busy.close();
      A.undoBusy = false;
    }
  }
  A[way.from].pop();
  // Also when its samples were only on their way into the store.
  freeUndoEntry(entry);
  const { on, back } = entry.ways;
  const left = snapshot(entry.label, { on: back, back: on });
  A[way.to].push(left);
  if (channelBytes(left.ch) > LONG_CLIP_BYTES) putAway(left, ch);
  A.ch = ch;
  A.version = entry.version;
  A.sel = entry.sel;
  A.cursor = entry.cursor;
  Object.assign(A, markersBack(entry, entry.ways, A));
  A.dirty = true;
  audioChanged();
  updateUI();
  scheduleSave();
  way.done(entry.label);
}

export function undo(): Promise<void> {
  return A.undoBusy ? Promise.resolve() : inTurn(() => step(BACK));
}

export function redo(): Promise<void> {
  return A.undoBusy ? Promise.resolve() : inTurn(() => step(FORWARD));
}

export function installHistory(): void {
  commitEdit.provide((ch, label, sel, cursor) => {
    stopPlayback(true);
    const ways = markerWays(ch);
    endOffer(undoToastAction.fn);
    A.undo.push(snapshot(label, ways));
    dropOldest(A.undo.length - MAX_STEPS);
    for (const entry of A.redo.splice(0)) freeUndoEntry(entry);
    A.ch = ch;
    A.version = { from: { version: A.version, ways } };
    Object.assign(A, moveMarkers(A, ways.on));
    A.dirty = true;
    keepWithinMemory();
    if (sel !== undefined) A.sel = sel;
    A.cursor = cursor ?? ways.on(A.cursor) ?? A.cursor;
    audioChanged();
    updateUI();
    scheduleSave();
  });
}
