/** How edits reach the clip: one after another, and only the clip that they were made for. */
import { type BusyJob, showBusy, showToast } from '../../shell';
import type { Channels } from '../dsp';
import { carryMarkers, sliceAudio, spliceAudio } from './clip';
import { commitEdit } from './operations';
import { type MarkerWays, waysOfKept } from './remap-markers';
import { A, type ClipSelection, isNew } from './state';

let running: Promise<unknown> | null = null;

/**
 * Runs an edit when the one before has ended, so that keys pressed quickly act on what the user sees next, not on
 * what was there before. With none running it begins at once. No edit may call another one through this: it would
 * wait for its own end.
 */
export function inTurn<T>(work: () => Promise<T>): Promise<T> {
  const result = running ? running.then(work) : work();
  const ended: Promise<unknown> = result
    .catch(() => {})
    .then(() => {
      if (running === ended) running = null;
    });
  running = ended;
  return result;
}

function tellLeftOut(): false {
  showToast('The clip has changed meanwhile, so this was left out.', 'warn');
  return false;
}

/** Whether these channels are still the open clip; tells the user when they aren't. */
export function isStillOpen(ch: Channels | null): boolean {
  return A.ch === ch || tellLeftOut();
}

/** Nothing shows for shorter work. */
const BUSY_AFTER_MS = 300;

/** Runs copying that takes long only for very long clips; its overlay comes when much is left after a while. */
async function withLateBusy<T>(title: string, work: (progress: (fraction: number) => void) => Promise<T>) {
  const began = performance.now();
  const shown: BusyJob[] = [];
  try {
    return await work((fraction) => {
      if (shown.length === 0 && fraction < 0.5 && performance.now() - began > BUSY_AFTER_MS) {
        shown.push(showBusy(title));
      }
      shown[0]?.progress(fraction);
    });
  } finally {
    shown[0]?.close();
  }
}

export interface AfterEdit {
  /** As for `commitEdit`; by default the replacement is selected. */
  sel?: ClipSelection | null;
  cursor?: number;
  /** Where the markers go, unless they spread over the replacement. */
  ways?: MarkerWays;
}

/** For sound that was put in at `a`. It shows as selected, but what comes next goes behind it. */
export function showNew({ a }: { a: number }, [samples]: Channels): AfterEdit {
  const b = a + (samples?.length ?? 0);
  return { sel: { a, b, [isNew]: true }, cursor: b };
}

/** The work of `replaceRange`, which says nothing when another clip is open. */
export async function tryToReplace(
  ch: Channels,
  { a, b }: { a: number; b: number },
  replacement: Channels | null,
  label: string,
  after: AfterEdit = {},
): Promise<boolean> {
  if (A.ch !== ch) return false;
  const spliced = await withLateBusy(label, (progress) => spliceAudio(a, b, replacement, progress));
  if (A.ch !== ch) return false;
  if (after.ways) carryMarkers(spliced, after.ways);
  const end = a + (replacement?.[0]?.length ?? 0);
  const changed = A.sel?.a === a && A.sel.b === b ? A.sel : null;
  const sel = after.sel === undefined ? (end > a ? { ...changed, a, b: end } : null) : after.sel;
  commitEdit(spliced, label, sel, after.cursor ?? (replacement ? undefined : a));
  return true;
}

/**
 * Replaces [a, b) of the clip as one undo step; `ch` is the clip for which the replacement was made, in its
 * channel count. Answers false, with the clip untouched, when another one is open by now.
 */
export async function replaceRange(...args: Parameters<typeof tryToReplace>): Promise<boolean> {
  return (await tryToReplace(...args)) || tellLeftOut();
}

/** Makes [a, b) the whole clip as one undo step; only markers strictly inside stay. */
export async function keepRange(ch: Channels, a: number, b: number, label: string): Promise<boolean> {
  const kept = await withLateBusy(label, (progress) => sliceAudio(a, b, ch, progress));
  if (!isStillOpen(ch)) return false;
  carryMarkers(kept, waysOfKept([{ a, b }], true));
  commitEdit(kept, label, null, 0);
  return true;
}
