/** Where a growing file lies: on the user's disk, in the browser's own storage, or in memory when it is small. */
import { cancelled } from '../../../shell';

export interface Destination {
  /** None for a file that grows in memory. Only `finish` and `abandon` may close it. */
  writable: FileSystemWritableFileStream | null;
  /** The finished file; `null` when the user has it already. */
  finish(written: ArrayBuffer | null): Promise<Blob | null>;
  /** Leaves nothing behind. */
  abandon(): Promise<void>;
}

/** Larger ones would fill the page's memory. */
const LARGEST_IN_MEMORY = 200 * 1024 * 1024;
const PREFIX = 'velmoran-export-';

/** Asks where to save. Must come first, while the press that led here still counts. */
export async function chooseFile(name: string): Promise<Destination | null> {
  if (!('showSaveFilePicker' in window)) return null;
  const pick = window.showSaveFilePicker as (options: object) => Promise<FileSystemFileHandle>;
  let handle: FileSystemFileHandle & { remove?(): Promise<void> };
  let writable: FileSystemWritableFileStream;
  let isNew: boolean;
  try {
    const types = [{ description: 'MP4 video', accept: { 'video/mp4': ['.mp4'] } }];
    handle = await pick({ suggestedName: `${name}.mp4`, types });
    isNew = (await handle.getFile()).size === 0;
    writable = await handle.createWritable();
  } catch (error) {
    if (error instanceof DOMException && error.name === 'AbortError') throw cancelled();
    // No picker for this page, or a place that can't be written to: the file is downloaded instead.
    return null;
  }
  return {
    writable,
    async finish() {
      await writable.close();
      return null;
    },
    async abandon() {
      await writable.abort().catch(() => {});
      if (isNew) await handle.remove?.().catch(() => {});
    },
  };
}

/** Removes what earlier exports left in the browser's storage; one that still grows can't be removed. */
async function clearOldExports(root: FileSystemDirectoryHandle): Promise<void> {
  for await (const name of root.keys()) {
    if (name.startsWith(PREFIX)) await root.removeEntry(name).catch(() => {});
  }
}

export async function growFile(type: string, expectedBytes: number): Promise<Destination> {
  const inMemory: Destination = {
    writable: null,
    finish: async (written) => new Blob(written ? [written] : [], { type }),
    abandon: async () => {},
  };
  if (expectedBytes <= LARGEST_IN_MEMORY) return inMemory;
  try {
    const root = await navigator.storage.getDirectory();
    await clearOldExports(root);
    const name = PREFIX + crypto.randomUUID();
    const handle = await root.getFileHandle(name, { create: true });
    const writable = await handle.createWritable();
    return {
      writable,
      async finish() {
        await writable.close();
        return new Blob([await handle.getFile()], { type });
      },
      async abandon() {
        await writable.abort().catch(() => {});
        await root.removeEntry(name).catch(() => {});
      },
    };
  } catch {
    return inMemory;
  }
}
