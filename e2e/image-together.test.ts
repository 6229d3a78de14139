import type { BrowserContext, Page } from '@playwright/test';
import type { ImageEditorState } from '../src/image/core';
import { expect, media, read, test } from './kit';

declare const __velmoranImage: {
  IM: ImageEditorState;
  IMB: Map<string, { cv: HTMLCanvasElement }>;
  IMC: { ws: WebSocket | null };
  imAddText(options: object): void;
  imUndo(): void;
  imSaveNow(): Promise<boolean>;
  imSetTool(tool: string): void;
};
declare const __velmoran: { Store: { get(key: string): Promise<unknown> } };

const layers = (page: Page) =>
  page.evaluate(() =>
    __velmoranImage.IM.doc?.layers.map((layer) => ('text' in layer ? layer.text : layer.name)).join(),
  );
const type = (page: Page, text: string) =>
  page.evaluate((words) => __velmoranImage.imAddText({ text: words }), text);
const state = (page: Page) => page.locator('#imShareB');
/** Where a text stands on the page. */
const placeOf = (page: Page, text: string) =>
  page.evaluate((words) => {
    const layer = __velmoranImage.IM.doc!.layers.find((one) => 'text' in one && one.text === words)!;
    return { x: Math.round(layer.x), y: Math.round(layer.y) };
  }, text);

const middleOf = (page: Page, text: string) =>
  page.evaluate((words) => {
    const { doc, z, ox, oy } = __velmoranImage.IM;
    const { x, y, w, h } = doc!.layers.find((one) => 'text' in one && one.text === words)!;
    const { left, top } = document.querySelector('#imCanvas')!.getBoundingClientRect();
    return { x: left + ox + (x + w / 2) * z, y: top + oy + (y + h / 2) * z };
  }, text);

async function retype(page: Page, text: string, other: string): Promise<void> {
  const { x, y } = await middleOf(page, text);
  await page.mouse.dblclick(x, y);
  await page.locator('#imEdit').fill(other);
  await page.keyboard.press('Escape');
}

async function dragText(page: Page, text: string, by: [x: number, y: number]): Promise<void> {
  const at = await middleOf(page, text);
  await page.mouse.move(at.x, at.y);
  await page.mouse.down();
  await page.mouse.move(at.x + by[0], at.y + by[1], { steps: 5 });
  await page.mouse.up();
}

/** Somebody else, with a browser of their own. */
async function friend(context: BrowserContext, link: string): Promise<Page> {
  const other = await context.browser()!.newContext({ viewport: { width: 1440, height: 900 } });
  const page = await other.newPage();
  await page.goto(link);
  await expect(state(page)).toHaveText('Live');
  return page;
}

async function share(page: Page): Promise<string> {
  await page.locator('#imShareB').click();
  await page.locator('#imMeName').fill('Ana');
  await page.getByRole('button', { name: 'Get a link' }).click();
  const link = await page.locator('#imRoomL').inputValue();
  await page.getByRole('button', { name: 'Done' }).click();
  await expect(state(page)).toHaveText('Live');
  return link;
}

test('two people edit one design, lose each other and find each other again', async ({
  editor,
  page,
  context,
}) => {
  editor.expectError(/WebSocket|ERR_INTERNET_DISCONNECTED/);
  await editor.open('image');
  const photo = media('shore.photo.jpg', '-f lavfi -i testsrc2=s=800x600 -frames:v 1');
  await editor.pick(() => page.locator('#imOpenB').click(), photo);
  await expect.poll(() => layers(page)).toBe('shore.photo');
  const link = await share(page);

  const ben = await friend(context, link);
  expect(ben.url()).not.toContain('edit=');
  await expect.poll(() => layers(ben)).toBe('shore.photo');
  await expect(ben.locator('#imPeers')).toHaveText('A');
  await type(page, 'One');
  await expect.poll(() => layers(ben)).toBe('shore.photo,One');
  await type(ben, 'Two');
  await expect.poll(() => layers(page)).toBe('shore.photo,One,Two');

  // What one paints, the other sees.
  await ben.evaluate(() => __velmoranImage.imSetTool('brush'));
  await ben.mouse.move(600, 300);
  await ben.mouse.down();
  await ben.mouse.move(700, 350, { steps: 4 });
  await ben.mouse.up();
  const pictures = (one: Page) =>
    one.evaluate(() => {
      const { IM, IMB } = __velmoranImage;
      const ids = IM.doc!.layers.flatMap((layer) => ('src' in layer ? layer.src : []));
      return ids.map((id) => [id, IMB.get(id)?.cv.width]);
    });
  await expect.poll(async () => (await pictures(page)).length).toBe(2);
  expect(await pictures(page)).toEqual(await pictures(ben));
  await ben.evaluate(() => __velmoranImage.imUndo());
  await ben.evaluate(() => __velmoranImage.imSetTool('move'));
  await expect.poll(async () => (await pictures(page)).length).toBe(1);

  // Undoing takes back only one's own.
  await page.evaluate(() => __velmoranImage.imUndo());
  await expect.poll(() => layers(ben)).toBe('shore.photo,Two');
  expect(await layers(page)).toBe('shore.photo,Two');

  // Both go on while one of them is away.
  await context.setOffline(true);
  await page.evaluate(() => __velmoranImage.IMC.ws?.close());
  await expect(state(page)).toHaveText('Shared');
  await type(page, 'Away');
  await type(ben, 'Here');
  await dragText(ben, 'Two', [60, 0]);
  expect(await layers(page)).toBe('shore.photo,Two,Away');
  await context.setOffline(false);
  const both = /^shore\.photo,Two,(Here,Away|Away,Here)$/;
  await expect.poll(() => layers(page)).toMatch(both);
  await expect.poll(() => layers(ben)).toMatch(both);
  expect(await layers(ben)).toBe(await layers(page));
  expect(await placeOf(page, 'Two')).toEqual(await placeOf(ben, 'Two'));

  // A comment of one shows at the other, and goes for both, also when the connection had gone without a word.
  await page.evaluate(() => {
    __velmoranImage.IMC.ws!.send = () => {};
  });
  await page.locator('#imCmtB').click();
  await page.locator('#imCanvas').click({ position: { x: 300, y: 300 } });
  await page.getByRole('textbox', { name: 'Add a comment' }).fill('Larger?');
  await page.getByRole('button', { name: 'Save' }).click();
  await page.evaluate(() => __velmoranImage.IMC.ws!.close());
  await ben.locator('#imCmtB').click();
  await expect(ben.locator('.imcmt')).toContainText('Larger?');
  await ben.getByRole('button', { name: 'Resolve' }).click();
  await expect(page.locator('.imcmt')).toHaveCount(0);
  await ben.context().close();
});

