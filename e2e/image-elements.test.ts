/*
 * Brings photos, frames, fonts, codes, logos and templates into the editor by drops, picks and
 * clicks, and checks what becomes of the layers. begin gives most tests an empty page of 800 by
 * 800, on which the positions in their assertions rest. Where a cut-out matters, the page is
 * exported without its background, and the alpha of points just inside and just outside the edge
 * is compared.
 */
import { readFileSync } from 'node:fs';
import type { Page } from '@playwright/test';
import type { DesignLayer, ImageEditorState } from '../src/image/core';
import { type Editor, expect, media, test } from './kit';
import { rawPhoto } from './kit/dng';

declare const __velmoranImage: {
  IM: ImageEditorState;
  imStartDoc(w: number, h: number): Promise<boolean>;
  imAddFrame(shape: string): DesignLayer;
  imSetSel(selection: HTMLCanvasElement): void;
  imExportCanvas(design: object): Promise<HTMLCanvasElement>;
  imUndo(): void;
};

/**
 * Short strings such as 'image Tower'. Before a design is there the result is undefined, which
 * lets a poll go on.
 */
const layers = (page: Page) =>
  page.evaluate(() => __velmoranImage.IM.doc?.layers.map(({ type, name }) => `${type} ${name}`));
/**
 * A copy comes back, so what a test keeps from it doesn't change with the page.
 */
const first = (page: Page) => page.evaluate(() => __velmoranImage.IM.doc!.layers[0]!);
const begin = async (editor: Editor, page: Page) => {
  await editor.open('image');
  await expect.poll(() => page.evaluate('!!window.__velmoranImage?.imStartDoc')).toBe(true);
  await page.evaluate(() => __velmoranImage.imStartDoc(800, 800));
};
const photo = () => ({
  name: 'far.shore.jpg',
  type: 'image/jpeg',
  data: readFileSync(media('shore.photo.jpg', '-f lavfi -i testsrc2=s=800x600 -frames:v 1')),
});

test('photos dropped on a frame fill it, and the others become layers', async ({ editor, page }) => {
  await begin(editor, page);
  await page.locator('[data-frame=circle]').click();
  const frame = await first(page);
  await editor.drop('#imStage', [photo()]);
  await expect.poll(() => layers(page)).toEqual(['image far.shore']);
  await page.evaluate(() => __velmoranImage.imUndo());

  const stage = (await page.locator('#imStage').boundingBox())!;
  // Mouse coordinates count from the corner of the window, hence the stage's own offset; this is
  // its middle, where the frame lies.
  const at = { clientX: stage.x + stage.width / 2, clientY: stage.y + stage.height / 2 };
  // Some systems know that this is a picture, but not that it has to be developed.
  await editor.drop('#imStage', [{ name: 'Tower.dng', type: 'image/x-adobe-dng', data: rawPhoto() }], at);
  await page.getByRole('button', { name: 'Open photo' }).click();
  await expect.poll(() => layers(page)).toEqual(['image Tower']);
  await page.evaluate(() => __velmoranImage.imUndo());
  await editor.drop('#imStage', [photo(), { ...photo(), name: 'second.jpg' }], at);
  await expect.poll(() => layers(page)).toEqual(['image far.shore', 'image second']);
  const { id, x, w, clip } = frame as Extract<DesignLayer, { type: 'frame' }>;
  // An 800×600 photo fills a square frame by its height: 600 / 800 = 0.75 of the width shows, and
  // the other 0.25 is cut off in two halves of 0.125. The filled frame keeps its id, place and
  // clip.
  expect(await first(page)).toMatchObject({ id, x, w, clip, crop: { x: 0.125, y: 0, w: 0.75, h: 1 } });
});

test('another grid takes the place of an empty one, and photos that come together fill it', async ({
  editor,
  page,
}) => {
  await begin(editor, page);
  await page.getByRole('button', { name: 'Photo grid 3 × 3' }).click();
  await page.getByRole('button', { name: 'Photo grid 3 columns' }).click();
  await expect.poll(() => layers(page)).toHaveLength(3);
  const names = ['one', 'two', 'three', 'four'];
  await editor.drop(
    '#imStage',
    names.map((name) => ({ ...photo(), name: `${name}.jpg` })),
  );
  await expect.poll(() => layers(page)).toEqual(names.map((name) => `image ${name}`));
  const places = await page.evaluate(() => __velmoranImage.IM.doc!.layers.map(({ x }) => Math.round(x)));
  // The columns start about 266.67 apart, which rounds to 272 and 538. No frame is left for the
  // fourth photo, so it becomes a layer of its own at 80.
  expect(places).toEqual([5, 272, 538, 80]);
});

