/** Files that the system hands to the installed program: opened with it, or shared to it from another app. */
import { jobsEnded } from './busy';
import { openFiles } from './files-in';
import { showToast } from './toast';

const SHARED = 'velmoran-share';

interface LaunchQueue {
  setConsumer(consumer: (launch: { files?: readonly FileSystemFileHandle[] }) => void): void;
}

export async function openHandedFiles(files: readonly (File | null)[]): Promise<boolean> {
  return openFiles(files, 'handed');
}

function takeLaunches(): void {
  const queue = (window as unknown as { launchQueue?: LaunchQueue }).launchQueue;
  queue?.setConsumer(async ({ files = [] }) => {
    const given = await Promise.all(files.map((handle) => handle.getFile().catch(() => null)));
    // The job reads what the editor holds, which must not change under it.
    await jobsEnded();
    await openHandedFiles(given);
  });
}

/** A shared file leaves the cache, and the address its word of it, only when an editor has the file. */
async function takeSharedFiles(): Promise<void> {
  if (new URLSearchParams(location.search).get('shared') !== '1' || !('caches' in window)) return;
  const store = await caches.open(SHARED);
  const entries = await store.keys();
  const files = await Promise.all(
    entries.map(async (entry) => {
      const stored = await store.match(entry);
      if (!stored) return null;
      const body = await stored.blob();
      return new File([body], nameOf(stored), { type: body.type });
    }),
  );
  const isEmpty = files.every((file) => file === null);
  if (isEmpty) showToast('Nothing was shared. Try sharing the file again.');
  else if (!(await openHandedFiles(files))) return;
  for (const entry of entries) await store.delete(entry);
  history.replaceState(null, '', location.pathname + location.hash);
}

function nameOf(stored: Response): string {
  const name = stored.headers.get('X-Name');
  try {
    return name ? decodeURIComponent(name) : 'Shared file';
  } catch {
    return 'Shared file';
  }
}

/** Begins when the first view shows. */
export function startHandedFiles(): void {
  takeLaunches();
  // What couldn't be read stays in the cache.
  takeSharedFiles().catch(() => {});
}
