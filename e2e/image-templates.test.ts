/*
 * Drives the templates from the start screen to the finished design: finding a card, photos that
 * fill its frames, text that fits its place, and cards drawn with the right letters. Search
 * answers, photos and fonts come from routes or from a server started on a folder of the test's
 * own, so a test can decide what arrives, when, and whether it fails. types and shows tell whether
 * photos have come, in the open design and on a card; middleOf turns a text layer into a point to
 * double-click on the canvas.
 */
import { cpSync, mkdirSync, writeFileSync } from 'node:fs';
import { join, resolve } from 'node:path';
import type { Locator, Page } from '@playwright/test';
import { startSite } from '../server/server';
import type { ImageEditorState, TextLayer } from '../src/image/core';
import { expect, media, test } from './kit';

declare const __velmoranImage: {
  IM: ImageEditorState;
  imAddText(options: object): void;
  imUndo(): void;
};

const card = (page: Page, name: string) =>
  page.locator('#imTplHome').getByRole('button', { name, exact: true });
const types = (page: Page) =>
  page.evaluate(() =>
    __velmoranImage.IM.doc?.layers.map(({ type }) => type).filter((type) => /frame|image/.test(type)),
  );
/** Whether the middle of a card has nothing but that part of red, green and blue; `null` before it is drawn. */
const shows = (of: Locator, part: 0 | 1 | 2) =>
  of.locator('canvas').evaluate((canvas: HTMLCanvasElement, own) => {
    const { width, height } = canvas;
    if (!width) return null;
    const { data } = canvas.getContext('2d')!.getImageData(width / 2, 0.7 * height, 1, 1);
    // Pure green such as 0, 160, 0 gives true for part 1 and false for the others; a grey or white
    // middle gives false for all three.
    return [0, 1, 2].every((i) => (i === own ? data[i]! > 100 : data[i]! < 60));
  }, part);

const picture = (name: string, colour: string, size: string) =>
  media(name, `-f lavfi -i color=${colour}:s=${size} -frames:v 1`);

/** The size can be read from such a file, and nothing else. */
const BROKEN = Buffer.from('89504e470d0a1a0a0000000d49484452000003200000032008020000000000000000', 'hex');

test('the baker who types "taart" gets a design with photos, and undo takes only those back', async ({
  editor,
  page,
}, info) => {
  const data = info.outputPath('data');
  const photos = join(data, 'media/photo/croissant bakery');
  mkdirSync(photos, { recursive: true });
  writeFileSync(join(photos, 'a.png'), BROKEN);
  cpSync(picture('wide.jpg', '0x00a000', '900x300'), join(photos, 'b.jpg'));
  // Port 0 lets the system pick a free one, so the address is known only now; the built site must
  // already be in dist/site.
  const { end, address } = await startSite({ site: resolve('dist/site'), data, port: 0 });
  // continue goes straight to the network, so no handler registered earlier for these searches can
  // answer in the server's place.
  await page.route('**/api/stock?*', (route) => route.continue());
  await page.goto(`${address}/#image`);
  await page.locator('#imTplQh').pressSequentially('taart');
  const bakery = card(page, 'Fresh bakery · Instagram post');
  await expect(bakery).toBeInViewport();
  // Only b.jpg is green, so the card can't have ended up with the broken a.png.
  await expect.poll(() => shows(bakery, 1)).toBe(true);
  await page.keyboard.press('Enter');
  await expect(page.locator('#imTplQh')).toBeFocused();
  expect(page.url()).toBe(`${address}/#image`);

  await bakery.click();
  await expect(editor.toast()).toHaveText(
    'Photos added from the free library. Click one to swap it, or drop your own.',
  );
  expect(await types(page)).toEqual(['image']);
  // The photo is 900 × 300, wider in shape than the frame, so all of its height is used and only
  // the sides are cut off.
  const photo = await page.evaluate(() => __velmoranImage.IM.doc!.layers.find(({ type }) => type === 'image'));
  // The middle of it, in the frame's own shape.
  expect(photo).toMatchObject({ clip: 'blob', name: 'Photo', crop: { y: 0, h: 1 } });
  // Another one takes just its place.
  const { x, y, w, h } = photo!;
  const middle = await page.evaluate(
    ([across, down]) => {
      // From the design to the stage: with z 0.5 and ox 20, a point at 540 lies at 20 + 540 × 0.5
      // = 290.
      const { z, ox, oy } = __velmoranImage.IM;
      return { x: ox + across! * z, y: oy + down! * z };
    },
    [x + w / 2, y + h / 2],
  );
  await page.locator('#imCanvas').click({ position: middle });
  await editor.pick(() => page.locator('#imReplace').click(), picture('tall.png', 'red', '300x900'));
  const now = () => page.evaluate(() => __velmoranImage.IM.doc!.layers.find(({ type }) => type === 'image'));
  // The tall photo is cut the other way, with all its width kept, while place, size and shape stay
  // as they were.
  await expect.poll(now).toMatchObject({ x, y, w, h, clip: 'blob', crop: { x: 0, w: 1 } });
  await page.evaluate(() => __velmoranImage.imUndo());
  // The first undo brought back the earlier photo, the second empties the frame; the design opened
  // from the template stays.
  await page.evaluate(() => __velmoranImage.imUndo());
  expect(await types(page)).toEqual(['frame']);
  await expect(page.locator('#imDocName')).toHaveText('Fresh bakery');
  await end();
});

