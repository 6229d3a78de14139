/** The project is saved shortly after the last change, so that a burst of changes costs one save. */
import { projSaveNow, vNewProject } from '../operations';
import { VX } from '../vx';

const QUIET_MS = 1500;

let timer: ReturnType<typeof setTimeout> | undefined;

export function cancelAutosave(): void {
  clearTimeout(timer);
  timer = undefined;
}

/** Whether a change waits to be saved. */
export function isSaveDue(): boolean {
  return timer !== undefined;
}

export function vSaveSoon(): void {
  cancelAutosave();
  timer = setTimeout(save, QUIET_MS);
}

async function save(): Promise<void> {
  timer = undefined;
  // Something else lies in the project for the moment: wait until it is back.
  if (VX.swapped) {
    vSaveSoon();
    return;
  }
  try {
    if (VX.pid) await projSaveNow();
    else await vNewProject(VX.pname, true);
  } catch {
    // The store has told the user; the next change tries again.
  }
}
