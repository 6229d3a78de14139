/** Work is saved shortly after the last change, so that a burst of changes costs one save. */

const QUIET_MS = 1500;
/** Somebody who never pauses is saved all the same: what a lost page could cost must not grow. */
const LONGEST_MS = 3000;

export interface Autosave {
  /** Called after each change. */
  soon(): void;
  /** Saves what waits without more delay: the page may be closing. */
  now(): void;
  cancel(): void;
  /** Whether a change waits to be saved. */
  isDue(): boolean;
  /** How many changes there have been. */
  changes(): number;
}

/**
 * `save` tells the user itself when it fails; the next change tries again. While `isHeld`, something else lies in the
 * editor's place, and the save waits.
 */
export function autosave(save: () => Promise<unknown>, isHeld: () => boolean = () => false): Autosave {
  let timer: ReturnType<typeof setTimeout> | undefined;
  /** When the first change came that isn't saved yet. Not by the clock, which may be set back. */
  let since = 0;
  let changes = 0;

  const isDue = () => timer !== undefined;
  const cancel = () => {
    clearTimeout(timer);
    timer = undefined;
  };
  const wait = () => {
    const at = performance.now();
    if (!isDue()) since = at;
    clearTimeout(timer);
    timer = setTimeout(now, Math.min(QUIET_MS, Math.max(0, since + LONGEST_MS - at)));
  };
  const soon = () => {
    changes++;
    wait();
  };
  const now = () => {
    if (!isDue()) return;
    cancel();
    if (isHeld()) wait();
    else save().catch(() => {});
  };
  return { soon, now, cancel, isDue, changes: () => changes };
}
