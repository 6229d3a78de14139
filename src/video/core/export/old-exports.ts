/** What exports leave in the browser's storage until their download has ended. */

/** What their files are called there, with a number. */
export const PREFIX = 'velmoran-export-';

/**
 * Removes what earlier exports left in the browser's storage, if they are as old as this; one that still grows can't
 * be removed.
 */
export async function clearOldExports(root: FileSystemDirectoryHandle, age = 0): Promise<void> {
  for await (const [name, entry] of root.entries()) {
    if (!name.startsWith(PREFIX) || entry.kind !== 'file') continue;
    const isOld = async () => Date.now() - (await (entry as FileSystemFileHandle).getFile()).lastModified > age;
    if (age === 0 || (await isOld())) await root.removeEntry(name).catch(() => {});
  }
}

/** Nothing tells when a download has ended. After an hour it has, also one from another tab. */
const DOWNLOADED_MS = 3_600_000;

/** Frees the room of exports that were downloaded long ago, without waiting for the next one. */
export async function clearDownloadedExports(): Promise<void> {
  try {
    await clearOldExports(await navigator.storage.getDirectory(), DOWNLOADED_MS);
  } catch {
    // Without such a storage there is nothing in it.
  }
}
