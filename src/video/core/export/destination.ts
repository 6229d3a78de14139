/** Where a growing file lies: on the user's disk, in the browser's own storage, or in memory when it is small. */
import { cancelled, waitMs } from '../../../shell';
import { clearOldExports, PREFIX } from './old-exports';

export interface Piece {
  type: 'write';
  position: number;
  data: Uint8Array<ArrayBuffer>;
}

export interface Destination {
  /** Pieces follow each other; later ones may take the place of what was written before. */
  write(piece: Piece): Promise<void> | void;
  /** The finished file; `null` when the user has it already. */
  finish(): Promise<Blob | null>;
  /** Leaves nothing behind. */
  abandon(): Promise<void>;
}

/** Larger ones would fill the page's memory. */
const LARGEST_IN_MEMORY = 200 * 1024 * 1024;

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
    write: (piece) => writable.write(piece),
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

/** Bytes that are handed to the browser at once: less makes many calls, more stops the page. */
const PIECE = 1024 * 1024;

/** The browser keeps the pieces as they come, so that the finished file is there at once and never twice. */
export function growInMemory(type: string): Destination {
  const pieces: Blob[] = [];
  const changes: Piece[] = [];
  let newest: Piece['data'][] = [];
  let waiting = 0;
  let size = 0;
  const handOver = () => {
    pieces.push(new Blob(newest));
    newest = [];
    waiting = 0;
  };
  return {
    write(piece) {
      const { length } = piece.data;
      if (piece.position < size) {
        changes.push(piece);
        return;
      }
      newest.push(piece.data);
      size += length;
      waiting += length;
      if (waiting >= PIECE) handOver();
    },
    async finish() {
      handOver();
      let file = new Blob(pieces, { type });
      for (const { position, data } of changes) {
        file = new Blob([file.slice(0, position), data, file.slice(position + data.length)], { type });
      }
      return file;
    },
    abandon: async () => {},
  };
}

/** An "export" leaves the program at once; "media" is used on, in a project say. */
export type FileUse = 'export' | 'media';

const MEDIA_PREFIX = 'velmoran-media-';

/** Removes what closed pages have left: an open one holds a lock by the name of each of its files. */
async function clearOldMedia(root: FileSystemDirectoryHandle): Promise<void> {
  for await (const name of root.keys()) {
    if (!name.startsWith(MEDIA_PREFIX)) continue;
    await navigator.locks.request(name, { ifAvailable: true }, async (lock) => {
      if (lock) await root.removeEntry(name).catch(() => {});
    });
  }
}

/** Completes once the lock is held; it is let go of by what it answers, or with the page. */
function holdLock(name: string): Promise<() => void> {
  return new Promise((resolve) => {
    void navigator.locks.request(name, () => new Promise<void>((letGo) => resolve(letGo)));
  });
}

const FREED_WITHIN = 20;

/** A thread that is ended in the middle of its work goes on for two seconds, and holds its file. */
async function removeFreed(root: FileSystemDirectoryHandle, name: string): Promise<void> {
  for (let tries = 0; tries < FREED_WITHIN; tries++) {
    try {
      await root.removeEntry(name);
      return;
    } catch {
      await waitMs(500);
    }
  }
}

export interface DiskFile {
  handle: FileSystemFileHandle;
  remove(): Promise<void>;
}

/** A new file in the browser's own storage; none where there is no such storage. */
export async function diskFile(use: FileUse): Promise<DiskFile | null> {
  try {
    const root = await navigator.storage.getDirectory();
    const name = (use === 'media' ? MEDIA_PREFIX : PREFIX) + crypto.randomUUID();
    if (use === 'media') await clearOldMedia(root);
    const letGo = use === 'media' ? await holdLock(name) : () => {};
    const handle = await root.getFileHandle(name, { create: true });
    return {
      handle,
      async remove() {
        await removeFreed(root, name);
        letGo();
      },
    };
  } catch {
    return null;
  }
}

export async function growFile(
  type: string,
  expectedBytes: number,
  use: FileUse = 'export',
): Promise<Destination> {
  if (expectedBytes <= LARGEST_IN_MEMORY) return growInMemory(type);
  try {
    if (use === 'export') await clearOldExports(await navigator.storage.getDirectory());
    const file = await diskFile(use);
    if (!file) return growInMemory(type);
    const writable = await file.handle.createWritable();
    return {
      write: (piece) => writable.write(piece),
      async finish() {
        await writable.close();
        return new Blob([await file.handle.getFile()], { type });
      },
      async abandon() {
        await writable.abort().catch(() => {});
        await file.remove();
      },
    };
  } catch {
    return growInMemory(type);
  }
}
