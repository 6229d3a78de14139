/*
 * Drives the editor through its sources of ready-made material: fonts, icons, photos and graphics.
 * Each test opens a blank design of 1000 by 800, works the panels as a user would, and reads the
 * design back through the global that the page exposes. Listeners and routes are set before the
 * step that sends the requests, since one that has gone out can't be caught later. Where colour
 * matters, the design is exported to a canvas and its pixels are measured.
 */
import type { Page } from '@playwright/test';
import type { Drawable, ImageEditorState } from '../src/image/core';
import { type Editor, expect, test } from './kit';

declare const __velmoranImage: {
  IM: ImageEditorState;
  imStartDoc(w: number, h: number): Promise<boolean>;
  imExportCanvas(doc: Drawable, scale: number, transparent: boolean): Promise<HTMLCanvasElement>;
  imSaveNow(): Promise<boolean>;
  imUndo(): void;
};

/**
 * What comes back is a serialised copy, so changing it does nothing to the design; a change has to
 * be made inside `page.evaluate`. Without a document the `!` hides a null and the call throws.
 */
const layers = (page: Page) => page.evaluate(() => __velmoranImage.IM.doc!.layers);
const begin = async (editor: Editor, page: Page) => {
  await editor.open('image');
  // The global may appear some time after the editor opens, hence the poll. `!!` is needed because
  // a function can't be passed out of the page, but a boolean can.
  await expect.poll(() => page.evaluate('!!window.__velmoranImage?.imStartDoc')).toBe(true);
  await page.evaluate(() => __velmoranImage.imStartDoc(1000, 800));
};

test('a font of the catalogue is found, shown in its letters and given to the text', async ({
  editor,
  page,
}) => {
  const asked: string[] = [];
  page.on('request', (request) => {
    const { pathname, searchParams } = new URL(request.url());
    // A `text` parameter asks the font service for certain letters alone, which tells the samples
    // in the list from a font that is loaded in full.
    if (pathname.endsWith('/css2') && searchParams.has('text')) asked.push(searchParams.get('family')!);
  });
  await begin(editor, page);
  await page.locator('[data-tx="2"]').click();
  const button = page.locator('#imFontSel');
  await button.click();
  const picker = page.getByRole('dialog', { name: 'Choose a font' });
  await picker.getByRole('button', { name: 'Serif', exact: true }).click();
  await expect(picker.getByRole('option', { name: 'Inter', exact: true })).toHaveCount(0);
  await picker.getByRole('button', { name: 'All' }).click();
  await picker.getByRole('searchbox').fill('roboto sl');
  await expect(picker.getByRole('option')).toHaveText(['Roboto Slab']);
  // Waiting for the wanted request first gives the check after it some meaning: by then the list
  // has begun to fetch its samples.
  await expect.poll(() => asked).toContain('Roboto Slab');
  // A family far down the list isn't fetched for its name.
  expect(asked).not.toContain('Work Sans');
  await page.keyboard.press('ArrowDown');
  await page.keyboard.press('Enter');
  await expect(picker).toHaveCount(0);
  await expect(button).toHaveText('Roboto Slab');
  expect((await layers(page))[0]).toMatchObject({ font: 'Roboto Slab' });

  await button.click();
  // Escape must end with the picker and not act on the editor behind it: the button has the focus
  // again and the text's field is still there.
  await page.keyboard.press('Escape');
  await expect(picker).toHaveCount(0);
  await expect(button).toBeFocused();
  await expect(page.locator('#imTxt')).toBeVisible();
});

