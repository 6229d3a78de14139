/*
 * Tests the page's store for large values from both ends: through `Store` as the program uses it,
 * and through `indexedDB` itself, where `keys` shows how many entries a record takes. Large data
 * lies in pieces under keys of their own, so comparing the keys before and after a save tells what
 * was written anew. Other tests change the database behind the store's back, from a second tab, a
 * closing page or a failing open, and ask that a read gives a whole value or none.
 */
import type { Page } from '@playwright/test';
import type { Store as ShellStore } from '../src/shell';
import { expect, test } from './kit';

declare const __velmoran: { Store: typeof ShellStore };

/** The keys of the database, in their order. */
const keys = (page: Page) =>
  page.evaluate(
    () =>
      new Promise<IDBValidKey[]>((resolve) => {
        // Opening without a version takes the database as it is, whatever its version.
        const opened = indexedDB.open('velmoran');
        opened.onsuccess = () => {
          const asked = opened.result.transaction('s').objectStore('s').getAllKeys();
          asked.onsuccess = () => {
            // A connection left open would hold up a later upgrade or deletion of the database.
            opened.result.close();
            resolve(asked.result);
          };
        };
      }),
  );

test('large records come back as they were, and only what changed is written again', async ({
  editor,
  page,
}) => {
  await editor.open();
  // What a page leaves that closes half-way.
  await page.evaluate(async () => {
    await __velmoran.Store.put('other', new Blob(['x']));
    const opened = indexedDB.open('velmoran');
    await new Promise((resolve) => {
      opened.onsuccess = resolve;
    });
    const change = opened.result.transaction('s', 'readwrite');
    // Leaves stray pieces for a record that is about to be written, one that is there already and
    // one that never existed; all three have to be cleared away.
    for (const key of ['audio', 'other', 'never stored']) {
      change.objectStore('s').put([new Blob(['lost'])], [key, 'lost']);
    }
    // The transaction's completion, not the success of a single request, says that the entries are
    // in.
    await new Promise((resolve) => {
      change.oncomplete = resolve;
    });
    opened.result.close();
  });
  const read = await page.evaluate(async () => {
    const { Store } = __velmoran;
    // More than a private window takes as one value.
    const long = new Float32Array(35_000_000);
    // All these values are multiples of 8, which a 32-bit float holds exactly up to 2^27, so they
    // can be compared without rounding even near 35 million.
    for (let i = 0; i < long.length; i += 1000) long[i] = i;
    const file = new File([new Uint8Array(2_000_000).fill(7)], 'Clip é.mov', { type: 'video/quicktime' });
    const around = new Uint8Array(3_000_000);
    // The same array is in three places, to be stored once and come back as one. The short view
    // covers 10 bytes of a buffer of 3 MB, and the undefined property has to keep its key.
    const record = {
      ch: [long, long],
      file,
      short: around.subarray(10, 20),
      deep: { list: [1, { long }] },
      none: undefined,
    };
    await Store.put('audio', record);
    // Keeps this very array for the second save, which runs in another `evaluate` call.
    Object.assign(window, { long });
    const back = (await Store.get('audio')) as typeof record;
    const inner = back.deep.list[1] as { long: Float32Array };
    /** Every sample that was set, and the length. */
    const isSame = (a: Float32Array | undefined, b: Float32Array) => {
      for (let i = 0; i < b.length; i += 1000) if (a?.[i] !== b[i]) return false;
      return a?.length === b.length;
    };
    return {
      type: back.ch[0]?.constructor.name,
      same: back.ch[0] === back.ch[1] && back.ch[0] === inner.long,
      equal: isSame(back.ch[0], long),
      file: [back.file.name, back.file.type, back.file.size, new Uint8Array(await back.file.arrayBuffer())[1]],
      short: back.short.buffer.byteLength,
      keys: Object.keys(back),
    };
  });
  // `short` is the size of the buffer behind the view: 10 means that the 3 MB around it weren't
  // stored along.
  expect(read).toEqual({
    type: 'Float32Array',
    same: true,
    equal: true,
    file: ['Clip é.mov', 'video/quicktime', 2_000_000, 7],
    short: 10,
    keys: ['ch', 'file', 'short', 'deep', 'none'],
  });

  const before = await keys(page);
  await page.evaluate(async () => {
    const { Store } = __velmoran;
    const record = (await Store.get('audio')) as { ch: Float32Array[]; file: File };
    // The page still has the array that it wrote, besides the one that it has read.
    const { long } = window as unknown as { long: Float32Array };
    // The array read back and the one first written are two objects with the same stored content,
    // and neither may be written again. Only the third is new, 2 MB in size.
    const ch = [record.ch[0], long, new Float32Array(500_000)];
    await Store.put('audio', { ch, file: record.file, name: 'x' });
  });
  const after = await keys(page);
  // Two records, two files, and 140 MB in five pieces.
  expect(before).toHaveLength(9);
  // Keys of pieces are arrays, so they're flattened to search inside them.
  expect(before.flat()).not.toContain('lost');
  // One more than before, for the new array. As all the old keys are still among them, nothing old
  // was moved to a new key.
  expect(after).toHaveLength(10);
  expect(after).toEqual(expect.arrayContaining(before));
  await page.evaluate(async () => {
    await __velmoran.Store.del('audio');
    await __velmoran.Store.del('other');
  });
  // Deleting a record has to take its pieces along.
  expect(await keys(page)).toEqual([]);
});

