/*
 * Checks that animated designs look right over time, in the saved film, in the player and in
 * single pictures drawn for a given moment. The films use flat areas in strong colours, so that
 * the pixels of a decoded frame tell which page and which layers are showing. Expected frames
 * follow from 30 frames a second and the times that were set. Shapes are changed directly through
 * the global, and `imAll` is called before the test goes on to the panel or the export.
 */
import type { Page } from '@playwright/test';
import type { Drawable, ImageEditorState, ShapeLayer, TextLayer } from '../src/image/core';
import { type Editor, expect, pictures, probe, test } from './kit';

declare const __velmoranImage: {
  IM: ImageEditorState;
  imStartDoc(w: number, h: number, name?: string, bg?: string | null): Promise<boolean>;
  imAddShape(kind: string): ShapeLayer;
  imAddText(options: Partial<TextLayer>): TextLayer;
  imAddPage(copy?: boolean): void;
  imAll(): void;
  imRenderAt(context: CanvasRenderingContext2D, page: Drawable, time: number): void;
  imExportCanvas(page: Drawable): Promise<HTMLCanvasElement>;
};

/** A red page whose blue square comes in from the left, and a green one. */
async function beginFilm(editor: Editor, page: Page): Promise<void> {
  await editor.open('image');
  await expect(page.locator('#imSizes')).toBeVisible();
  await page.evaluate(async () => {
    await __velmoranImage.imStartDoc(320, 160, 'Moving', '#ff0000');
    Object.assign(__velmoranImage.imAddShape('rect'), { x: 160, y: 0, w: 160, h: 160, fill: '#0000ff' });
    __velmoranImage.imAll();
  });
  // The square is still selected, so these settings are its own: it starts at 0.5 s and has come
  // in whole at 1 s.
  const panel = page.locator('#imRight');
  await panel.getByText('Animate', { exact: true }).click();
  await panel.getByRole('button', { name: 'Wipe' }).click();
  await panel.getByRole('slider', { name: 'Starts at' }).fill('0.5');
  await panel.getByRole('slider', { name: 'Takes' }).fill('0.5');
  await page.locator('#imPages').getByRole('button', { name: 'Add a page' }).click();
  await page.evaluate(() => {
    __velmoranImage.IM.doc!.bg = '#00ff00';
    __velmoranImage.imAll();
  });
  // Belongs to the new page, which is the current one. The first keeps its 3 seconds, so the film
  // lasts 4.
  await panel.getByRole('slider', { name: 'Page time' }).fill('1');
  // More than one button can bear this name; the last is for the change from page to page.
  await panel.getByRole('button', { name: 'Slide', exact: true }).last().click();
}

const SIDE = 8;

/** The main colours at the left and the right of each picture. */
function ends(file: string): string[] {
  const bytes = pictures(file, SIDE, SIDE);
  // The largest of the three bytes names the colour: (20, 30, 220) gives `b`. The bytes must come
  // in the order of the letters in 'rgb'.
  const main = (at: number) => {
    const colour = bytes.subarray(at, at + 3);
    return 'rgb'[colour.indexOf(Math.max(...colour))]!;
  };
  // 192 bytes a picture. The two samples are the ends of the top row, 21 bytes apart.
  const size = 3 * SIDE * SIDE;
  return Array.from(
    { length: bytes.length / size },
    (_, i) => main(size * i) + main(size * i + 3 * (SIDE - 1)),
  );
}

