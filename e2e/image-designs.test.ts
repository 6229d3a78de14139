/*
 * Checks that designs survive reloads, a crash while opening, files that can't be read, a store
 * that refuses and a second tab. Several tests begin a design, add named text layers and compare
 * the string that open builds from the names in the page, which shows both which design is there
 * and what it holds. Where names aren't enough, pixels are read from the page's canvas or from the
 * pictures in IMB. The result of save tells whether the design was stored.
 */
import { readFileSync } from 'node:fs';
import type { Page } from '@playwright/test';
import sharp, { type Sharp } from 'sharp';
import type { ImageEditorState } from '../src/image/core';
import { expect, HEIC, media, test } from './kit';
import { pageModule } from './kit/page-module';

declare const __velmoranImage: {
  IM: ImageEditorState;
  IMB: Map<string, { cv: HTMLCanvasElement }>;
  imAddText(options: object): void;
  imSaveNow(): Promise<boolean>;
  imUndo(): void;
};
declare const __velmoran: { Store: { put(key: string, value: unknown): Promise<void> } };

/**
 * Gives the design's name and then those of its layers, such as 'Logo,Mine' for a design called
 * Logo with one layer. While IM isn't set the result is undefined, and with no design open it is
 * null, which the check after a deletion relies on.
 */
const open = (page: Page) =>
  page.evaluate(() => {
    const { doc } = __velmoranImage.IM ?? {};
    return doc && [doc.name, ...doc.layers.map(({ name }) => name)].join();
  });
const type = (page: Page, name: string) =>
  page.evaluate((text) => __velmoranImage.imAddText({ text, name: text }), name);
const save = (page: Page) => page.evaluate(() => __velmoranImage.imSaveNow());
const cards = (page: Page) => page.locator('#imRecent .imcard b').allTextContents();

const photo = () => media('shore.photo.jpg', '-f lavfi -i testsrc2=s=800x600 -frames:v 1');
/**
 * Waits for the new name, since what follows could otherwise land in the design that was open
 * before.
 */
const start = async (page: Page, size: string) => {
  await page.locator('.imsz', { hasText: size }).click();
  await expect(page.locator('#imDocName')).toHaveText(size);
};

test('a design is there again after a reload, also what came a moment before', async ({ editor, page }) => {
  await editor.open('image');
  await editor.pick(() => page.locator('#imOpenB').click(), photo());
  await expect.poll(() => open(page)).toBe('shore.photo,shore.photo');
  await type(page, 'One');
  expect(await save(page)).toBe(true);
  // Unlike the first text, this one isn't saved by hand: the reload comes right after it.
  await type(page, 'Two');
  await editor.reload();
  await expect.poll(() => open(page)).toBe('shore.photo,shore.photo,One,Two');
  // Names alone could be there without the picture. This point lies 150 left of and 90 below the
  // middle of the canvas, and full opacity there tells that something is drawn.
  const pixel = () => {
    const canvas = document.querySelector<HTMLCanvasElement>('#imCanvas')!;
    const { width, height } = canvas;
    return canvas.getContext('2d')!.getImageData(width / 2 - 150, height / 2 + 90, 1, 1).data[3];
  };
  await expect.poll(() => page.evaluate(pixel)).toBe(255);

  // As a page leaves it that came to its end while it opened the design.
  await expect.poll(() => page.evaluate(() => localStorage.getItem('velmoran.opening'))).toBe('[]');
  // With the design's id in this list the next load leaves the design closed and shows a message
  // and the stored designs. The load after that opens it with all its layers, so the mark holds
  // for one load.
  await page.evaluate(() => localStorage.setItem('velmoran.opening', JSON.stringify([__velmoranImage.IM.pid])));
  await editor.reload();
  await expect(editor.toast()).toContainText('Your last design stopped the editor');
  await expect.poll(() => cards(page)).toEqual(['shore.photo']);
  await editor.reload();
  await expect.poll(() => open(page)).toBe('shore.photo,shore.photo,One,Two');
});

test('the start screen keeps designs apart, and takes files without touching the last one', async ({
  editor,
  page,
}) => {
  await editor.open('image');
  await start(page, 'YouTube thumbnail');
  await type(page, 'Mine');
  await page.locator('#imBack').click();
  await expect.poll(() => cards(page)).toEqual(['YouTube thumbnail']);
  await expect(page.locator('#imRecent img')).toHaveAttribute('src', /^data:image\/jpeg/);

  const broken = { name: 'broken.png', mimeType: 'image/png', buffer: Buffer.from('no picture') };
  await editor.pick(() => page.locator('#imOpenB').click(), broken);
  await expect(editor.toast()).toHaveText("Couldn't open that image.");
  expect(await open(page)).toBe('YouTube thumbnail,Mine');
  await editor.pick(() => page.locator('#imOpenB').click(), photo());
  await expect.poll(() => open(page)).toBe('shore.photo,shore.photo');

  await page.locator('#imBack').click();
  await expect.poll(() => cards(page)).toEqual(['shore.photo', 'YouTube thumbnail']);
  await page.locator('#imRecent .imopen', { hasText: 'YouTube thumbnail' }).click();
  await expect.poll(() => open(page)).toBe('YouTube thumbnail,Mine');
  await page.locator('#imBack').click();
  await page.getByRole('button', { name: 'Delete YouTube thumbnail' }).click();
  await page.getByRole('button', { name: 'Delete', exact: true }).click();
  await expect.poll(() => cards(page)).toEqual(['shore.photo']);
  expect(await open(page)).toBeNull();

  await page.locator('#imCustom').click();
  // An empty width falls back to 1080, and a height of 20000 is cut to 12000.
  await page.locator('#icW').fill('');
  await page.locator('#icH').fill('20000');
  await page.getByRole('button', { name: 'Create' }).click();
  await expect.poll(() => open(page)).toBe('Design 1080×12000');
});

