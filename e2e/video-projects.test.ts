/*
 * Checks that video projects survive what happens to them: reloads, files that vanish, a second
 * tab, a full store, a crash, and transfer as a project file. The tests edit in the page, store
 * with save or let the editor do it, then reload or open another page and compare the short
 * summary from state. Pages of one browser context share their storage, while a new context starts
 * empty; the tests use this to tell what was stored from what a file brought along. Some reach
 * into the page's state or its database to bring about conditions that no button leads to.
 */
import { copyFileSync, mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import type { Page } from '@playwright/test';
import { zipMany } from '../src/shell/zip';
import type { MediaRecord } from '../src/video/core';
import { Editor, expect, media, read, test, viewReady, zipNames, zipRead } from './kit';
import { pageModule } from './kit/page-module';

interface Hook {
  VX: {
    v1: {
      out: number;
      mediaId: number;
      /**
       * The shifts aren't kept here: dx and dy are keys into series, where the numbers lie.
       */
      stab?: { on: boolean; t0: number; fps: number; dx: string; dy: string };
    }[];
    series: Map<string, Float32Array>;
    texts: { text: string }[];
    pname: string;
    pid: string;
    nextId: number;
    media: Map<number, MediaRecord>;
  };
  projSaveNow(): Promise<boolean>;
  vLoad(): Promise<void>;
  vOpenProject(id: string): Promise<boolean>;
  openDocument(name: string, document: object): Promise<boolean>;
  projIndex(): Promise<{ name: string; thumb?: string }[]>;
}

const state = () => {
  const { VX } = (globalThis as unknown as { __velmoran: Hook }).__velmoran;
  // Name, number of clips, and the titles joined by commas: a project with one clip and two titles
  // gives ['My video', 1, 'Your title,Your title'].
  return [VX.pname, VX.v1.length, VX.texts.map((item) => item.text).join()];
};

const save = (page: Page) =>
  page.evaluate(async () => {
    const { vLoad, projSaveNow } = (globalThis as unknown as { __velmoran: Hook }).__velmoran;
    // Waits for the stored project to be loaded, so that the save deals with that one. The result
    // tells whether the store took it.
    await vLoad();
    return projSaveNow();
  });
const titles = (count: number) => Array(count).fill('Your title').join();

async function addText(page: Page): Promise<void> {
  await page.locator('#vTextB').click();
  await page.getByRole('menuitem', { name: /^Plain text/ }).click();
}

test('a video is there again after a reload, and in another browser by its file', async ({
  editor,
  page,
  browser,
}) => {
  const clip = media('beach.mp4', '-f lavfi -i testsrc2=s=320x180:d=2:r=25 -c:v libx264 -pix_fmt yuv420p');
  await editor.open('video');
  await editor.pick(() => page.locator('#vAdd').click(), clip);
  await expect.poll(() => page.evaluate(state)).toEqual(['My video', 1, '']);
  await addText(page);
  await expect.poll(() => page.evaluate(state)).toEqual(['My video', 1, 'Your title']);

  await page.locator('#vProjName').click();
  await page.locator('.modal input').fill('Trip: “one”');
  await page.keyboard.press('Enter');
  await expect(page.locator('#vProjName')).toHaveText('Trip: “one”');
  expect(await save(page)).toBe(true);
  await editor.reload();
  await expect.poll(() => page.evaluate(state)).toEqual(['Trip: “one”', 1, 'Your title']);
  // Sooner than it is saved by itself.
  await addText(page);
  await editor.reload();
  await expect.poll(() => page.evaluate(state)).toEqual(['Trip: “one”', 1, 'Your title,Your title']);

  const shift = () => {
    const { VX } = (globalThis as unknown as { __velmoran: Hook }).__velmoran;
    // Gives undefined while the clip, its stabilisation or the series isn't there yet, so it can
    // be polled during loading.
    return VX.series.get(VX.v1[0]?.stab?.dx ?? '')?.at(-1);
  };
  await page.evaluate(() => {
    const { VX } = (globalThis as unknown as { __velmoran: Hook }).__velmoran;
    const id = `s-${'a'.repeat(32)}`;
    // 40,000 values of four bytes, stored apart from the clip, which only names them. Reading the
    // last one back shows that the series came through at full length.
    VX.series = new Map([[id, new Float32Array(40_000).fill(0.5)]]);
    VX.v1[0]!.stab = { on: true, t0: 0, fps: 20, dx: id, dy: id };
  });
  expect(await save(page)).toBe(true);
  await editor.reload();
  await expect.poll(() => page.evaluate(shift)).toBe(0.5);
  await page.locator('#vProjB').click();
  await page.getByRole('button', { name: 'More for Trip' }).click();
  const file = await editor.saved(() => page.getByText('Save as a project file').click());
  // The colon of the project's name is left out, as file names can't hold it on every system,
  // while the curly quotes stay.
  expect(file).toMatch(/Trip “one” \(Velmoran project\)\.zip$/);
  // The manifest comes first in the archive, then the media. Entries after these two aren't looked
  // at here.
  const [manifest, entry] = zipNames(file);
  expect([manifest, entry]).toEqual(['project.json', expect.stringMatching(/^media\/\d+-beach\.mp4$/)]);
  expect(JSON.parse(zipRead(file, 'project.json').toString())).toMatchObject({
    format: 'velmoran-project',
    version: 1,
  });

  // A new context shares no storage with the first, so what shows up there can only come from the
  // file.
  const other = await browser.newContext();
  const elsewhere = await other.newPage();
  await elsewhere.goto(page.url());
  await viewReady(elsewhere);
  await elsewhere.evaluate(() => (globalThis as unknown as { __velmoran: Hook }).__velmoran.vLoad());
  await new Editor(elsewhere, '').pick(() => elsewhere.locator('#vAdd').click(), file);
  await expect.poll(() => elsewhere.evaluate(state)).toEqual(['Trip: “one”', 1, 'Your title,Your title']);
  expect(await elsewhere.evaluate(shift)).toBe(0.5);
  await other.close();
});

test('a file that was moved before it was kept holds up nothing else', async ({ editor, page }) => {
  editor.expectError(/ERR_FILE_NOT_FOUND/);
  const clip = media('gone.mp4', '-f lavfi -i testsrc2=s=320x180:d=1:r=25 -c:v libx264 -pix_fmt yuv420p');
  // A copy in a folder of its own, so that it can be deleted without harm to the clip that is
  // added again later.
  const moved = join(mkdtempSync(join(tmpdir(), 'velmoran-')), 'gone.mp4');
  copyFileSync(clip, moved);
  await editor.open('video');
  await editor.pick(() => page.locator('#vAdd').click(), moved);
  await expect.poll(() => page.evaluate(state)).toEqual(['My video', 1, '']);
  // A picked file is a reference to the disk and not its contents. Deleted before the save, it can
  // no longer be read, yet the rest of the project must be stored.
  rmSync(dirname(moved), { recursive: true });
  await addText(page);
  expect(await save(page)).toBe(true);
  await expect(editor.toast()).toContainText("“gone” can't be kept here");
  // Left all the same.
  await page.reload();
  await viewReady(page);
  await expect.poll(() => page.evaluate(state)).toEqual(['My video', 1, titles(1)]);
  await expect(editor.toast()).toContainText('“gone” is missing');

  // Added again, it is back in its own clip, with all that was done to that.
  await editor.pick(() => page.locator('#vAdd').click(), clip);
  await expect(editor.toast()).toContainText('“gone” is back in place');
  // Still one clip with its title: the file was matched to the missing medium and not added as a
  // second clip.
  expect(await page.evaluate(state)).toEqual(['My video', 1, titles(1)]);
  await expect(page.locator('.vitem[data-kind=v1]')).toHaveAccessibleName(/^gone,/);
});

test('once a file is stored, only the copy in the store stays open', async ({ editor, page }) => {
  editor.expectError(/ERR_FILE_NOT_FOUND/);
  const clip = media('kept.mp4', '-f lavfi -i testsrc2=s=320x180:d=1:r=25 -c:v libx264 -pix_fmt yuv420p');
  await editor.open('video');
  const addresses = () =>
    page.evaluate(() => {
      const { VX } = (globalThis as unknown as { __velmoran: Hook }).__velmoran;
      return [...VX.media.values()].map(({ url }) => url).join();
    });
  // Fetching an object URL fails once it has been revoked, so success tells whether the page still
  // holds that file open.
  const isOpen = (url: string) =>
    page.evaluate(
      (address) =>
        fetch(address).then(
          () => true,
          () => false,
        ),
      url,
    );
  await editor.pick(() => page.locator('#vAdd').click(), clip);
  await expect.poll(addresses).not.toBe('');
  const imported = await addresses();
  expect(await isOpen(imported)).toBe(true);
  expect(await save(page)).toBe(true);
  // After the save the medium gets a new address for the stored copy, and only then may the old
  // one be given up. Hence the change is awaited before the old address is tried.
  await expect.poll(addresses).not.toBe(imported);
  await expect.poll(() => isOpen(imported)).toBe(false);
  expect(await isOpen(await addresses())).toBe(true);
});

/** What a camera that was held upright writes at the start of a photo. */
const HELD_UPRIGHT = Buffer.from(
  'ffe1002245786966000049492a0008000000010012010300010000000600000000000000',
  'hex',
);

test('a project opens with the pictures that its videos had on the timeline', async ({ editor, page }) => {
  const clip = media('beach.mp4', '-f lavfi -i testsrc2=s=320x180:d=6:r=25 -c:v libx264 -pix_fmt yuv420p');
  const strip = () =>
    page.evaluate(async () => {
      const { VX, vLoad } = (globalThis as unknown as { __velmoran: Hook }).__velmoran;
      // Waits for loading to end, so the pictures can be asked for straight after a reload.
      await vLoad();
      return [...VX.media.values()].map((one) => one.strip);
    });
  await editor.openClip(clip);
  await expect.poll(async () => (await strip())[0]?.length).toBe(4);
  const before = await strip();
  await addText(page);
  expect(await save(page)).toBe(true);
  await editor.reload();
  // Compared at once and not polled: the pictures have to be there when loading ends, equal to
  // those made at import.
  expect(await strip()).toEqual(before);
});

test('a project opens without decoding its photos, and those of older releases open too', async ({
  editor,
  page,
}) => {
  const lying = read(media('lying.jpg', '-f lavfi -i testsrc2=s=640x480:d=1 -frames:v 1'));
  // The first two bytes mark the start of a JPEG, and the block with the orientation has to follow
  // them directly. The picture stays 640×480 in the file but is shown as 480×640.
  const buffer = Buffer.concat([lying.subarray(0, 2), HELD_UPRIGHT, lying.subarray(2)]);
  const photos = ['a', 'b', 'c'].map((name) => ({ name: `${name}.jpg`, mimeType: 'image/jpeg', buffer }));
  await page.addInitScript(() => {
    const counted = Object.assign(globalThis, { photosRead: 0 });
    // Counts the decoders made for photos. An init script runs again with each page load, so the
    // count starts at 0 after a reload.
    globalThis.ImageDecoder = class extends ImageDecoder {
      constructor(init: ImageDecoderInit) {
        super(init);
        counted.photosRead++;
      }
    };
  });
  /** How many photos were read to know them; each one's size, that of its small picture, and whether it is at hand. */
  const known = () =>
    page.evaluate(async () => {
      const { VX, vLoad } = (globalThis as unknown as { __velmoran: Hook }).__velmoran;
      await vLoad();
      const list = [...VX.media.values()].map(async ({ width, height, thumb, bitmap }) => {
        const small = new Image();
        small.src = thumb ?? '';
        await small.decode();
        return [width, height, small.width, small.height, bitmap !== undefined];
      });
      const { photosRead } = globalThis as unknown as { photosRead: number };
      return [photosRead, ...(await Promise.all(list))];
    });
  // The small picture keeps the proportions of the upright photo: 480 / 640 × 120 = 90.
  const photo = (isDecoded: boolean) => [480, 640, 90, 120, isDecoded];
  await editor.open('video');
  await editor.pick(() => page.locator('#vAdd').click(), photos);
  // Only the first one shows.
  const expected = [photo(true), photo(false), photo(false)];
  await expect.poll(known).toEqual([3, ...expected]);
  expect(await save(page)).toBe(true);
  await editor.reload();
  // No decoder was made, though sizes and small pictures are known, so these come from what was
  // stored. The first photo is at hand all the same, by another way than ImageDecoder.
  await expect.poll(known).toEqual([0, ...expected]);

  await page.evaluate(async () => {
    const { VX } = (globalThis as unknown as { __velmoran: Hook }).__velmoran;
    const answer = <T>(request: IDBRequest<T>) =>
      new Promise<T>((resolve) => {
        request.onsuccess = () => resolve(request.result);
      });
    // A transaction ends by itself once no request is pending. Only its own requests are awaited
    // between the reading and the writing, which keeps it open for both.
    const objects = (await answer(indexedDB.open('velmoran'))).transaction('s', 'readwrite').objectStore('s');
    const record = await answer(objects.get(`vproj:${VX.pid}`));
    // If the entry weren't there to delete, the rest of the test would prove nothing.
    if (!record.rest.photos) throw new Error('Nothing was kept.');
    delete record.rest.photos;
    await answer(objects.put(record, `vproj:${VX.pid}`));
  });
  await editor.reload();
  // Without the stored entry the three photos are decoded once more and give the same result.
  await expect.poll(known).toEqual([3, ...expected]);
});

test('neither of two tabs takes the other’s work', async ({ editor, page, context }) => {
  await editor.open('video');
  await addText(page);
  expect(await save(page)).toBe(true);
  // A page in the same context, so both tabs work on the same stored project.
  const other = await context.newPage();
  await other.goto(page.url());
  await viewReady(other);
  await expect.poll(() => other.evaluate(state)).toEqual(['My video', 0, titles(1)]);
  await addText(other);
  expect(await save(other)).toBe(true);
  // Nothing was changed here: what the other tab stored stays, and shows when one comes back.
  expect(await save(page)).toBe(true);
  await page.evaluate(() => dispatchEvent(new Event('focus')));
  // Coming back to the tab loads what the other one stored, since nothing here was waiting to be
  // saved.
  await expect.poll(() => page.evaluate(state)).toEqual(['My video', 0, titles(2)]);
  await page.evaluate(() => dispatchEvent(new Event('blur')));

  await addText(other);
  expect(await save(other)).toBe(true);
  await addText(page);
  await addText(page);
  expect(await save(page)).toBe(true);
  // Here the two have parted: both began with two titles, the other tab stored a third and this
  // one added two more. This tab's four go to a project under a new name, and the other's three
  // stay under the old one.
  expect(await page.evaluate(state)).toEqual(['My video (2)', 0, titles(4)]);
  await other.reload();
  await viewReady(other);
  await expect.poll(() => other.evaluate(state)).toEqual(['My video', 0, titles(3)]);
});

/** Opens the video that is open, with another background, as somebody who has made a new one of it would. */
const openMade = (page: Page, name: string) =>
  page.evaluate((title) => {
    const { VX, openDocument } = (globalThis as unknown as { __velmoran: Hook }).__velmoran;
    // The media map is copied, so that changes to one document's media don't reach the other; the
    // remaining fields are handed over as they are.
    return openDocument(title, { ...VX, media: new Map(VX.media), bg: '#123456' });
  }, name);

test('finished work takes the place of what is open, which is kept; an empty video leaves none', async ({
  editor,
  page,
}) => {
  const clip = media('kept.mp4', '-f lavfi -i testsrc2=s=320x180:d=1:r=25 -c:v libx264 -pix_fmt yuv420p');
  const listed = async () => {
    const list = await page.evaluate(() =>
      (globalThis as unknown as { __velmoran: Hook }).__velmoran.projIndex(),
    );
    return list.map(({ name, thumb }) => [name, Boolean(thumb)]);
  };
  await editor.open('video');
  // The open video has nothing in it, so it isn't kept. That is why 'My video' is absent from the
  // list below.
  expect(await openMade(page, 'Empty')).toBe(true);
  await editor.pick(() => page.locator('#vAdd').click(), clip);
  await expect.poll(() => page.evaluate(state)).toEqual(['Empty', 1, '']);
  // By now 'Empty' holds a clip, so it has to stay in the list when the next one takes its place.
  expect(await openMade(page, 'Made')).toBe(true);
  await addText(page);
  await expect.poll(() => page.evaluate(state)).toEqual(['Made', 1, 'Your title']);
  // Each shows its own picture, once there is one.
  await expect.poll(listed).toEqual([
    ['Empty', true],
    ['Made', true],
  ]);
  // A reload opens the project that was last open, and the one before can still be reached by its
  // name.
  await editor.reload();
  await expect.poll(() => page.evaluate(state)).toEqual(['Made', 1, 'Your title']);
  await page.locator('#vProjB').click();
  await page.getByRole('button', { name: 'Open Empty' }).click();
  await expect.poll(() => page.evaluate(state)).toEqual(['Empty', 1, '']);
});

test('a video that can’t be stored is never emptied without a question, and what was made meanwhile waits', async ({
  editor,
  page,
}) => {
  editor.expectError(/Quota|storage/i);
  await editor.open('video');
  await addText(page);
  await expect.poll(() => page.evaluate(state)).toEqual(['My video', 0, 'Your title']);
  await page.evaluate(() => {
    const { VX } = (globalThis as unknown as { __velmoran: Hook }).__velmoran;
    // A value that no store can hold stands for a store that refuses.
    Object.assign(VX, { trans: { 1: () => {} } });
  });
  await page.locator('#vNewB').click();
  await expect(page.getByRole('dialog')).toContainText('could not be saved in this browser');
  await page.getByRole('button', { name: 'Cancel' }).click();
  expect(await page.evaluate(state)).toEqual(['My video', 0, 'Your title']);
  // Not awaited here: the promise settles only when the questions that follow are answered, so
  // waiting would block the test for good.
  const opened = openMade(page, 'Made');
  await page.getByRole('button', { name: 'Cancel' }).click();
  await expect(page.getByText('“Made” is ready.')).toBeVisible();
  // Turning down the question leaves the old video open, and the finished one waits behind a
  // notice instead of being dropped.
  expect(await page.evaluate(state)).toEqual(['My video', 0, 'Your title']);
  await editor.staysOpen();
  // The store takes it again.
  await page.evaluate(() => {
    const { VX } = (globalThis as unknown as { __velmoran: Hook }).__velmoran;
    Object.assign(VX, { trans: {} });
  });
  await page.getByRole('button', { name: 'Open it' }).click();
  // The promise is awaited first, so the state is read after the waiting document has been opened.
  expect([await opened, await page.evaluate(state)]).toEqual([true, ['Made', 0, 'Your title']]);
  await expect(page.getByText('“Made” is ready.')).toHaveCount(0);
});

test('a preview without room for its picture stops no save', async ({ editor, page }) => {
  await editor.open('video');
  await addText(page);
  await page.locator('#vPrev').evaluate((canvas: HTMLCanvasElement) => {
    // Drawing from a canvas without height throws, so the project's small picture can't be made
    // from it. The save must go through without one.
    canvas.height = 0;
  });
  expect(await save(page)).toBe(true);
});

test('a clip that is pasted into another video brings its file along', async ({ editor, page }) => {
  const clip = (name: string, size: string) =>
    media(name, `-f lavfi -i testsrc2=s=${size}:d=1:r=25 -c:v libx264 -pix_fmt yuv420p`);
  const names = () =>
    page.evaluate(() => {
      const { VX } = (globalThis as unknown as { __velmoran: Hook }).__velmoran;
      // The name is looked up through the clip's medium, so a pasted clip whose file didn't come
      // along would show as undefined.
      return VX.v1.map(({ mediaId }) => VX.media.get(mediaId)?.name);
    });
  await editor.open('video');
  await editor.pick(() => page.locator('#vAdd').click(), clip('lake.mp4', '320x180'));
  await expect.poll(names).toEqual(['lake']);
  await page.keyboard.press('Control+c');
  await page.locator('#vNewB').click();
  await expect.poll(names).toEqual([]);
  await editor.pick(() => page.locator('#vAdd').click(), clip('hill.mp4', '160x90'));
  await expect.poll(names).toEqual(['hill']);
  await page.keyboard.press('Control+v');
  // Sorted, because the order on the track depends on where the clip is pasted, which doesn't
  // matter here.
  await expect.poll(async () => (await names()).toSorted()).toEqual(['hill', 'lake']);
  // The second time it is there.
  await page.keyboard.press('Control+v');
  await expect.poll(async () => (await names()).toSorted()).toEqual(['hill', 'lake', 'lake']);
  // Three clips but two media: the second paste uses the file that the first one brought.
  expect(await page.locator('.vmedia').count()).toBe(2);
});

test('a project file with hostile values in every field changes nothing but its own project', async ({
  editor,
  page,
}) => {
  const clip = media('small.mp4', '-f lavfi -i testsrc2=s=160x90:d=1:r=25 -c:v libx264 -pix_fmt yuv420p');
  // The lists of field names come from a module that is run in the page. They are copied out as
  // plain data to build the file from.
  const names = await (
    await pageModule<typeof import('./parts/saved-fields')>(page, 'e2e/parts/saved-fields.ts')
  ).evaluate(({ items, media, project }) => ({ items, media, project }));
  const nasty = { on: true, type: 'constructor', dur: 1e9, x: '<img src=x onerror=alert(1)>', t: null };
  // Thirteen values that a careless reader would trip over: names every object inherits, markup,
  // huge and negative numbers, and wrong kinds of containers.
  const odd = ['constructor', '__proto__', '"><b>', 1e9, -1e9, -1, true, null, [], [[]], {}, nasty, [nasty]];
  // The result has the same value in each of the named fields. What is spread after it in an
  // object wins, which is how chosen fields are given proper values again.
  const withAll = (fields: readonly string[], value: unknown) =>
    Object.fromEntries(fields.map((name) => [name, value]));
  /** One item for each odd value, which it has in all fields but these; they follow each other. */
  const items = (base: object) =>
    odd.map((value, i) => ({ ...withAll(names.items, value), id: i, start: i * 0.2, ...base }));
  // A proper stretch of 0.2 seconds. Starts are 0.2 apart too, so the thirteen items follow each
  // other without a gap, the last from 2.4 to 2.6.
  const range = { mediaId: 1, in: 0, out: 0.2 };
  // The clips come twice: once with a proper range, so that they reach drawing and sound, and once
  // with odd values there too. The project's own fields take the odd values in turn, starting
  // again after the thirteenth.
  const written = JSON.stringify({
    v1: [...items(range), ...items({})],
    ovl: [...items(range), { in: 0, out: 3, start: 0, adj: true, pfx: { type: 'confetti', amount: 1e9 } }],
    // What is drawn mustn't grow with the length of a project.
    texts: [...items({ dur: 0.2 }), { text: 'Late', start: 1e9, dur: 1 }],
    audio: items(range),
    ...Object.fromEntries(names.project.map((name, i) => [name, odd[i % odd.length]])),
    undo: ['{}'],
    pid: 'taken',
    __velmoran: nasty,
  });
  // The state is a string of JSON inside the manifest, so it is parsed apart from it. Several
  // media share one path but have ids of different kinds, among them a huge number and text.
  const manifest = {
    format: 'velmoran-project',
    name: '<b>Gift</b>',
    state: written,
    nextId: -5,
    luts: { __proto__: nasty, a: { n: 2, data: 'x' } },
    trans: nasty,
    chapters: nasty,
    media: [
      {
        ...withAll([...names.media, 'url', 'others'], nasty),
        id: 1,
        path: 'media/1-small.mp4',
        name: '../<b>',
        type: 7,
      },
      { id: 1e15, path: 'media/1-small.mp4' },
      { id: 'ck1', path: 'media/1-small.mp4' },
      { id: 'ck/../x', path: 'media/1-small.mp4' },
      nasty,
      null,
    ],
  };
  // The first series is bytes of 255, which read as two numbers that are NaN. The second has 7
  // bytes, which doesn't divide into numbers of four bytes.
  const archive = await zipMany([
    { name: 'project.json', data: Buffer.from(JSON.stringify(manifest)) },
    { name: 'media/1-small.mp4', data: read(clip) },
    { name: `series/s-${'b'.repeat(32)}`, data: Buffer.alloc(8, 255) },
    { name: `series/s-${'c'.repeat(32)}`, data: Buffer.alloc(7) },
  ]);
  const all = () =>
    page.evaluate(() => {
      const { VX } = (globalThis as unknown as { __velmoran: Hook }).__velmoran;
      const { v1, texts, pname, pid } = VX;
      // One string holds all that must stay the same, so a change of order or of a single field
      // shows up in the comparison.
      return JSON.stringify([v1, texts, pname, pid, [...VX.media.keys()]]);
    });

  await editor.open('video');
  await editor.pick(() => page.locator('#vAdd').click(), clip);
  await expect.poll(() => page.evaluate(state)).toEqual(['My video', 1, '']);
  await addText(page);
  expect(await save(page)).toBe(true);
  const before = await all();
  const nextId = () =>
    page.evaluate(() => (globalThis as unknown as { __velmoran: Hook }).__velmoran.VX.nextId);
  const gift = {
    name: 'gift.zip',
    mimeType: 'application/zip',
    buffer: Buffer.from(await archive.arrayBuffer()),
  };
  await editor.pick(() => page.locator('#vAdd').click(), gift);
  // The tags have to appear as letters. Put in as markup, they would vanish from the text and
  // leave 'Gift'.
  await expect(editor.toast()).toHaveText('Opened “<b>Gift</b>”');
  // The keys lead through the whole length and start and stop playback, so the odd items are
  // really worked with and not just loaded.
  await page.keyboard.press('End');
  await page.keyboard.press('Home');
  await page.keyboard.press('Space');
  await page.keyboard.press('Space');
  // Three of the six entries remain, with numbers as keys; text ids must not get in, whatever they
  // look like.
  expect(
    await page.evaluate(() =>
      [...(globalThis as unknown as { __velmoran: Hook }).__velmoran.VX.media.keys()].map((id) => typeof id),
    ),
  ).toEqual(['number', 'number', 'number']);
  // What was read from the file must be fit to be stored again.
  expect(await save(page)).toBe(true);
  await page.locator('#vProjB').click();
  await page.getByRole('button', { name: 'Open My video' }).click();
  await expect(editor.toast()).toHaveText('Opened “My video”');
  expect(await all()).toBe(before);
  // An id of 1e15 in the file must not push up the counter from which new ids are taken, nor may
  // its own -5 be a reason to fail.
  expect(await nextId()).toBeLessThan(1000);
});

test('a project file from another computer, packed anew there, opens with all that is in it', async ({
  editor,
  page,
}) => {
  const coding = '-c:v libx265 -x265-params log-level=none -tag:v hvc1';
  const film = media('phone.mov', `-f lavfi -i testsrc2=s=320x180:d=1:r=25 ${coding} -pix_fmt yuv420p`);
  // Clip ids are 3 and 4, so that they don't coincide with the media ids 1 and 2.
  const clip = (id: number) => ({ id: id + 2, mediaId: id, in: 0, out: 1 });
  const manifest = {
    format: 'velmoran-project',
    name: 'Trip',
    state: JSON.stringify({ v1: [clip(1), clip(2)] }),
    media: [
      { id: 1, path: 'media/1-Köln.mov', name: 'Köln', type: 'video/quicktime' },
      { id: 2, path: 'media/2-Rhein.mp4', name: 'Rhein', type: 'video/mp4' },
    ],
  };
  // The entry's name differs from the path in the manifest in its umlaut, so an exact comparison
  // wouldn't find it. The second film isn't packed at all and has to be reported as missing.
  const archive = await zipMany([
    { name: 'project.json', data: Buffer.from(JSON.stringify(manifest)) },
    { name: 'media/1-K├Âln.mov', data: read(film) },
  ]);
  await editor.open('video');
  await editor.pick(() => page.locator('#vAdd').click(), {
    name: 'trip.zip',
    mimeType: 'application/zip',
    buffer: Buffer.from(await archive.arrayBuffer()),
  });
  await expect(editor.toast()).toContainText('“Rhein” is missing');
  const found = () =>
    page.evaluate(() => {
      const { VX } = (globalThis as unknown as { __velmoran: Hook }).__velmoran;
      // One row for each medium; proFile is reduced to whether it is there, as a file can't be
      // compared across the border between page and test.
      const files = [...VX.media.values()].map(({ name, missing, width, pro, proFile }) => [
        ...[name, missing ?? false, width, pro?.name],
        // Only of what was converted just now.
        proFile !== undefined,
      ]);
      return [VX.v1.length, ...files];
    });
  const lost = ['Rhein', true, 0, undefined, false];
  // The first film was converted on opening, so its original is named and the file is still at
  // hand. The second keeps its place and its clip, with a width of 0.
  expect(await found()).toEqual([2, ['Köln', false, 320, 'Köln.mov', true], lost]);
  const address = () =>
    page.evaluate(() => (globalThis as unknown as { __velmoran: Hook }).__velmoran.VX.media.get(1)!.url);
  const converted = await address();
  // Once it is kept, which happens by itself, it is read from the store.
  await expect.poll(address).not.toBe(converted);
  await editor.reload();
  // After the reload the original's name is still known, but proFile is gone, as nothing was
  // converted this time.
  await expect.poll(found).toEqual([2, ['Köln', false, 320, 'Köln.mov', false], lost]);
});

test('a project that stops the page isn’t opened by itself the next time, so that the others can be reached', async ({
  context,
  editor,
  page,
}) => {
  const clip = media('small.mp4', '-f lavfi -i testsrc2=s=160x90:d=1:r=25 -c:v libx264 -pix_fmt yuv420p');
  await editor.open('video');
  await editor.pick(() => page.locator('#vAdd').click(), clip);
  await expect.poll(() => page.evaluate(state)).toEqual(['My video', 1, '']);
  expect(await save(page)).toBe(true);
  // The session is set up while the page still answers; afterwards its main thread is blocked.
  const devtools = await context.newCDPSession(page);
  await page.evaluate(() => {
    const { VX, vOpenProject } = (globalThis as unknown as { __velmoran: Hook }).__velmoran;
    // Left running on purpose. The endless loop starts in a later task, so evaluate can return
    // while the opening is under way and is then cut off.
    void vOpenProject(VX.pid);
    setTimeout(() => {
      for (;;);
    });
  });
  // Listens before the crash is caused, as the event could otherwise pass unnoticed.
  const ended = page.waitForEvent('crash');
  // The page dies before it can answer properly, so the command isn't awaited and its failure is
  // ignored.
  devtools.send('Page.crash').catch(() => {});
  await ended;

  const next = await context.newPage();
  await next.goto('/#video');
  await expect(next.locator('#toastMsg')).toContainText('“My video” stopped the editor');
  // A new, empty project is open in place of the one that was being opened when the page died.
  expect(await next.evaluate(state)).toEqual(['My video 2', 0, '']);
  await next.locator('#vProjB').click();
  // An exact name, because 'Open My video 2' contains it and would match as well.
  await next.getByRole('button', { name: 'Open My video', exact: true }).click();
  await expect(next.locator('#toastMsg')).toHaveText('Opened “My video”');
  // Opened by hand it works, with its clip intact: the project was passed over once and not
  // removed.
  expect(await next.evaluate(state)).toEqual(['My video', 1, '']);
});
