import type { Page } from '@playwright/test';
import { expect, media, test, zipNames, zipRead } from './kit';

interface Hook {
  VX: {
    v1: { out: number; mediaId: number }[];
    texts: { text: string }[];
    pname: string;
    pid: string;
    media: Map<number, { missing?: boolean; name: string }>;
  };
  projSaveNow(): Promise<boolean>;
  vLoad(): Promise<void>;
}

const state = () => {
  const { VX } = (globalThis as unknown as { __velmoran: Hook }).__velmoran;
  return [VX.pname, VX.v1.length, VX.texts.map((item) => item.text).join()];
};

async function addText(page: Page): Promise<void> {
  await page.locator('#vTextB').click();
  await page.getByRole('menuitem', { name: /^Text/ }).click();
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
  await expect
    .poll(() => page.evaluate(() => (globalThis as unknown as { __velmoran: Hook }).__velmoran.projSaveNow()))
    .toBe(true);
  await page.reload();
  await expect.poll(() => page.evaluate(state)).toEqual(['Trip: “one”', 1, 'Your title']);
  // Sooner than it is saved by itself.
  await addText(page);
  await page.reload();
  await expect.poll(() => page.evaluate(state)).toEqual(['Trip: “one”', 1, 'Your title,Your title']);

  await page.locator('#vProjB').click();
  await page.getByRole('button', { name: 'More for Trip' }).click();
  const file = await editor.saved(() => page.getByText('Save as a project file').click());
  expect(file).toMatch(/Trip “one” \(Velmoran project\)\.zip$/);
  const [manifest, entry] = zipNames(file);
  expect([manifest, entry]).toEqual(['project.json', expect.stringMatching(/^media\/\d+-beach\.mp4$/)]);
  expect(JSON.parse(zipRead(file, 'project.json').toString())).toMatchObject({
    format: 'velmoran-project',
    version: 1,
  });

  const other = await browser.newContext();
  const elsewhere = await other.newPage();
  await elsewhere.goto(page.url());
  await elsewhere.evaluate(() => (globalThis as unknown as { __velmoran: Hook }).__velmoran.vLoad());
  const [chooser] = await Promise.all([
    elsewhere.waitForEvent('filechooser'),
    elsewhere.locator('#vAdd').click(),
  ]);
  await chooser.setFiles(file);
  await expect.poll(() => elsewhere.evaluate(state)).toEqual(['Trip: “one”', 1, 'Your title,Your title']);
  await other.close();
});

test('a video that can’t be stored is never emptied without a question', async ({ editor, page }) => {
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
});

test('a window too low for the picture stops no save, neither then nor later', async ({ editor, page }) => {
  await editor.open('video');
  await addText(page);
  const save = () =>
    page.evaluate(() => (globalThis as unknown as { __velmoran: Hook }).__velmoran.projSaveNow());
  await page.setViewportSize({ width: 1440, height: 300 });
  await expect.poll(() => page.locator('#vPrev').getAttribute('height')).toBe('0');
  expect(await save()).toBe(true);
  await page.setViewportSize({ width: 1440, height: 900 });
  expect(await save()).toBe(true);
});

test('a clip that is pasted into another video brings its file along', async ({ editor, page }) => {
  const clip = (name: string, size: string) =>
    media(name, `-f lavfi -i testsrc2=s=${size}:d=1:r=25 -c:v libx264 -pix_fmt yuv420p`);
  const names = () =>
    page.evaluate(() => {
      const { VX } = (globalThis as unknown as { __velmoran: Hook }).__velmoran;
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
  await expect.poll(async () => (await names()).toSorted()).toEqual(['hill', 'lake']);
  // The second time it is there.
  await page.keyboard.press('Control+v');
  await expect.poll(async () => (await names()).toSorted()).toEqual(['hill', 'lake', 'lake']);
  expect(await page.locator('.vmedia').count()).toBe(2);
});
