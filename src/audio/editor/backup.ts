/** Keeps the clip in the store, so that a later visit can go on with it. */
import { listen, Store, showToast } from '../../shell';
import { channelBytes } from '../dsp';
import { scheduleSave } from './operations';
import { A } from './state';

const MAX_BYTES = 420 * 1024 ** 2;
const QUIET_MS = 1200;
const WARN_AFTER_MS = 2500;
const CHANNEL = 'velmoran-audio-backup';

/** The last backup failed, or the clip is too long for one, or another tab has put its own clip there. */
let backupFailed = false;
let timer: ReturnType<typeof setTimeout> | undefined;
/** Rises with each change that is to be backed up, and when that isn't wanted any more. */
let change = 0;
let savedChange = 0;
/** The store has room for one clip: the tabs tell each other when they put theirs there. */
let otherTabs: BroadcastChannel | null = null;

/** Whether the last backup failed: then only the user's own file keeps the clip. */
export function saveState(): boolean {
  return backupFailed;
}

/** For a room that keeps the clip in its own way: how that went. */
export function noteBackup(saved: boolean): void {
  backupFailed = !saved;
  if (saved) savedChange = change;
}

/** Gives up what was going to be saved, and what is being saved. */
export function cancelBackup(): void {
  clearTimeout(timer);
  savedChange = ++change;
}

/** Whether leaving now would lose edits. */
export function hasUnsavedEdits(): boolean {
  return A.ch !== null && A.dirty && !A.isExample && (backupFailed || savedChange !== change);
}

async function write(): Promise<void> {
  clearTimeout(timer);
  const { ch, sr, markers, mnames, name, len } = A;
  if (!ch) return;
  const mine = change;
  try {
    await Store.put('audio', { ch, sr, markers, mnames });
    // The editor was emptied meanwhile, and its backup with it.
    if (!A.ch) return;
    await Store.put('meta', { name, sr, len, nch: ch.length, at: Date.now() });
    savedChange = Math.max(savedChange, mine);
    backupFailed = false;
    otherTabs?.postMessage(null);
  } catch {
    backupFailed = true;
  }
}

/** Saves what is still waiting, before another clip takes the editor. */
export function flushBackup(): void {
  if (A.ch && !A.isExample && savedChange !== change && channelBytes(A.ch) <= MAX_BYTES) void write();
}

export function installBackup(): void {
  scheduleSave.provide(() => {
    clearTimeout(timer);
    if (!A.ch || A.isExample) return;
    change++;
    if (channelBytes(A.ch) <= MAX_BYTES) {
      timer = setTimeout(write, QUIET_MS);
      return;
    }
    backupFailed = true;
    if (A.saveWarned) return;
    A.saveWarned = true;
    const text =
      'This recording is very long, so it is not backed up in the browser. Export it to keep your edits.';
    setTimeout(() => showToast(text), WARN_AFTER_MS);
  });

  otherTabs = new BroadcastChannel(CHANNEL);
  listen(otherTabs, 'message', () => {
    if (A.ch && !A.isExample) backupFailed = true;
  });
  // A tab that is put away may be closed without another word.
  listen(document, 'visibilitychange', () => {
    if (document.hidden) flushBackup();
  });
}
