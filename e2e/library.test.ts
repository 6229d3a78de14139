/*
 * Runs the library's functions inside a real page, against the browser's own storage, and compares
 * what they return with what can be read back. The first test follows files through saving,
 * listing and deleting. The second makes saving fail at different places, then lets two tabs write
 * at the same time. Its steps build on each other, as the count at the end includes what the first
 * step saved.
 */
import type { Page } from '@playwright/test';
import { expect, test } from './kit';
import { pageModule } from './kit/page-module';

const library = (page: Page) => pageModule<typeof import('./parts/library')>(page, 'e2e/parts/library.ts');

test('files are kept with a small picture and their length, and come back as they were', async ({ page }) => {
  const own = await library(page);
  const kept = await own.evaluate(async ({ libSave, libGet, libList, libDel }) => {
    const picture = async (width: number, height: number, name: string) => {
      const canvas = new OffscreenCanvas(width, height);
      canvas.getContext('2d')!.fillRect(0, 0, width, height);
      return new File([await canvas.convertToBlob()], name, { type: 'image/png' });
    };
    // The song gets an empty type, so its kind has to be found in some other way.
    const demo = async (name: string, type: string) =>
      new File([await (await fetch(`/demo/${name}`)).blob()], name, { type });
    const files = [
      await picture(3000, 1000, 'wide.png'),
      await picture(1000, 3000, 'tall.v2.png'),
      await picture(40, 30, 'logo'),
      await demo('demo.mp4', 'video/mp4'),
      await demo('sunny-pop.mp3', ''),
    ];
    const told: unknown[] = [];
    for (const file of files) {
      const record = await libSave(file, { src: 'Made here' });
      const image = new Image();
      // Sounds have no picture; the untouched image then reports 0 by 0.
      if (record.thumb) {
        image.src = record.thumb;
        await image.decode();
      }
      const back = await libGet(record.id);
      const isSame = back?.name === file.name && back.type === file.type && back.size === file.size;
      const { name, kind, dur } = record;
      told.push([name, kind, image.naturalWidth, image.naturalHeight, Math.round(10 * dur) / 10, isSame]);
    }
    // The same file stays one. A song that was rendered anew has the same name and size, and is another.
    await libSave(files[0]!);
    const bytes = new Uint8Array(await files[4]!.arrayBuffer());
    // Flips one bit of the last byte, so that name and size stay the same and only the content
    // differs.
    bytes[bytes.length - 1]! ^= 1;
    const again = await libSave(new File([bytes], files[4]!.name), { dur: 70.4 });
    const names = (await libList()).map(({ name }) => name);
    await libDel(again.id);
    // The list itself is kept as "lib:index". An id that spells its name must not take it away, so
    // five files are left.
    await libDel('index');
    return { told, names, left: (await libList()).length, gone: await libGet(again.id) };
  });
  // Pictures are 120 high and at most 240 wide: 3000 by 1000 would be 360 wide and is cut to 240,
  // 1000 by 3000 becomes 40, and the small logo is enlarged to 160. Names come newest first, and
  // "wide" stays last although it was saved twice.
  expect(kept).toEqual({
    told: [
      ['wide', 'image', 240, 120, 0, true],
      ['tall.v2', 'image', 40, 120, 0, true],
      ['logo', 'image', 160, 120, 0, true],
      ['demo', 'video', 213, 120, 16.8, true],
      ['sunny-pop', 'audio', 0, 0, 70.4, true],
    ],
    names: ['sunny-pop', 'sunny-pop', 'demo', 'logo', 'tall.v2', 'wide'],
    left: 5,
    gone: null,
  });
});

test('what can’t be kept is told, and leaves nothing behind', async ({ context, editor, page }) => {
  const own = await library(page);
  await page.evaluate(() => {
    document.body.innerHTML =
      '<input id="fileIn" type="file"><div id="toast"><span id="toastMsg"></span><button id="toastAct"></button></div>';
  });
  const add = async (...names: string[]) => {
    const files = names.map((name) => ({ name, mimeType: 'image/svg+xml', buffer: Buffer.from(SQUARE) }));
    const broken = { name: 'broken.png', mimeType: 'image/png', buffer: Buffer.from('no picture') };
    // The promise is kept rather than awaited in the callback, so that the files can be handed
    // over meanwhile. It must settle before the message is read.
    let done: Promise<void> | undefined;
    await editor.pick(async () => {
      done = own.evaluate(({ libAddFiles }) => libAddFiles());
    }, [...files, broken]);
    await done;
    return page.locator('#toastMsg').textContent();
  };
  expect(await add('a.svg', 'b.svg')).toBe("2 files saved to My library. 1 file couldn't be saved.");
  expect(await add()).toContain("Couldn't save those files. The device may be out of space.");

  // The list can't be written: a file that no list tells of would take up room for ever.
  const refused = await own.evaluate(async ({ libSave, Store }) => {
    const { put } = Store;
    const keys: string[] = [];
    // Notes each key and refuses only the list. The file's own entry, written first, must be gone
    // again afterwards.
    Store.put = (key, value) => {
      keys.push(key);
      return key === 'lib:index' ? Promise.reject(new Error('full')) : put.call(Store, key, value);
    };
    const failure = await libSave(new File(['x'], 'x.mp3'), { dur: 1 }).catch((error: Error) => error.message);
    Store.put = put;
    return [failure, await Store.get(keys[0]!)];
  });
  expect(refused).toEqual(['full', undefined]);

  // Two tabs save at once.
  const other = await context.newPage();
  // Pages of one context share their storage, so both tabs change the same list.
  const both = [own, await library(other)];
  await Promise.all(
    both.map((tab, i) =>
      tab.evaluate(async ({ libSave }, n) => {
        for (let k = 0; k < 5; k++) await libSave(new File(['x'], `${n}${k}.mp3`), { dur: 1 });
      }, i),
    ),
  );
  // Two pictures from the first step and five sounds from each tab. A lost update would make it
  // fewer.
  expect(await own.evaluate(async ({ libList }) => (await libList()).length)).toBe(12);
});

const SQUARE = '<svg xmlns="http://www.w3.org/2000/svg" width="10" height="10"><path d="M0 0h10v10H0z"/></svg>';
