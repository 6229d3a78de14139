/** The project is saved shortly after the last change, so that a burst of changes costs one save. */
import { projSaveNow, vNewProject } from '../operations';
import { VX } from '../vx';

const QUIET_MS = 1500;
/** Somebody who never pauses is saved all the same: what a lost page could cost must not grow. */
const LONGEST_MS = 3000;

let timer: ReturnType<typeof setTimeout> | undefined;
/** When the first change came that isn't saved yet. Not by the clock, which may be set back. */
let since = 0;

export function cancelAutosave(): void {
  clearTimeout(timer);
  timer = undefined;
}

/** Whether a change waits to be saved. */
export function isSaveDue(): boolean {
  return timer !== undefined;
}

export function vSaveSoon(): void {
  const now = performance.now();
  if (!isSaveDue()) since = now;
  clearTimeout(timer);
  timer = setTimeout(save, Math.min(QUIET_MS, Math.max(0, since + LONGEST_MS - now)));
}

async function save(): Promise<void> {
  timer = undefined;
  // Something else lies in the project for the moment: wait until it is back.
  if (VX.swapped) {
    vSaveSoon();
    return;
  }
  try {
    // What was made before the last project was there gets its place when that is found.
    if (!VX.pid) await VX.loadP;
    if (VX.pid) await projSaveNow();
    else await vNewProject(VX.pname, true);
  } catch {
    // The store has told the user; the next change tries again.
  }
}
