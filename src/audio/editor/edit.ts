/** How edits reach the clip: one after another, and only the clip that they were made for. */
import { showBusy, showToast } from '../../shell';
import type { Channels, SampleRange } from '../dsp';
import { spliceAudio } from './clip';
import { commitEdit } from './operations';
import { A } from './state';

let running: Promise<unknown> | null = null;

/**
 * Runs an edit when the one before has ended, so that keys pressed quickly act on what the user sees next, not on
 * what was there before. With none running it begins at once.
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

/** Whether these channels are still the open clip; tells the user when they aren't. */
export function isStillOpen(ch: Channels | null): boolean {
  if (A.ch === ch) return true;
  showToast('The clip has changed meanwhile, so this was left out.', 'warn');
  return false;
}

/** Nothing shows for shorter work. */
const BUSY_AFTER_MS = 300;

export interface AfterEdit {
  /** As for `commitEdit`; by default the replacement is selected. */
  sel?: SampleRange | null;
  cursor?: number;
}

/**
 * Replaces [a, b) of the clip as one undo step; `ch` is the clip for which the replacement was made, in its
 * channel count. Answers false, with the clip untouched, when another one is open by now.
 */
export async function replaceRange(
  ch: Channels,
  { a, b }: { a: number; b: number },
  replacement: Channels | null,
  label: string,
  after: AfterEdit = {},
): Promise<boolean> {
  if (!isStillOpen(ch)) return false;
  const began = performance.now();
  let busy: ReturnType<typeof showBusy> | null = null;
  try {
    const spliced = await spliceAudio(a, b, replacement, (fraction) => {
      if (!busy && fraction < 0.5 && performance.now() - began > BUSY_AFTER_MS) busy = showBusy(label);
      busy?.progress(fraction);
    });
    if (!isStillOpen(ch)) return false;
    const end = a + (replacement?.[0]?.length ?? 0);
    const sel = after.sel === undefined ? (end > a ? { a, b: end } : null) : after.sel;
    commitEdit(spliced, label, sel, after.cursor ?? a);
    return true;
  } finally {
    (busy as ReturnType<typeof showBusy> | null)?.close();
  }
}