const item = {
  id: 1,
  title: 'Team',
  file: 'https://photos.example/team.jpg',
  thumb: 'https://photos.example/team.jpg',
};

test('photos that come late fill the frames that are still empty, and disturb nobody', async ({
  editor,
  page,
}) => {
  await page.route('**/api/stock?*', (route) => route.fulfill({ json: { items: [item] } }));
  await editor.open('image');
  let arrive = () => {};
  // Requests for the file wait on this promise, so the test can work in the design before any
  // photo is there.
  const late = new Promise<void>((resolve) => {
    arrive = resolve;
  });
  await page.route('**/api/file?*', async (route) => {
    await late;
    await route.fulfill({ path: picture('team.jpg', 'blue', '400x600'), contentType: 'image/jpeg' });
  });
  await editor.useTemplate('We are hiring');
  expect(await types(page)).toEqual(['frame', 'frame', 'frame']);
  await page.evaluate(() => {
    const { IM } = __velmoranImage;
    const [first] = IM.doc!.layers.filter(({ type }) => type === 'frame');
    IM.sel = [first!.id];
  });
  await page.locator('#imCanvas').focus();
  await page.keyboard.press('Delete');
  expect(await types(page)).toEqual(['frame', 'frame']);
  await page.locator('#imCanvas').dblclick({ position: await middleOf(page, 'Your desk is waiting') });
  await expect(page.locator('#imEdit')).toBeFocused();
  await page.keyboard.type('Come and ');
  // This only resolves the promise; the waiting routes go on at the next await, and by then
  // waitForResponse is listening.
  arrive();
  const files = page.waitForResponse('**/api/file?*');
  await files;
  await page.keyboard.type('join us');
  await expect(page.locator('#imEdit')).toBeFocused();
  // The photos are here, but text is being edited, so the frames have to wait until Escape ends
  // that.
  expect(await types(page)).toEqual(['frame', 'frame']);
  await page.keyboard.press('Escape');
  // Two, not three: the deleted frame gets no photo. Both come in as one step, so a single undo
  // empties them again.
  await expect.poll(() => types(page)).toEqual(['image', 'image']);
  await page.evaluate(() => __velmoranImage.imUndo());
  expect(await types(page)).toEqual(['frame', 'frame']);
});

/** On the stage. */
const middleOf = (page: Page, text: string) =>
  page.evaluate((wanted) => {
    const { doc, z, ox, oy } = __velmoranImage.IM;
    const { x, y, w, h } = doc!.layers.find((layer) => layer.type === 'text' && layer.text === wanted)!;
    return { x: ox + (x + w / 2) * z, y: oy + (y + h / 2) * z };
  }, text);