test('of an edited recording only what is new is written, and it comes back whole', async ({
  editor,
  page,
}) => {
  await editor.open();
  const read = await page.evaluate(async () => {
    const { Store } = __velmoran;
    const size = 20_000_000;
    const first = Float32Array.from({ length: size }, (_, i) => i);
    await Store.put('a', { ch: [first] });
    // Puts `put` in the place of samples `a` up to but not including `b`, and tells the store how
    // the new array comes from the old. Cutting 4,000,000 of 20,000,000 leaves 16,000,000; with
    // `a` equal to `b` it only inserts.
    const replace = (of: Float32Array, a: number, b: number, put: number[]) => {
      const made = new Float32Array(of.length - (b - a) + put.length);
      made.set(of.subarray(0, a));
      made.set(put, a);
      made.set(of.subarray(b), a + put.length);
      Store.noteEdit(made, of, a, b, put.length);
      return made;
    };
    let now = replace(first, 5_000_000, 9_000_000, []);
    // One save for two edits, and one for a third.
    now = replace(now, 4_999_999, 4_999_999, [-1, -2]);
    // The array between the two edits was never stored, so the store has to follow both notes back
    // to `first`.
    await Store.put('a', { ch: [now] });
    now = replace(now, 12_000_000, 12_000_001, [-3]);
    await Store.put('a', { ch: [now] });
    const { ch } = (await Store.get('a')) as { ch: Float32Array[] };
    return [ch[0]!.length, ch[0]!.findIndex((value, i) => value !== now[i])];
  });
  // Two samples were inserted and one was swapped for another, hence 16,000,002. The -1 says that
  // no sample differs.
  expect(read).toEqual([16_000_002, -1]);
  // The record, the first one's three pieces, and two small ones.
  expect(await keys(page)).toHaveLength(6);
});

test('calls of one key keep their order, and a value is stored as it was at the call', async ({
  editor,
  page,
}) => {
  await editor.open();
  const found = await page.evaluate(async () => {
    const { Store } = __velmoran;
    const record = { n: 1, big: new Uint8Array(4_000_000) };
    const first = Store.put('a', record);
    // Changed right after the call, without waiting: `between` must still find 1, so the value has
    // to be taken during the call itself.
    record.n = 2;
    const between = Store.get('a');
    const second = Store.put('a', { n: 3 });
    const third = Store.put('a', { n: 4 });
    const last = Store.get('a');
    await Promise.all([first, second, third]);
    // A key that was never written gives undefined and not an error.
    return [((await between) as typeof record).n, await last, await Store.get('never written')];
  });
  expect(found).toEqual([1, { n: 4 }, undefined]);
});