test('a frame that was cut to a shape keeps it, whatever photo fills it', async ({ editor, page }) => {
  await begin(editor, page);
  await page.evaluate(() => {
    __velmoranImage.imAddFrame('square');
    // The selection is a canvas as large as the page, and its painted pixels are what is selected:
    // here x 200 to 300, y 200 to 600. Once it has become the mask, 290 must show the photo and
    // 310 nothing, although the photo comes later.
    const left = Object.assign(document.createElement('canvas'), { width: 800, height: 800 });
    left.getContext('2d')!.fillRect(200, 200, 100, 400);
    __velmoranImage.imSetSel(left);
  });
  await page.getByRole('button', { name: 'Use as mask' }).click();
  await editor.drop('#imStage', [photo()]);
  await expect.poll(() => layers(page)).toEqual(['image far.shore']);
  const opacities = () =>
    page.evaluate(async () => {
      const { IM, imExportCanvas } = __velmoranImage;
      const context = (await imExportCanvas({ ...IM.doc!, bg: null })).getContext('2d')!;
      return [290, 310].map((x) => context.getImageData(x, 400, 1, 1).data[3]);
    });
  expect(await opacities()).toEqual([255, 0]);
});

test('another photo in the place of one with a mask is cut out like it', async ({ editor, page }) => {
  await begin(editor, page);
  await editor.drop('#imStage', [photo()]);
  await expect.poll(() => layers(page)).toEqual(['image far.shore']);
  await page.evaluate(() => {
    const round = Object.assign(document.createElement('canvas'), { width: 800, height: 800 });
    const context = round.getContext('2d')!;
    // An end angle of 7 is past a full turn of about 6.28, so this is a whole circle.
    context.arc(400, 400, 150, 0, 7);
    context.fill();
    __velmoranImage.imSetSel(round);
  });
  await page.getByRole('button', { name: 'Use as mask' }).click();
  const { x, y, w, h } = await first(page);
  const tall = media('tall.png', '-f lavfi -i color=red:s=300x900 -frames:v 1');
  await editor.pick(() => page.locator('#imReplace').click(), tall);
  // The new picture is 300×900 and stays in the old box: its full width shows, and its height is
  // cropped.
  await expect.poll(() => first(page)).toMatchObject({ x, y, w, h, crop: { x: 0, w: 1 } });
  const opacities = await page.evaluate(async () => {
    const { IM, imExportCanvas } = __velmoranImage;
    const context = (await imExportCanvas({ ...IM.doc!, bg: null })).getContext('2d')!;
    const at = (across: number, down: number) => context.getImageData(across, down, 1, 1).data[3];
    // The circle has its middle at 400, 400 and a radius of 150. Points 140 away, upwards and to
    // the right, must be opaque, and those 160 away empty, so a mask squeezed in either direction
    // would show.
    return [at(400, 260), at(540, 400), at(400, 240), at(560, 400)];
  });
  expect(opacities).toEqual([255, 255, 0, 0]);
});

test('a code that is too long says so, and the page is drawn all the same', async ({ editor, page }) => {
  await begin(editor, page);
  // What is new is in hand at once, with its settings, whichever tool was used before.
  await page.keyboard.press('p');
  await page.locator('#imQrAdd').click();
  await page.getByRole('dialog').locator('input').press('Enter');
  const field = page.locator('#imQrT');
  await expect(field).toHaveValue(/^https:/);
  await field.fill('x'.repeat(2400));
  await expect(page.locator('#imRight')).toContainText('too long');
  await field.fill('hello');
  await expect(page.locator('#imRight')).not.toContainText('too long');
  // All of the typing is one step.
  await field.blur();
  // One undo goes back past both fills to the text the code began with.
  await page.evaluate(() => __velmoranImage.imUndo());
  await expect(field).toHaveValue(/^https:/);
});

test('a font of one weight gets bold on the page, as in saved files', async ({ editor, page }) => {
  await begin(editor, page);
  const data = readFileSync('node_modules/@fontsource/bangers/files/bangers-latin-400-normal.woff2');
  await editor.drop('#imStage', [{ name: 'brand.woff2', type: '', data }]);
  await page.locator('[data-bf]').click();
  await expect.poll(() => layers(page)).toEqual(['text Text']);
  // Counts opaque pixels whose red value is under 100; i % 4 === 0 picks the red bytes.
  const dark = () =>
    page.evaluate(() => {
      const canvas = document.querySelector<HTMLCanvasElement>('#imCanvas')!;
      const { data } = canvas.getContext('2d')!.getImageData(0, 0, canvas.width, canvas.height);
      return data.filter((value, i) => i % 4 === 0 && value < 100 && data[i + 3] === 255).length;
    });
  const weight = page.locator('#imRight').getByLabel('Weight');
  await weight.selectOption('Regular');
  await expect.poll(dark).toBeGreaterThan(0);
  const regular = await dark();
  await weight.selectOption('Black');
  // The file holds weight 400 alone, so the extra tenth of dark pixels has to come from strokes
  // that are thickened in drawing.
  await expect.poll(dark).toBeGreaterThan(1.1 * regular);
});