test('several pictures make one design, those of phones too; undo takes the added ones back', async ({
  editor,
  page,
}) => {
  await editor.open('image');
  // No type is given, so the editor has to tell the kinds of files by their names or contents.
  const file = (name: string, buffer: Buffer) => ({ name, mimeType: '', buffer });
  const files = [
    file('broken.png', Buffer.from('no picture')),
    file('red.heic', HEIC),
    file('shore.jpg', readFileSync(photo())),
  ];
  // The unreadable file comes first, so the design takes its name from the next one, and one bad
  // file doesn't stop the rest.
  await editor.pick(() => page.locator('#imOpenB').click(), files);
  await expect.poll(() => open(page)).toBe('red,red,shore');
  await expect(editor.toast()).toHaveText("Couldn't open broken.png.");
  // What began the design stays.
  for (let i = 0; i < 2; i++) await page.evaluate(() => __velmoranImage.imUndo());
  expect(await open(page)).toBe('red,red');
  // A map keeps the order of insertion, so the first entry is the HEIC picture.
  const pixel = () => {
    const { cv } = [...__velmoranImage.IMB.values()][0]!;
    return [...cv.getContext('2d')!.getImageData(32, 32, 1, 1).data];
  };
  const [red, green] = await page.evaluate(pixel);
  expect(red).toBeGreaterThan(240);
  expect(green).toBeLessThan(15);
});

test('TIFF files open upright, in the colours of their profile and of printers', async ({ editor, page }) => {
  await editor.open('image');
  // A function, because sharp's methods change the object they are called on, and each file needs
  // a fresh one.
  const red = () => sharp({ create: { width: 30, height: 20, channels: 3, background: '#ff0000' } });
  const file = async (name: string, picture: Sharp) => ({
    ...{ name, mimeType: 'image/tiff' },
    buffer: await picture.tiff({ compression: 'lzw' }).toBuffer(),
  });
  // Orientation 6 asks for a quarter turn, so the 30×20 picture of the scan has to come out 20×30.
  // The bounds for red and green further down leave room for the conversion from P3 and CMYK.
  await editor.pick(
    () => page.locator('#imOpenB').click(),
    [
      await file('scan.tif', red().withMetadata({ orientation: 6 }).withIccProfile('p3')),
      await file('print.tif', red().toColourspace('cmyk')),
    ],
  );
  await expect.poll(() => open(page)).toBe('scan,scan,print');
  // Not every system knows what it is.
  const untyped = await file('fax.tif', red());
  await editor.drop('#imStage', [{ name: untyped.name, type: '', data: untyped.buffer }]);
  await expect.poll(() => open(page)).toBe('scan,scan,print,fax');
  const pictures = await page.evaluate(() =>
    [...__velmoranImage.IMB.values()].map(({ cv }) => {
      const [r, g] = cv.getContext('2d')!.getImageData(5, 5, 1, 1).data;
      return [cv.width, cv.height, r! > 240, g! < 40];
    }),
  );
  expect(pictures).toEqual([
    [20, 30, true, true],
    [30, 20, true, true],
    [30, 20, true, true],
  ]);
});

test('a design that can’t be stored is never replaced without a question', async ({ editor, page }) => {
  await editor.open('image');
  await start(page, 'Logo');
  // From here on writes through Store.put fail in this page, so the layer added next lives in
  // memory alone.
  await page.evaluate(() => {
    __velmoran.Store.put = () => Promise.reject(new Error('full'));
  });
  await type(page, 'Mine');
  expect(await save(page)).toBe(false);
  await page.locator('#imBack').click();
  const size = page.locator('.imsz', { hasText: 'X post' });
  await size.click();
  await expect(page.getByRole('dialog')).toContainText('“Logo” could not be saved in this browser.');
  await page.getByRole('button', { name: 'Cancel' }).click();
  expect(await open(page)).toBe('Logo,Mine');
  await size.click();
  await page.getByRole('button', { name: 'Leave it' }).click();
  await expect.poll(() => open(page)).toBe('X post');
});

test('neither of two tabs takes the other’s design', async ({ editor, page, context }) => {
  await editor.open('image');
  await start(page, 'Logo');
  expect(await save(page)).toBe(true);
  // A page of the same context shares the stored designs, so both tabs start from one and the same
  // Logo.
  const other = await context.newPage();
  await other.goto(page.url());
  await expect.poll(() => open(other)).toBe('Logo');
  await type(other, 'There');
  expect(await save(other)).toBe(true);
  // The other tab has stored its version by now. This save must not overwrite it, so the design
  // goes on as a copy under a new name, and 'There' survives the reload.
  await type(page, 'Here');
  expect(await save(page)).toBe(true);
  expect(await open(page)).toBe('Logo (2),Here');
  await other.reload();
  await expect.poll(() => open(other)).toBe('Logo,There');
});

test('strokes keep what they cover, in memory and in files', async ({ page }) => {
  const strokes = await pageModule<typeof import('./parts/strokes')>(page, 'e2e/parts/strokes.ts');
  for (const waitsInFiles of [false, true]) {
    const { then, later, kept } = await strokes.evaluate(({ paint }, files) => paint(files), waitsInFiles);
    // Six different values, so the comparison after it can't pass on values that are all alike.
    expect(new Set(then).size).toBe(6);
    expect(later).toEqual(then);
    expect(kept).toBe('same');
  }
});