test('an animated design is saved as a film in which every layer comes when it is due', async ({
  editor,
  page,
}) => {
  await beginFilm(editor, page);
  await page.locator('#imDl').click();
  await expect(page.locator('#ieF')).toHaveValue('mp4');
  await expect(page.locator('#ieF option').first()).toHaveText('MP4 video (animated)');
  await expect(page.locator('#ieInfo')).toContainText('4.0 seconds, 2 pages.');
  await expect(page.locator('#ieP')).toHaveValue('all');
  await expect(page.locator('#ieF')).toBeFocused();
  const video = await editor.saved(() => page.keyboard.press('Enter'));
  const [stream, ...others] = probe(video).streams;
  expect(stream).toMatchObject({ codec_name: 'h264', width: 320, height: 160 });
  expect(others).toEqual([]);
  const looks = ends(video);
  expect(looks).toHaveLength(120);
  expect(looks.slice(0, 15)).toEqual(Array(15).fill('rr'));
  // From frame 30, at 1 s, the square is in place; frame 90, at 3 s, begins the change of pages
  // and still shows the first one.
  expect(looks.slice(30, 91)).toEqual(Array(61).fill('rb'));
  // The green page pushes the others out to the left.
  expect(looks[91]).toBe('rg');
  // Six frames on from 90, the first page has moved by about half its width or more, so its blue
  // half has reached the left edge.
  expect(looks[96]).toBe('bg');
  expect(looks.slice(105)).toEqual(Array(15).fill('gg'));

  await page.locator('#imDl').click();
  await page.locator('#ieF').selectOption('agif');
  await expect(page.locator('#ieF')).toBeFocused();
  const gif = await editor.saved(() => page.keyboard.press('Enter'));
  expect(gif).toMatch(/Moving\.gif$/);
  expect(Number(probe(gif).format.duration)).toBeCloseTo(4, 1);
  // Sets leave out how long each look lasts. What counts is that all five occur and no other does.
  expect(new Set(ends(gif))).toEqual(new Set(['rr', 'rb', 'rg', 'bg', 'gg']));
});

test('the player goes on by itself and keeps to the design as it was', async ({ editor, page }) => {
  await beginFilm(editor, page);
  await page.locator('#imPlay').click();
  const at = page.locator('.impres [role=status]');
  await expect(at).toHaveText('2 / 2');
  await expect(at).toHaveText('1 / 2');
  // Page two comes back after page one, so the player starts over instead of stopping at the end.
  await expect(at).toHaveText('2 / 2');
  await page.keyboard.press('Escape');
  await expect(page.locator('.impres')).toHaveCount(0);
  // One chip moves all layers and shows it.
  await page.locator('.impgt').first().click();
  await page.locator('#imRight').getByRole('button', { name: 'Pop', exact: true }).click();
  await expect(at).toHaveText('1 / 2');
  await page.getByRole('button', { name: 'Close (Esc)' }).click();
  const animation = () => page.evaluate(() => __velmoranImage.IM.doc!.layers[0]!.anim?.in);
  expect(await animation()).toBe('pop');
  await page.locator('#imUndo').click();
  expect(await animation()).toBe('wipe');
});

test('once all layers have come, the page looks as its picture does', async ({ editor, page }) => {
  await editor.open('image');
  await expect(page.locator('#imSizes')).toBeVisible();
  const differences = await page.evaluate(async () => {
    const { IM, imAddShape, imAddText, imExportCanvas, imRenderAt, imStartDoc } = __velmoranImage;
    await imStartDoc(300, 200, 'Rest', '#336699');
    const anim = { in: 'spin', dur: 1, delay: 0 };
    const fx = { shadow: { on: true, c: '#000000', b: 8, x: 0, y: 6 } };
    Object.assign(imAddShape('star'), { x: 20.4, y: 30.3, w: 99, h: 99, rot: 10, opacity: 0.7, fx, anim });
    Object.assign(imAddShape('heart'), { x: 90, y: 60, w: 90, h: 90, blend: 'multiply', anim });
    Object.assign(imAddText({ text: 'Two lines of text', size: 30 }), { x: 130, w: 150, anim });
    // Above what never rests, a layer stands for itself.
    Object.assign(imAddShape('rect'), { x: 0, y: 0, w: 5, h: 5, anim: { in: 'none', loop: 'rotate' } });
    Object.assign(imAddShape('circle'), { x: 200, y: 120, w: 60.5, h: 60.5, fill: '#ffcc00' });
    const pixels = (canvas: HTMLCanvasElement) =>
      canvas.getContext('2d')!.getImageData(0, 0, canvas.width, canvas.height).data;
    // The export must have the page's own 300 by 200 pixels, as the comparison goes through both
    // arrays by the same index.
    const still = pixels(await imExportCanvas(IM.doc!));
    // The largest difference in any channel of any pixel, so one wrong spot is enough to fail; an
    // average would hide it.
    const most = (time: number) => {
      const canvas = Object.assign(document.createElement('canvas'), { width: 300, height: 200 });
      imRenderAt(canvas.getContext('2d')!, IM.doc!, time);
      return pixels(canvas).reduce((worst, value, i) => Math.max(worst, Math.abs(value - still[i]!)), 0);
    };
    // The square has gone round once by then.
    return [most(0.5), most(6)];
  });
  // At 0.5 s the layers are still on their way, which proves that the measure notices motion. At 6
  // s a difference of up to 3 in 255 is left for rounding.
  expect(differences[0]).toBeGreaterThan(100);
  expect(differences[1]).toBeLessThan(4);
});

