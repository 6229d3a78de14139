import type { Page } from '@playwright/test';
import type { ImageEditorState } from '../src/image/core';
import { expect, media, test } from './kit';

declare const __velmoranImage: {
  IM: ImageEditorState;
  IMB: Map<string, unknown>;
  imAddText(options: object): void;
  imAll(): void;
  imSaveNow(): Promise<boolean>;
  imStartDoc(w: number, h: number, name?: string): Promise<boolean>;
  imSnapshotVersion(forced?: boolean): Promise<void>;
  imUndo(): void;
};
declare const __velmoran: { Store: { get(key: string): Promise<unknown> } };

const layers = (page: Page) =>
  page.evaluate(() => __velmoranImage.IM?.doc?.layers.map(({ name }) => name).join());
const versions = (page: Page, id: string) =>
  page.evaluate(
    async (pid) => ((await __velmoran.Store.get(`iver:${pid}`)) as unknown[] | undefined)?.length,
    id,
  );
const save = (page: Page) => page.evaluate(() => __velmoranImage.imSaveNow());
const write = (page: Page, text: string) =>
  page.evaluate((name) => __velmoranImage.imAddText({ text: name, name }), text);
const openHistory = async (page: Page) => {
  await page.getByRole('button', { name: 'More', exact: true }).click();
  await page.getByText('Version history…').click();
};

test('an older version comes back with its pictures, and goes again by Undo', async ({ editor, page }) => {
  const noon = new Date(2026, 5, 1, 12).getTime();
  const at = (minutes: number) => page.clock.setFixedTime(noon + 60_000 * minutes);
  await at(0);
  await editor.open('image');
  const photo = media('shore.jpg', '-f lavfi -i color=red:s=640x480 -frames:v 1');
  await editor.pick(() => page.locator('#imOpenB').click(), photo);
  await expect.poll(() => layers(page)).toBe('shore');
  const id = await page.evaluate(() => __velmoranImage.IM.pid!);
  await save(page);
  await expect.poll(() => versions(page, id)).toBe(1);

  await at(3);
  await write(page, 'Three');
  await save(page);
  await at(5);
  await page.evaluate(() => {
    __velmoranImage.IM.sel = [__velmoranImage.IM.doc!.layers[0]!.id];
    __velmoranImage.imAll();
  });
  await page.locator('#imCanvas').press('Delete');
  await expect.poll(() => layers(page)).toBe('Three');
  await save(page);
  await expect.poll(() => versions(page, id)).toBe(2);

  // Nothing but the older version needs the photo now.
  await editor.reload();
  await expect.poll(() => layers(page)).toBe('Three');
  await write(page, 'Five');
  await save(page);
  await openHistory(page);
  const dialog = page.getByRole('dialog');
  await expect(dialog.locator('[data-ver] b')).toHaveText(['Now', /1/, /1/]);
  await dialog.locator('[data-ver]').last().click();
  await expect.poll(() => layers(page)).toBe('shore');
  await expect(editor.toast()).toContainText('Went back to the version from');
  const middle = () => {
    const canvas = document.querySelector<HTMLCanvasElement>('#imCanvas')!;
    const { data } = canvas.getContext('2d')!.getImageData(canvas.width / 2, canvas.height / 2 + 60, 1, 1);
    return data.join();
  };
  await expect.poll(() => page.evaluate(middle)).toMatch(/^25\d,\d,\d,255$/);
  await page.getByRole('button', { name: 'Undo', exact: true }).last().click();
  await expect.poll(() => layers(page)).toBe('Three,Five');

  // Thirty stay; one that differs in nothing but who edits it too is none.
  await page.evaluate(async () => {
    for (let i = 0; i < 30; i++) {
      __velmoranImage.imAddText({ text: `${i}`, name: `${i}` });
      await __velmoranImage.imSnapshotVersion(true);
    }
  });
  const newest = () =>
    page.evaluate(async (pid) => {
      const all = (await __velmoran.Store.get(`iver:${pid}`)) as { doc: string }[];
      return [all.length, all[0]!.doc.includes('"29"'), all.at(-1)!.doc.includes('"0"')];
    }, id);
  expect(await newest()).toEqual([30, true, true]);
  await page.evaluate(async () => {
    const doc = __velmoranImage.IM.doc!;
    doc.room = 'somebody';
    await __velmoranImage.imSnapshotVersion(true);
    delete doc.room;
  });
  expect(await newest()).toEqual([30, true, true]);

  await page.locator('#imBack').click();
  await page.locator('.imdel').click();
  await page.getByRole('button', { name: 'Delete', exact: true }).click();
  await expect.poll(() => versions(page, id)).toBeUndefined();
});

test('how a design was last left is a version, however short the work on it was', async ({ editor, page }) => {
  await editor.open('image');
  await page.evaluate(() => __velmoranImage.imStartDoc(300, 200, 'Report'));
  await save(page);
  const id = await page.evaluate(() => __velmoranImage.IM.pid!);
  await expect.poll(() => versions(page, id)).toBe(1);
  await write(page, 'Chart');
  await save(page);

  const emptied = async (words: string) => {
    await expect(page.locator('#imEditor')).toBeVisible();
    await expect.poll(() => layers(page)).toBe(words);
    await page.locator('#imCanvas').press('ControlOrMeta+a');
    await page.locator('#imCanvas').press('Delete');
    await expect.poll(() => layers(page)).toBe('');
    await save(page);
    await editor.reload();
    await openHistory(page);
  };
  const older = page.getByRole('dialog').locator('[data-ver]');
  await editor.reload();
  await emptied('Chart');
  await expect(older).toHaveCount(3);
  await older.nth(1).click();
  await expect.poll(() => layers(page)).toBe('Chart');

  await write(page, 'Table');
  await page.locator('#imBack').click();
  await page.locator('#imRecent .imcard').first().click();
  await emptied('Chart,Table');
  await older.nth(1).click();
  await expect.poll(() => layers(page)).toBe('Chart,Table');
});