test('icons take a colour that shows on the page, emoji keep theirs', async ({ editor, page }) => {
  await begin(editor, page);
  await page.evaluate(() => {
    __velmoranImage.IM.doc!.bg = '#101010';
  });
  await page.locator('#imIcQ').fill('fire');
  await page.keyboard.press('Enter');
  await page.locator('[data-icon="noto:fire"]').click();
  // Adding is asynchronous. Without this wait the second icon could come in first, and the order
  // of the layers below would be open.
  await expect.poll(async () => (await layers(page)).length).toBe(1);
  await page.locator('[data-icset*=lucide]').click();
  const line = page.locator('[data-icon="lucide:fire-extinguisher"]');
  await expect(line.locator('img')).toHaveAttribute('src', /color=/);
  await line.click();
  await expect.poll(async () => (await layers(page)).length).toBe(2);
  // Both sit in the middle of the page: (1000 - 200) / 2 = 400 and (800 - 200) / 2 = 300.
  expect(await layers(page)).toMatchObject([
    { name: 'Emoji fire', x: 400, y: 300, w: 200, h: 200 },
    { name: 'Icon fire extinguisher', x: 400, y: 300, w: 200, h: 200 },
  ]);
  /** Of each layer alone: how colourful it gets, and how bright. */
  const colours = await page.evaluate(async () => {
    const { doc } = __velmoranImage.IM;
    const found: { colourful: number; bright: number }[] = [];
    for (const layer of doc!.layers) {
      // A shallow copy of the document with a single layer leaves the real one alone, and
      // `transparent` keeps the dark background out of the pixels.
      const canvas = await __velmoranImage.imExportCanvas({ ...doc!, layers: [layer] }, 1, true);
      const { data } = canvas.getContext('2d')!.getImageData(0, 0, canvas.width, canvas.height);
      let [colourful, bright] = [0, 0];
      for (let i = 0; i < data.length; i += 4) {
        // Soft edges are skipped, as the colour of a half transparent pixel is rounded and could
        // look tinted where the icon is not.
        if (data[i + 3]! < 255) continue;
        // Red minus blue is 0 for any grey and large for flames: (255, 160, 0) gives 255, (255,
        // 255, 255) gives 0.
        colourful = Math.max(colourful, data[i]! - data[i + 2]!);
        bright = Math.max(bright, data[i + 2]!);
      }
      found.push({ colourful, bright });
    }
    return found;
  });
  expect(colours[0]!.colourful).toBeGreaterThan(100);
  expect(colours[1]).toEqual({ colourful: 0, bright: 255 });
  await page.evaluate(() => __velmoranImage.imUndo());
  await page.evaluate(() => __velmoranImage.imUndo());
  expect(await layers(page)).toEqual([]);
});

test('more photos follow without repeating any, and illustrations are searched apart', async ({
  editor,
  page,
}) => {
  const asked: string[] = [];
  const item = (id: string) => ({ id, title: id, file: `https://photos.example/${id}.jpg`, w: 40, h: 20 });
  await page.route('**/api/stock?*', (route) => {
    const { searchParams } = new URL(route.request().url());
    const [type, q, number] = ['type', 'q', 'page'].map((name) => searchParams.get(name));
    // The templates on the start screen look for photos of their own.
    if (type === 'photo' && q !== 'boats') return route.fulfill({ json: { items: [] } });
    asked.push(`${type} ${q} ${number}`);
    // Page 1 gives a and b, page 2 gives b and c, page 3 gives c alone. So b has to be dropped
    // once, and the third answer holds nothing new, upon which the button for more has to go away.
    const ids = number === '1' ? ['a', 'b'] : ['b', 'c'];
    return route.fulfill({ json: { items: Number(number) > 2 ? [item('c')] : ids.map(item) } });
  });
  await page.route(/openverse/, (route) =>
    route.fulfill({ json: { results: [] }, headers: { 'Access-Control-Allow-Origin': '*' } }),
  );
  await begin(editor, page);
  await page.locator('#imTabs [data-p=photos]').click();
  await page.locator('#imSQ').fill('boats');
  await page.keyboard.press('Enter');
  const found = page.locator('[data-si]');
  const titles = () => found.evaluateAll((all) => all.map((one) => (one as HTMLElement).title));
  await expect.poll(titles).toEqual(['a', 'b']);
  const more = page.locator('#imPhMore');
  await more.click();
  await expect.poll(titles).toEqual(['a', 'b', 'c']);
  await more.click();
  await expect(more).toHaveCount(0);
  // With an empty field, the illustrations are searched for “background”, and the count of pages
  // starts at 1 again.
  await page.locator('#imSQ').fill('');
  await page.locator('[data-pht=illus]').click();
  await expect(more).toBeVisible();
  expect(asked).toEqual(['photo boats 1', 'photo boats 2', 'photo boats 3', 'illus background 1']);
});