test('on a copied page, the film shows what was changed there', async ({ editor, page }) => {
  await editor.open('image');
  await expect(page.locator('#imSizes')).toBeVisible();
  await page.evaluate(async () => {
    const { IM, imAddPage, imAddShape, imAll, imStartDoc } = __velmoranImage;
    await imStartDoc(320, 160, 'Copied', '#ffffff');
    const anim = { in: 'fade', dur: 0.2, delay: 0 };
    for (const [x, fill] of [
      [0, '#ff0000'],
      [160, '#0000ff'],
    ] as const) {
      Object.assign(imAddShape('rect'), { x, y: 0, w: 160, h: 160, fill, anim });
    }
    imAddPage(true);
    // This fill is the one thing changed on the copy, so a picture carried over from the first
    // page would show red here.
    Object.assign(IM.doc!.layers[0]!, { fill: '#00ff00' });
    imAll();
  });
  await page.locator('#imDl').click();
  await expect(page.locator('#ieF')).toBeFocused();
  const shown = ends(await editor.saved(() => page.keyboard.press('Enter')));
  // Both pages last equally long, so the last frame of the first is just before the middle: red
  // and blue there, green and blue at the end.
  expect([shown[shown.length / 2 - 1], shown.at(-1)]).toEqual(['rb', 'gb']);
});

test('what moves through a film leaves nothing behind', async ({ editor, page }) => {
  await editor.open('image');
  await expect(page.locator('#imSizes')).toBeVisible();
  const side = 120;
  // Frames 4 to 6 fall into the 0.3 s of the spin, which ends at frame 9; frame 30 is long after
  // it.
  const frames = [4, 5, 6, 30];
  // The page is white, the bar has no red.
  const wanted = await page.evaluate(
    async ([size, numbers]) => {
      const { IM, imAddShape, imAll, imRenderAt, imStartDoc } = __velmoranImage;
      await imStartDoc(4 * size, 4 * size, 'Turning', '#ffffff');
      const anim = { in: 'spin', dur: 0.3, delay: 0 };
      // The bar is centred in 480 by 480, since 20 + 440 + 20 = 480 and 225 + 30 + 225 = 480, and
      // sweeps over much of the page as it turns.
      Object.assign(imAddShape('rect'), { x: 20, y: 225, w: 440, h: 30, fill: '#0000ff', anim });
      imAll();
      return numbers.map((n) => {
        const canvas = Object.assign(document.createElement('canvas'), { width: size, height: size });
        const context = canvas.getContext('2d')!;
        // Drawn at a quarter, to match the 120 pixels at which the film is read below.
        context.scale(1 / 4, 1 / 4);
        imRenderAt(context, IM.doc!, n / 30);
        return [...context.getImageData(0, 0, size, size).data].filter((_, at) => at % 4 === 0);
      });
    },
    [side, frames] as const,
  );
  await page.locator('#imDl').click();
  await expect(page.locator('#ieF')).toBeFocused();
  const film = pictures(await editor.saved(() => page.keyboard.press('Enter')), side, side);
  for (const [i, n] of frames.entries()) {
    const shown = film.subarray(3 * side * side * n);
    // A spot counts when it should be white and is clearly dark in the film; the gap between 250
    // and 150 leaves room for compression. `shown` starts at frame `n`, with 43200 bytes for each,
    // and needn't be cut at its end, as `at` stays below 14400.
    const stained = wanted[i]!.filter((red, at) => red > 250 && shown[3 * at]! < 150);
    expect(stained.length, `frame ${n}`).toBe(0);
  }
});
