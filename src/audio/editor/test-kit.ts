/** For tests of rooms that use the clip: the editor without its view, and what people do in it. */
import { installClip } from './clip';
import { installHistory } from './history';
import { render, scheduleSave, updateUI } from './operations';

export { replaceRange } from './edit';
export { redo, undo } from './history';

/** Needs `happy-dom`. */
export function installEditor(): void {
  for (const idle of [updateUI, scheduleSave, render]) idle.provide(() => {});
  installClip();
  installHistory();
}
