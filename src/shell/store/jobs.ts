/** What the store's worker does; the page does the same work itself when it can't have the worker. */
import { isNoRoom, isReadable } from '../../base';
import { buffersOf, transfer } from '../worker-jobs';
import { type ReadRecord, readRecord, transact } from './database';
import { takeApart } from './parts';

export const storeJobs = {
  /**
   * Stores a buffer's first bytes as a part, and gives the buffer back, to be filled again. Answers whether there was
   * room for them.
   */
  async putPart({ at, buffer, size }: { at: IDBValidKey; buffer: ArrayBuffer; size: number }) {
    const part = new Blob([new Uint8Array(buffer, 0, size)]);
    // Stored, one without room would look like any other until somebody needs it.
    let fits = await isReadable(part);
    if (fits) {
      await transact('readwrite', (objects) => [objects.put([part], at)]).catch((error: unknown) => {
        if (!isNoRoom(error)) throw error;
        fits = false;
      });
    }
    return transfer({ fits, buffer }, [buffer]);
  },

  async read({ key, longest }: { key: string; longest: number }): Promise<ReadRecord | null> {
    const read = await readRecord(key, longest);
    if (!read) return null;
    const arrays = takeApart(read.value).parts.flatMap(({ data }) =>
      data instanceof Blob ? [] : [ArrayBuffer.isView(data) ? data : new Uint8Array(data)],
    );
    return transfer(read, buffersOf(arrays));
  },
};