test('a page whose worker has left the site goes on storing', async ({ editor, page }) => {
  editor.expectError(/ERR_FAILED/);
  await page.route('**/store-worker*', (route) => route.abort());
  await editor.open();
  const found = await page.evaluate(async () => {
    const { Store } = __velmoran;
    const all = [Store.get('a'), Store.put('b', { big: new Uint8Array(2_000_000) }), Store.get('c')];
    return Promise.all(all);
  });
  // The results are in the order of the calls: a read of nothing gives undefined, and a write
  // gives its key.
  expect(found).toEqual([undefined, 'b', undefined]);
});

test('a failed write leaves the old value whole and tells the user', async ({ editor, page }) => {
  await editor.open();
  const found = await page.evaluate(async () => {
    const { Store } = __velmoran;
    await Store.put('a', { big: new Uint8Array(2_000_000).fill(5) });
    // Shared memory can't be cloned into a database, so this write is refused although its large
    // array could be stored. That array differs from the old one in length and content, so a
    // half-done write would show below.
    const outcome = await Store.put('a', {
      big: new Uint8Array(3_000_000),
      shared: new SharedArrayBuffer(8),
    }).then(
      () => 'stored',
      (error: Error) => error.name,
    );
    const { big } = (await Store.get('a')) as { big: Uint8Array };
    return [outcome, big.length, big[1_999_999]];
  });
  expect(found).toEqual(['DataCloneError', 2_000_000, 5]);
});

test('records of other releases and changes by other tabs are taken as they come', async ({
  editor,
  page,
  context,
}) => {
  await editor.open();
  const put = (on: Page, fill: number) =>
    on.evaluate(async (value) => {
      const scope = window as unknown as { mine?: Uint8Array };
      // Each page makes its array once and stores the same object every time, while the random
      // number makes the record differ.
      scope.mine ??= new Uint8Array(2_000_000).fill(value);
      await __velmoran.Store.put('a', { mine: scope.mine, at: Math.random() });
    }, fill);
  const firstByte = (on: Page) =>
    on.evaluate(async () => ((await __velmoran.Store.get('a')) as { mine: Uint8Array }).mine[0]);
  await put(page, 1);
  const other = await context.newPage();
  await other.goto('/');
  await put(other, 2);
  expect(await firstByte(page)).toBe(2);
  // The other tab's record has replaced this page's, so the page can't count on the pieces that it
  // wrote the first time.
  await put(page, 1);
  expect(await firstByte(other)).toBe(1);

  // Another tab upgrades the database, with a record that rests in one piece, then deletes it.
  await other.evaluate(async () => {
    const done = (request: IDBRequest) =>
      new Promise((resolve, reject) => {
        request.onsuccess = resolve;
        request.onerror = reject;
      });
    // A higher version can't be opened while older connections remain, so this wait ends only if
    // the store lets go of its own in both tabs.
    const opened = indexedDB.open('velmoran', 7);
    await done(opened);
    await done(
      opened.result
        .transaction('s', 'readwrite')
        .objectStore('s')
        .put({ mine: new Uint8Array(2_000_000).fill(9) }, 'a'),
    );
    opened.result.close();
  });
  expect(await firstByte(page)).toBe(9);
  await other.evaluate(
    () =>
      new Promise((resolve) => {
        indexedDB.deleteDatabase('velmoran').onsuccess = resolve;
      }),
  );
  // With the database deleted, a read has to find nothing, and the next write has to make it
  // again, with all the data of an array that this page had stored before.
  expect(await page.evaluate(() => __velmoran.Store.get('a'))).toBe(undefined);
  await put(page, 1);
  expect(await firstByte(other)).toBe(1);
});