test('own fonts and logos are there again after a reload', async ({ editor, page }) => {
  await begin(editor, page);
  const font = readFileSync('node_modules/@fontsource/bangers/files/bangers-latin-400-normal.woff2');
  const file = (name: string, data = font) => ({ name, type: '', data });
  const fonts = page.locator('[data-bf]');
  // Whatever comes with fonts stays out, and the same font again takes the place of the first one.
  await editor.drop('#imStage', [file('2026 my-brand_font.woff2'), photo()]);
  await expect(fonts).toHaveText(['2026 my brand font']);
  await editor.drop('#imStage', [file('2026 my-brand_font.woff2'), file('Inter.woff2')]);
  await expect(editor.toast()).toContainText('Added 2 fonts.');
  await editor.drop('#imStage', [file('broken.ttf', Buffer.from('no font'))]);
  await expect(editor.toast()).toHaveText("Couldn't read broken.ttf.");
  expect(await layers(page)).toEqual([]);

  const mark = '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 20 10"><path d="M0 0h20v10z"/></svg>';
  // A type with a parameter after it has to count as SVG too.
  const logo = { name: 'mark.svg', mimeType: 'image/svg+xml;charset=utf-8', buffer: Buffer.from(mark) };
  await editor.pick(() => page.locator('#imLogoUp').click(), logo);
  await expect(page.locator('[data-logo]')).toHaveCount(1);

  await editor.reload();
  await expect(fonts).toHaveText(['2026 my brand font', 'Inter (mine)']);
  await fonts.first().click();
  const widths = () => {
    const context = document.createElement('canvas').getContext('2d')!;
    // The name is quoted because a CSS family name that starts with a digit isn't valid otherwise,
    // and canvas ignores a font it can't parse. With the own font missing, both widths would be
    // those of sans-serif, and the comparison would fail.
    return ['"2026 my brand font"', 'sans-serif'].map((family) => {
      context.font = `100px ${family}, sans-serif`;
      return context.measureText('Brand').width;
    });
  };
  const [own, other] = await page.evaluate(widths);
  expect(own).not.toBe(other);
  await page.locator('[data-logo]').click();
  await expect.poll(() => layers(page)).toEqual(['text Text', 'image mark']);
  // The drawing is 20 by 10, so 200 wide makes it 100 high, and (800 - 200) / 2 puts it at 300.
  expect(await page.evaluate(() => __velmoranImage.IM.doc!.layers[1])).toMatchObject({
    x: 300,
    w: 200,
    h: 100,
  });
  await page.getByRole('button', { name: 'Remove 2026 my brand font' }).click();
  await expect(fonts).toHaveText(['Inter (mine)']);
});

test('a template fills an empty page of its size, and else begins a design', async ({ editor, page }) => {
  await editor.open('image');
  await editor.useTemplate('Logo');
  await expect(page.locator('#imDocName')).toHaveText('Logo');
  const pid = () => page.evaluate(() => __velmoranImage.IM.pid);
  const before = await pid();
  await page.locator('[data-p=templates]').click();
  // The name has to stand at the start and be followed by the dot, so that Menu doesn't also find
  // Autumn menu.
  const pick = async (name: string) => {
    await page.locator('#imTplQ').fill(name);
    await page
      .locator('#imLeft')
      .getByRole('button', { name: new RegExp(`^${name} ·`) })
      .first()
      .click();
  };
  await pick('Menu');
  await expect(page.locator('#imDocName')).toHaveText('Menu');
  // The Logo page isn't empty, so Menu begins a design with an id of its own.
  expect(await pid()).not.toBe(before);

  await page.evaluate(() => __velmoranImage.imStartDoc(1080, 1080));
  const empty = await pid();
  await pick('Soft quote');
  await expect(page.locator('#imDocName')).toHaveText('Soft quote');
  // The page was empty and of the template's size, so the design is still the same one, and undo
  // empties it again.
  expect(await pid()).toBe(empty);
  await page.evaluate(() => __velmoranImage.imUndo());
  expect(await layers(page)).toEqual([]);
});
