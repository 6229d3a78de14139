/** The system's own way to close what lies over a page: the Back button or gesture of a phone. */
import type { Close } from '../base';

interface Watcher {
  onclose: (() => void) | null;
  destroy(): void;
}

/** Runs at the first such wish, which then doesn't leave the view. Escape is heard by whoever is open. */
export function onCloseRequest(run: () => void): Close {
  const { CloseWatcher } = globalThis as { CloseWatcher?: new () => Watcher };
  if (!CloseWatcher) return () => {};
  const watcher = new CloseWatcher();
  watcher.onclose = run;
  return () => watcher.destroy();
}