test('graphics take a colour when they have but one, and come without scripts', async ({ editor, page }) => {
  let searches = 0;
  page.on('request', (request) => {
    if (request.url().includes('/icons/search')) searches++;
  });
  await begin(editor, page);
  const found = page.locator('#imLibRes [data-lib]');
  // Nothing is asked for before somebody gets there.
  await expect(found).toHaveCount(0);
  expect(searches).toBe(0);
  await page.locator('#imLibQ').scrollIntoViewIfNeeded();
  await expect(found.first()).toBeVisible();
  await page.locator('#imLibQ').fill('anchor');
  const anchor = page.locator('[data-lib="lucide:anchor"]');
  await anchor.click();
  await expect.poll(async () => (await layers(page)).length).toBe(1);
  expect((await layers(page))[0]).toMatchObject({ type: 'svg', color: '#111111', w: 144, name: 'anchor' });

  // Red minus green over all pixels: #111111 gives 17 - 17 = 0 and #ff0000 gives 255 - 0 = 255, so
  // the result tells whether the chosen colour reached the picture.
  const reddest = () =>
    page.evaluate(async () => {
      const canvas = await __velmoranImage.imExportCanvas(__velmoranImage.IM.doc!, 1, true);
      const { data } = canvas.getContext('2d')!.getImageData(0, 0, canvas.width, canvas.height);
      return data.reduce((most, value, i) => (i % 4 === 0 ? Math.max(most, value - data[i + 1]!) : most), 0);
    });
  expect(await reddest()).toBe(0);
  await page.locator('#imSvgC').fill('#ff0000');
  expect(await reddest()).toBe(255);
  // Saved explicitly, so that the reload can't come before the design is stored.
  await page.evaluate(() => __velmoranImage.imSaveNow());
  await editor.reload();
  await expect.poll(() => page.evaluate('window.__velmoranImage?.IM?.doc?.layers.length')).toBe(1);
  expect(await reddest()).toBe(255);

  // The browser tells of it while it reads the text, and runs nothing.
  editor.expectError(/inline event handler/);
  // The picture mixes what has to go with what has to stay: a script, an event handler, foreign
  // markup and addresses outside, next to a path that refers to `#b` within the picture itself.
  await page.route('**/api/icons/**/*.svg*', (route) =>
    route.fulfill({
      contentType: 'image/svg+xml',
      body: `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 9 9" onload="alert(1)"><script>alert(2)</script>
        <foreignObject><p xmlns="http://www.w3.org/1999/xhtml">x</p></foreignObject>
        <image href="https://outside.example/a.png"/><a href="javascript:alert(3)"><path id="kept" d="M0 0h9v9z" fill="url('#b')"/></a>
        <path style="fill:url(https://outside.example/b)" d="M0 0h9"/>
        <path style="mask:image-set('https://outside.example/c' 1x)" d="M0 0h9"/></svg>`,
    }),
  );
  await page.locator('[data-libk=stickers]').click();
  await page.locator('#imLibQ').fill('anchor');
  await page.locator('[data-lib="noto:anchor"]').click();
  await expect.poll(async () => (await layers(page)).length).toBe(2);
  const [, sticker] = (await layers(page)) as { svg: string; color: string | null }[];
  expect(sticker!.color).toBeNull();
  expect(sticker!.svg).toContain(`id="kept" d="M0 0h9v9z" fill="url('#b')"`);
  // `script` also catches the `javascript:` link, and `outside` covers the image, the `url()` and
  // the `image-set()`.
  expect(sticker!.svg).not.toMatch(/script|onload|foreign|outside|alert/);
  await expect(page.locator('#imSvgC')).toHaveCount(0);

  // Of several routes that match, Playwright asks the one registered last, so this one takes over
  // from the picture above.
  await page.route('**/api/icons/**/*.svg*', (route) => route.fulfill({ status: 404 }));
  editor.expectError(/404/);
  await page.locator('[data-lib="noto:anchor"]').click();
  await expect(editor.toast()).toHaveText("Couldn't get that one.");

  await page.route('**/api/icons/search*', (route) => route.fulfill({ status: 500 }));
  editor.expectError(/500/);
  await page.locator('#imLibQ').fill('boat');
  await expect(page.locator('#imLibRes')).toHaveText('The library needs an internet connection.');
});
