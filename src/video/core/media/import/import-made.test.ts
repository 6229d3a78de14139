/*
 * Checks that `importMade` releases what it read if the signal aborts during the read, and
 * otherwise leaves it alone.
 */
import { expect, it, vi } from 'vitest';
import { importMedia } from '../../operations';
import type { MediaRecord } from '../../types';
import { importMade } from './import-made';

it('lets go of a file when its job is cancelled while it is read', async () => {
  const released = vi.spyOn(URL, 'revokeObjectURL');
  const job = new AbortController();
  importMedia.provide(async (file) => {
    // Aborts from inside the reader, so the signal changes while `importMade` is still waiting for
    // the record.
    if (file.name === 'cancelled') job.abort(new Error('cancel'));
    return { url: URL.createObjectURL(file) } as MediaRecord;
  });
  const { url } = await importMade(new File(['sound'], 'wanted'), job.signal);
  expect(released).not.toHaveBeenCalled();
  await expect(importMade(new File(['sound'], 'cancelled'), job.signal)).rejects.toThrow('cancel');
  expect(released).toHaveBeenCalledOnce();
  // The first record was handed over, so its address must outlive the later cancel.
  expect(released).not.toHaveBeenCalledWith(url);
});