test('long words keep to their place in a design, and short ones are as large again as before', async ({
  editor,
  page,
}) => {
  await editor.open('image');
  await editor.useTemplate('Sale post');
  const [line, button] = ['off everything until Sunday', 'Shop now'];
  /** The text that is chosen, and the shape of the button. */
  const boxes = () =>
    page.evaluate(() => {
      const { doc, sel } = __velmoranImage.IM;
      const text = doc!.layers.find(({ id }) => id === sel[0])! as TextLayer;
      return { text, pill: doc!.layers.find(({ type }) => type === 'shape')! };
    });
  const type = async (into: string, words: string) => {
    // Typing after the double-click replaces the whole text, which is why a later call can look
    // for exactly the words typed before.
    await page.locator('#imCanvas').dblclick({ position: await middleOf(page, into) });
    await page.keyboard.type(words);
    await page.keyboard.press('Escape');
    return boxes();
  };
  const long =
    'off all swimwear, sandals, sunglasses, beach towels and parasols in both of our shops until Sunday';
  const full = await type(line, long);
  expect(full.text.y + full.text.h).toBeLessThanOrEqual(full.pill.y);
  const short = await type(long, 'off everything');
  // Shorter words must get their size back, so it can't only ever shrink; from 30 when full it has
  // to rise above 39.
  expect(short.text.size).toBeGreaterThan(1.3 * full.text.size);
  const { text, pill } = await type(button, 'See everything that is left in the shop');
  expect(text.h).toBeLessThan(pill.h);
  await page.evaluate(() => __velmoranImage.imUndo());
  // One undo gives back both the words and the size, 0.041 × 1080 = 44.28.
  expect((await boxes()).text).toMatchObject({ text: button, size: 0.041 * 1080 });

  // A size that somebody has chosen is theirs.
  await page.locator('#imSize').fill('40');
  // A size set by the template would shrink for words this long; a chosen one stays 40.
  expect((await type(button, long)).text.size).toBe(40);
});

test('a search that fails is tried again the next time', async ({ editor, page }) => {
  editor.expectError(/500/);
  let isWell = false;
  await page.route('**/api/stock?*', (route) =>
    isWell
      ? route.fulfill({ json: { items: [item] } })
      : route.fulfill({ status: 500, json: { error: 'failed' } }),
  );
  await page.route('**/api/file?*', (route) =>
    route.fulfill({ path: picture('team.jpg', 'blue', '400x600'), contentType: 'image/jpeg' }),
  );
  const failure = page.waitForResponse('**/api/stock?*');
  await editor.open('image');
  await failure;
  const menu = card(page, 'Autumn menu · Instagram post');
  // False, not null: the card is drawn even though its search failed, just without the blue photo.
  await expect.poll(() => shows(menu, 2)).toBe(false);
  isWell = true;
  await page.locator('.imsz').first().click();
  // Coming back to the start screen is what sets off the new search.
  await page.locator('#imBack').click();
  await expect.poll(() => shows(menu, 2)).toBe(true);
});

