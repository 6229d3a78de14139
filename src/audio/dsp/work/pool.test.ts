/*
 * Checks how `runJob` falls back to the page's own thread, using fake `Worker` classes.
 */
import { afterEach, expect, test, vi } from 'vitest';

afterEach(() => {
  vi.unstubAllGlobals();
  vi.resetModules();
});

/** A fresh pool, as each page has one, whose threads behave like this. */
async function poolWith(thread: new () => object) {
  // A failure is remembered in a variable of the module, so only a newly imported pool starts
  // without it.
  vi.resetModules();
  vi.stubGlobal('Worker', thread);
  vi.stubGlobal('navigator', { hardwareConcurrency: 4 });
  return import('./pool');
}

const work = (pool: typeof import('./pool')) => pool.runJob('silence', 3);

test('when a thread breaks down its work fails once, and from then on the page does it itself', async () => {
  const pool = await poolWith(
    class {
      onerror?: (event: object) => void;
      postMessage() {
        setTimeout(() => this.onerror?.({ preventDefault() {}, message: 'out of memory' }));
      }
      terminate() {}
    },
  );
  await expect(work(pool)).rejects.toThrow('processing failed');
  // `failed` is set by now, so no thread is asked.
  await expect(work(pool)).resolves.toEqual(new Float32Array(3));
  expect(pool.threads()).toBe(1);
});

test('where no thread can be started, the page does the work at once', async () => {
  const pool = await poolWith(
    class {
      constructor() {
        throw new Error('not allowed');
      }
    },
  );
  // The throwing constructor becomes "no-thread", after which even the first call is done here
  // instead of failing.
  await expect(work(pool)).resolves.toEqual(new Float32Array(3));
});
