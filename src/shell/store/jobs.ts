/** What the store's worker does; the page does the same work itself when it can't have the worker. */
import { buffersOf, transfer } from '../worker-jobs';
import { type ReadRecord, readRecord } from './database';
import { takeApart } from './parts';

export const storeJobs = {
  /** Makes a blob of a buffer's first bytes and gives the buffer back, to be filled again. */
  blob({ buffer, size }: { buffer: ArrayBuffer; size: number }): { blob: Blob; buffer: ArrayBuffer } {
    return transfer({ blob: new Blob([new Uint8Array(buffer, 0, size)]), buffer }, [buffer]);
  },

  async read(key: string): Promise<ReadRecord> {
    const read = await readRecord(key);
    const arrays = takeApart(read.value).parts.flatMap(({ data }) =>
      data instanceof Blob ? [] : [ArrayBuffer.isView(data) ? data : new Uint8Array(data)],
    );
    return transfer(read, buffersOf(arrays));
  },
};
