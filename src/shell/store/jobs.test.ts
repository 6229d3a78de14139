/*
 * Runs `storeJobs.putPart` against a fake IndexedDB whose transactions fail on commit. The errors
 * pass through `transact`, which picks the one to report, and `putPart` turns a lack of room into
 * `fits: false` but passes other errors on.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { storeJobs } from './jobs';

/** A change that fails: with the errors of its requests, and with its own. */
function failing(requests: readonly DOMException[], error: DOMException) {
  const transaction = {
    error,
    objectStore: () => ({ put: () => ({}) }),
    onerror: (_: object) => {},
    onabort: () => {},
    // `transact` replaces the handlers before it commits, so the microtask calls its handlers and
    // not these empty ones.
    commit: () =>
      queueMicrotask(() => {
        for (const one of requests) transaction.onerror({ target: { error: one } });
        transaction.onabort();
      }),
  };
  return transaction;
}

afterEach(() => vi.unstubAllGlobals());

test('that there is no room for a part is known from every browser, and its buffer comes back', async () => {
  const full = new DOMException('', 'QuotaExceededError');
  const aborted = new DOMException('A request was aborted.', 'AbortError');
  const broken = new DOMException('Internal error.', 'UnknownError');
  let next = failing([], full);
  // The opened connection is kept between calls, so `transaction` reads `next` anew each time;
  // `contains` answers true to keep the database from being reopened at a higher version.
  const result = { objectStoreNames: { contains: () => true }, transaction: () => next };
  const opening = { result, onsuccess() {} };
  vi.stubGlobal('indexedDB', {
    open() {
      queueMicrotask(() => opening.onsuccess());
      return opening;
    },
  });
  const put = () => storeJobs.putPart({ at: 'a', buffer: new ArrayBuffer(8), size: 4 });
  const noRoom = { fits: false, buffer: new ArrayBuffer(8) };
  // No request reports an error here, so the transaction's own one decides.
  expect(await put()).toEqual(noRoom);
  // As Firefox tells it.
  next = failing([aborted, full], aborted);
  expect(await put()).toEqual(noRoom);
  // The first error that isn't an `AbortError` is kept as the cause, and this one doesn't mean a
  // lack of room.
  next = failing([broken, aborted], broken);
  await expect(put()).rejects.toBe(broken);
});
