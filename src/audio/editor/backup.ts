/** Keeps the clip in the store, so that a later visit can go on with it. */
import { Store, showToast } from '../../shell';
import { channelBytes } from './clip';
import { scheduleSave } from './operations';
import { A } from './state';

const MAX_BYTES = 420 * 1024 ** 2;
const QUIET_MS = 1200;
const WARN_AFTER_MS = 2500;

/** The last backup of the clip failed, or it is too long for one. */
let backupFailed = false;
let timer: ReturnType<typeof setTimeout> | undefined;

/** Whether the last backup failed: then only the user's own file keeps the clip. */
export function saveState(): boolean {
  return backupFailed;
}

export function cancelBackup(): void {
  clearTimeout(timer);
}

async function save(): Promise<void> {
  const { ch, sr, markers, mnames, name, len } = A;
  if (!ch) return;
  try {
    await Store.put('audio', { ch, sr, markers, mnames });
    await Store.put('meta', { name, sr, len, nch: ch.length, at: Date.now() });
    backupFailed = false;
  } catch {
    backupFailed = true;
  }
}

export function installBackup(): void {
  scheduleSave.provide(() => {
    clearTimeout(timer);
    if (!A.ch || A.isExample) return;
    if (channelBytes(A.ch) > MAX_BYTES) {
      backupFailed = true;
      if (A.saveWarned) return;
      A.saveWarned = true;
      setTimeout(
        () =>
          showToast(
            'This recording is very long, so it is not backed up in the browser. Export it to keep your edits.',
          ),
        WARN_AFTER_MS,
      );
      return;
    }
    timer = setTimeout(save, QUIET_MS);
  });
}