test('words and kinds are shared by start screen and editor, and more cards leave the page where it is', async ({
  editor,
  page,
}) => {
  await page.route('**/api/ai/text', (route) => route.abort());
  editor.expectError(/ERR_FAILED/);
  await editor.open('image');
  const start = page.locator('#imTplHome [data-tpl]');
  const chosen = (at: string) => page.locator(`${at} [aria-pressed=true]`);
  await expect(start).toHaveCount(18);
  await expect(start.first()).toHaveAccessibleName('Weekend sale · Instagram post');
  await expect(chosen('#imTplCats')).toHaveText('All 1,305,847');
  const scrolled = () => page.locator('#imStart').evaluate(({ scrollTop }) => scrollTop);
  const more = page.getByRole('button', { name: 'Show more templates' });
  await more.scrollIntoViewIfNeeded();
  const before = await scrolled();
  await more.press('Enter');
  // That is 36 more than the first 18. The first new card is nth(18), counted from 0, and Tab must
  // lead there from where the button was.
  await expect(start).toHaveCount(54);
  expect(await scrolled()).toBe(before);
  await page.keyboard.press('Tab');
  await expect(start.nth(18)).toBeFocused();

  await page.locator('#imTplCats [data-tcat=Brand]').click();
  // Sixteen are fewer than the first 18, so nothing is left for the button to show.
  await expect(start).toHaveCount(16);
  await expect(more).toHaveCount(0);
  // Quotes, a tag and an emoji must come back as plain text, both in the note and in the AI
  // dialog.
  await page.locator('#imTplQh').fill('<b>“%” 🎂');
  await expect(chosen('#imTplCats')).toHaveAttribute('data-tcat', 'All');
  await expect(page.locator('#imTplNote26')).toContainText('Nothing matched “<b>“%” 🎂” yet');
  await page.getByRole('button', { name: 'let AI design it' }).click();
  await expect(page.getByLabel('What it is for')).toHaveValue('<b>“%” 🎂');
  await page.keyboard.press('Escape');
  await page.locator('#imTplQh').fill('  ');
  await expect(page.locator('#imTplNote26')).toBeHidden();
  await page.locator('#imTplQh').fill('wedding');

  await page.locator('.imsz').first().click();
  await page.locator('[data-p=templates]').click();
  const tab = page.locator('#imTplTab [data-tpl]');
  await expect(page.getByPlaceholder('Search 1,305,847 templates')).toHaveValue('wedding');
  await expect(tab).toHaveCount(40);
  await page.locator('#imTplPanelMore').click();
  // 40 at first and 60 more; choosing a kind keeps the 100, while new words start again at 40.
  await expect(tab).toHaveCount(100);
  await page.locator('#imTplKinds [data-tcat=Print]').click();
  await expect(tab).toHaveCount(100);
  await page.locator('#imTplQ').fill('yoga');
  await expect(tab).toHaveCount(40);
  await expect(chosen('#imTplKinds')).toHaveText('Print');
  await page.locator('#imBack').click();
  await expect(page.locator('#imTplQh')).toHaveValue('yoga');
  await expect(chosen('#imTplCats')).toHaveAttribute('data-tcat', 'Print');
});

test('a card with italic words is drawn with their letters, however late these come', async ({ page }) => {
  let come = () => {};
  const late = new Promise<void>((resolve) => {
    come = resolve;
  });
  await page.route('**/api/fonts/css2?*', (route) => {
    const family = new URL(route.request().url()).searchParams.get('family')!.split(':')[0]!;
    const face = (style: string) =>
      `@font-face { font-family: "${family}"; font-style: ${style}; font-weight: 100 900; src: url(/${style}.woff2); }`;
    return route.fulfill({ contentType: 'text/css', body: face('normal') + face('italic') });
  });
  const path = 'src/shell/fonts/instrument-sans-latin-wght-normal.woff2';
  await page.route('**/normal.woff2', (route) => route.fulfill({ path }));
  await page.route('**/italic.woff2', async (route) => {
    await late;
    // Italic gets the letters of another font, so that the card looks different once they are
    // used.
    await route.fulfill({ path: path.replace('instrument-sans', 'jetbrains-mono') });
  });
  await page.goto('/#image');
  await page.locator('#imTplQh').fill('Weekend sale');
  const canvas = card(page, 'Weekend sale · Instagram post').locator('canvas');
  /** How many colours it has: letters have soft edges. */
  const colours = () =>
    canvas.evaluate((drawn: HTMLCanvasElement) => {
      if (!drawn.width) return 0;
      const { data } = drawn.getContext('2d')!.getImageData(0, 0, drawn.width, drawn.height);
      return new Set(new Uint32Array(data.buffer)).size;
    });
  await expect.poll(colours).toBeGreaterThan(20);
  const look = () => canvas.evaluate((drawn: HTMLCanvasElement) => drawn.toDataURL());
  // Taken while the italic file is still held back; if the card weren't drawn again after come, it
  // would stay equal and the last check would fail.
  const before = await look();
  come();
  await expect.poll(async () => (await look()) === before).toBe(false);
});