test('of what two people have written at the same place, nothing is lost', async ({
  editor,
  page,
  context,
}) => {
  editor.expectError(/WebSocket|ERR_INTERNET_DISCONNECTED/);
  await editor.open('image');
  await page.locator('.imsz', { hasText: 'YouTube thumbnail' }).click();
  await type(page, 'Title');
  const link = await share(page);
  const ben = await friend(context, link);
  await expect.poll(() => layers(ben)).toBe('Title');

  // The page is closed before anybody has heard of the edit.
  await context.setOffline(true);
  await page.evaluate(() => __velmoranImage.IMC.ws?.close());
  await retype(page, 'Title', 'From Ana');
  expect(await page.evaluate(() => __velmoranImage.imSaveNow())).toBe(true);
  await page.close();
  await retype(ben, 'Title', 'From Ben');
  await context.setOffline(false);

  const again = await context.newPage();
  await again.goto('/#image');
  await expect(state(again)).toHaveText('Live');
  await expect.poll(() => layers(again)).toBe('From Ben');
  const versions = () =>
    again.evaluate(async () => JSON.stringify(await __velmoran.Store.get(`iver:${__velmoranImage.IM.pid}`)));
  await expect.poll(versions).toContain('From Ana');

  // The same design in a second tab is no other person's work: neither makes a copy.
  const tab = await context.newPage();
  await tab.goto('/#image');
  await expect(state(tab)).toHaveText('Live');
  await type(tab, 'More');
  await expect.poll(() => layers(again)).toBe('From Ben,More');
  for (const one of [tab, again, tab]) {
    await type(one, 'x');
    expect(await one.evaluate(() => __velmoranImage.imSaveNow())).toBe(true);
  }
  await expect(again.locator('#imDocName')).toHaveText('YouTube thumbnail');
  await expect.poll(() => layers(ben)).toBe('From Ben,More,x,x,x');
  await ben.context().close();
});

test('who comes while a picture is still on its way gets it, too', async ({ editor, page, context }) => {
  editor.expectError(/Failed to load resource/);
  await editor.open('image');
  await page.locator('.imsz', { hasText: 'YouTube thumbnail' }).click();
  const link = await share(page);
  let send = () => {};
  const sending = new Promise<void>((resolve) => {
    send = resolve;
  });
  await page.route('**/b/design/**', async (route) => {
    await sending;
    await route.continue();
  });
  const stored = page.waitForResponse((answer) => answer.url().endsWith('/p/design'));
  const data = read(media('shore.photo.jpg', '-f lavfi -i testsrc2=s=800x600 -frames:v 1'));
  await editor.drop('#imStage', [{ name: 'shore.jpg', type: 'image/jpeg', data }]);
  await stored;

  const ben = await friend(context, link);
  await expect.poll(() => layers(ben)).toBe('shore');
  const isThere = () =>
    ben.evaluate(() => {
      const [layer] = __velmoranImage.IM.doc!.layers;
      return 'src' in layer! && __velmoranImage.IMB.has(layer.src);
    });
  expect(await isThere()).toBe(false);
  send();
  await expect.poll(isThere).toBe(true);
  // And keeps it.
  const kept = () =>
    ben.evaluate(async () => {
      const record = await __velmoran.Store.get(`iproj:${__velmoranImage.IM.pid}`);
      return Object.keys((record as { bm: object }).bm).length;
    });
  await expect.poll(kept).toBe(1);
  await ben.context().close();
});
