import type { Page } from '@playwright/test';
import type { ImageEditorState } from '../src/image/core';
import { expect, test } from './kit';

declare const __velmoranImage: {
  IM: ImageEditorState;
  IMC: { copy: { latest: object } | null };
  imAddText(options: object): void;
  imAddPage(): void;
  imGoPage(index: number): void;
  imSaveNow(): Promise<boolean>;
  imShareStart(): Promise<string | null>;
  imStartDoc(w: number, h: number, name: string): Promise<boolean>;
};

/** The words on each page. */
const words = (page: Page) =>
  page.evaluate(() => {
    const { layers, pages = [], cur } = __velmoranImage.IM.doc!;
    return pages.map((one, i) => (i === cur ? layers : one.layers).map(({ name }) => name).join());
  });

const addText = (page: Page, text: string) =>
  page.evaluate((name) => __velmoranImage.imAddText({ text: name, name }), text);

/** When the only comment was made, and on which page if that isn't the open one. */
const where = (page: Page) => page.locator('.imcmt small');

/** Whether anybody's pointer is drawn over the page. */
const isAnybodyShown = (page: Page) =>
  page.evaluate(() => {
    const canvas = document.querySelector<HTMLCanvasElement>('.impeople');
    const { width = 0, height = 0 } = canvas ?? {};
    const pixels = canvas?.getContext('2d')?.getImageData(0, 0, width, height).data;
    return pixels?.some((value) => value > 0) ?? false;
  });

test('comments and older versions find their pages, whatever has become of the others', async ({
  editor,
  page,
  browser,
  baseURL,
}) => {
  await editor.open('image');
  await expect(page.locator('#imStart')).toBeVisible();
  await page.evaluate(async () => {
    const { imStartDoc, imAddText, imAddPage, imSaveNow } = __velmoranImage;
    await imStartDoc(800, 600, 'Menu');
    imAddText({ text: 'Starters', name: 'Starters' });
    imAddPage();
    imAddText({ text: 'Mains', name: 'Mains' });
    await imSaveNow();
  });
  const code = await page.evaluate(() => __velmoranImage.imShareStart());
  await expect(page.locator('#imShareB')).toHaveText('Live');
  await page.locator('#imCmtB').click();
  await page.locator('#imCanvas').click({ position: { x: 400, y: 300 } });
  await page.getByRole('dialog').locator('input').fill('Too dear?');
  await page.keyboard.press('Enter');
  await expect(where(page)).not.toContainText('page');

  const friend = await (await browser.newContext({ baseURL })).newPage();
  await friend.goto(`/?edit=${code}#image`);
  await expect(friend.locator('#imShareB')).toHaveText('Live');
  await friend.locator('#imCmtB').click();
  await expect(where(friend)).toContainText('· page 2');

  // The first page goes: the comment is on the only one that is left, for both.
  await friend.locator('#imPages').getByRole('button', { name: 'Delete page' }).click();
  await expect.poll(() => words(page)).toEqual(['Mains']);
  await expect(where(friend)).not.toContainText('page');
  // Only now is the friend's pointer on the page that is looked at here.
  expect(await isAnybodyShown(page)).toBe(false);
  await friend.locator('#imCanvas').hover();
  await expect.poll(() => isAnybodyShown(page)).toBe(true);
  await friend.keyboard.press('Control+z');
  await expect.poll(() => words(page)).toEqual(['Starters', 'Mains']);

  // A version from before the design was shared, while somebody goes on with it.
  await addText(friend, 'Soup');
  await expect.poll(() => words(page)).toEqual(['Starters,Soup', 'Mains']);
  await page.locator('#imMore').click();
  await page.getByRole('menuitem', { name: 'Version history' }).click();
  await page.locator('[data-ver]').last().click();
  await expect.poll(() => words(friend)).toEqual(['Starters', 'Mains']);
  await expect(where(friend)).toContainText('· page 2');
  await friend.context().close();
});

test('what others do shows while the cursor stays in a text field', async ({
  editor,
  page,
  browser,
  baseURL,
}) => {
  await editor.open('image');
  await page.evaluate(() => __velmoranImage.imStartDoc(800, 600, 'Menu'));
  await addText(page, 'Soup');
  const code = await page.evaluate(() => __velmoranImage.imShareStart());
  const friend = await (await browser.newContext({ baseURL })).newPage();
  await friend.goto(`/?edit=${code}#image`);
  await expect(friend.locator('#imShareB')).toHaveText('Live');
  await page.locator('#imTxt').press('End');
  await page.keyboard.type(' of the');
  await addText(friend, 'Bread');
  await expect.poll(() => words(page)).toEqual(['Soup of the,Bread']);
  await page.keyboard.type(' day');
  await expect.poll(() => words(friend)).toEqual(['Soup of the day,Bread']);

  // The same on the page itself.
  await page.locator('#imCanvas').dblclick();
  await page.keyboard.press('End');
  await page.keyboard.type(' and');
  await friend.locator('#imTxt').press('Home');
  await friend.keyboard.type('Fresh ');
  await expect.poll(() => words(page)).toEqual(['Soup of the day,Fresh Bread and']);
  await page.keyboard.type(' tea');
  await expect.poll(() => words(friend)).toEqual(['Soup of the day,Fresh Bread and tea']);
  await friend.keyboard.type('dark ');
  await expect.poll(() => words(page)).toEqual(['Soup of the day,Fresh dark Bread and tea']);

  // A Japanese word is still being put together when the other one's arrives.
  const keyboard = await friend.context().newCDPSession(friend);
  await keyboard.send('Input.imeSetComposition', { text: 'なつ', selectionStart: 2, selectionEnd: 2 });
  await page.keyboard.type(' today');
  await expect
    .poll(() => friend.evaluate(() => JSON.stringify(__velmoranImage.IMC.copy?.latest)))
    .toContain('today');
  // The step ends, as after a moment's rest, and the page looks at what has come.
  await friend.locator('#imTxt').dispatchEvent('change');
  await friend.evaluate(() => dispatchEvent(new Event('pagehide')));
  await keyboard.send('Input.insertText', { text: '夏' });
  for (const field of [page.locator('#imEdit'), friend.locator('#imTxt')])
    await expect(field).toHaveValue('Fresh dark 夏Bread and tea today');
  await friend.context().close();
});