test('what another tab has only looked at is not written anew', async ({ editor, page, context }) => {
  await editor.open();
  const put = () =>
    page.evaluate(async () => {
      const scope = window as unknown as { sound?: Float32Array };
      scope.sound ??= new Float32Array(1_000_000);
      await __velmoran.Store.put('a', { sound: scope.sound, at: Math.random() });
    });
  await put();
  const before = await keys(page);
  const other = await context.newPage();
  await other.goto('/');
  await other.evaluate(async () => {
    // Reading and putting back the same record is the least that a tab does when it merely opens a
    // project.
    const { Store } = __velmoran;
    await Store.put('a', await Store.get('a'));
  });
  await put();
  // Equal keys mean that the sound is still in the pieces of the first save, though the record was
  // written twice more.
  expect(await keys(page)).toEqual(before);
});

test('a write that the end of the page may cut off leaves a whole record', async ({ editor, page }) => {
  await editor.open();
  await page.evaluate(async () => {
    const picture = new Blob([new Uint8Array(2_000_000)], { type: 'image/png' });
    await __velmoran.Store.put('design', { picture, name: 'before' });
  });
  await page.reload();
  // This page has only read so far.
  await page.evaluate(async () => {
    const record = (await __velmoran.Store.get('design')) as object;
    // Requests to open it are answered in their order.
    await new Promise((resolve) => {
      const opened = indexedDB.open('velmoran');
      opened.onsuccess = () => resolve(opened.result.close());
    });
    // A page that is closing can't wait for the promise, so the write may or may not get through.
    addEventListener('pagehide', () => void __velmoran.Store.put('design', { ...record, name: 'after' }));
  });
  await page.reload();
  // Either name will do, but the picture has to be whole with both. Its bytes are read as well,
  // because a Blob can give its size while its data is gone.
  const record = await page.evaluate(async () => {
    const { picture, name } = (await __velmoran.Store.get('design')) as { picture: Blob; name: string };
    return [name, picture.size, (await picture.arrayBuffer()).byteLength];
  });
  // A busy browser now and then drops what a page asked for as it closed. Projects keep their last edits besides.
  expect(record).toEqual([expect.stringMatching(/^(before|after)$/), 2_000_000, 2_000_000]);
});

test('a database that can’t be opened for a moment is tried again', async ({ editor, page }) => {
  await page.addInitScript(() => {
    const open = indexedDB.open.bind(indexedDB);
    Object.assign(globalThis, { isBroken: true });
    indexedDB.open = (...name) => {
      if (!(globalThis as unknown as { isBroken: boolean }).isBroken) return open(...name);
      const request = { error: new DOMException('Internal error', 'UnknownError') } as IDBOpenDBRequest;
      // The error comes in a later task, as with a real request, so that the caller has time to
      // set `onerror` on what it was given.
      setTimeout(() => request.onerror?.(new Event('error')));
      return request;
    };
  });
  await editor.open();
  const put = () => page.evaluate(() => __velmoran.Store.put('key', 1).catch(({ name }) => name));
  expect(await put()).toBe('UnknownError');
  await page.evaluate(() => Object.assign(globalThis, { isBroken: false }));
  // The page wasn't reloaded, so the failed attempt to open must not have been kept.
  expect(await put()).toBe('key');
});

test('storing the same long recording again and again leaves the browser its room', async ({
  editor,
  page,
}) => {
  await editor.open();
  // A private window holds 2 GB of files in all, those that nobody needs any more included.
  await page.evaluate(async () => {
    // Each round stores 32 · 1024² floats of 4 bytes, about 134 MB; seventeen come to some 2.28
    // GB, more than fits unless the pieces of earlier rounds are given up.
    for (let i = 0; i < 17; i++) {
      await __velmoran.Store.put('audio', { ch: [new Float32Array(32 * 1024 ** 2).fill(i)] });
    }
  });
  const read = await page.evaluate(async () => {
    const { ch } = (await __velmoran.Store.get('audio')) as { ch: Float32Array[] };
    return ch[0]!.at(-1);
  });
  // The last round filled the array with 16, so the newest save is the one that remained.
  expect(read).toBe(16);
});
