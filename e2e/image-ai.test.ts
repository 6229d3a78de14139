import type { Page } from '@playwright/test';
import type { BitmapEntry, ImageEditorState, PixelLayer } from '../src/image/core';
import { type Editor, expect, test } from './kit';
import { brightSubject, darkFilling, greyFilling, largerPixels, serveModel } from './kit/models';

declare const __velmoranImage: {
  IM: ImageEditorState;
  IMB: Map<string, BitmapEntry>;
  imExportCanvas(page: NonNullable<ImageEditorState['doc']>): Promise<HTMLCanvasElement>;
  /**
   * Paints its result into the picture it is given. The answer tells whether there was anything to
   * fill: an empty mask gives false.
   */
  imInpaintAI(picture: HTMLCanvasElement, mask: HTMLCanvasElement): Promise<boolean>;
};

const SIDE = 200;

/** A photo with a bright square in the middle of a dark ground, as a design of its own. */
async function openPhoto(editor: Editor, page: Page): Promise<void> {
  // The photo is drawn in the page, brought over as base64 and handed to the file chooser like a
  // file from disk. The bright square spans 50 to 150 of the 200 pixels; its colour is 240 in each
  // channel, the ground's 32, 48 and 64.
  await editor.open('image');
  const data = await page.evaluate((side) => {
    const canvas = document.createElement('canvas');
    canvas.width = canvas.height = side;
    const context = canvas.getContext('2d')!;
    context.fillStyle = '#203040';
    context.fillRect(0, 0, side, side);
    context.fillStyle = '#f0f0f0';
    context.fillRect(side / 4, side / 4, side / 2, side / 2);
    return canvas.toDataURL().split(',')[1]!;
  }, SIDE);
  const photo = { name: 'square.png', mimeType: 'image/png', buffer: Buffer.from(data, 'base64') };
  await editor.pick(() => page.locator('#imOpenB').click(), photo);
  await expect(page.locator('[data-ai=bg]')).toBeVisible();
}

/** The page's colours at places that are given as fractions of it. */
const colours = (page: Page, ...places: [x: number, y: number][]) =>
  page.evaluate(async (points) => {
    const canvas = await __velmoranImage.imExportCanvas(__velmoranImage.IM.doc!);
    const context = canvas.getContext('2d')!;
    return points.map(([x, y]) => [...context.getImageData(x * canvas.width, y * canvas.height, 1, 1).data]);
  }, places);

const steps = (page: Page) => page.evaluate(() => __velmoranImage.IM.undo.length);

test('the background goes, the subject stays and can be selected', async ({ editor, page }) => {
  await serveModel(page, '/models/pictures/', { 'isnet-general-use.onnx': brightSubject() });
  await openPhoto(editor, page);
  await page.locator('[data-ai=bg]').click();
  await expect(editor.toast()).toHaveText(
    'Background removed. Fix any edge with the brush and eraser on the mask.',
  );
  // Without a page colour the export shows the photo's own transparency; otherwise the corner
  // would be opaque even with the background gone.
  await page.evaluate(() => {
    __velmoranImage.IM.doc!.bg = null;
  });
  const [middle, corner] = await colours(page, [0.5, 0.5], [0.05, 0.05]);
  expect(middle![3]).toBeGreaterThan(220);
  expect(corner![3]).toBeLessThan(20);
  await page.getByRole('button', { name: 'Undo', exact: true }).last().click();
  expect((await colours(page, [0.05, 0.05]))[0]![3]).toBe(255);

  await page.locator('[data-ai=blur]').click();
  await expect(editor.toast()).toHaveText('Background blurred. The person stays sharp.');
  // Layers are listed from the bottom up, so the blurred copy lies under the sharp subject.
  expect(await page.evaluate(() => __velmoranImage.IM.doc!.layers.map(({ name }) => name))).toEqual([
    'square (background)',
    'square',
  ]);

  await page.keyboard.press('m');
  await page.locator('#imSubj').click();
  await expect(editor.toast()).toHaveText('Subject selected.');
  const selected = await page.evaluate(() => {
    const context = __velmoranImage.IM.selMask!.getContext('2d')!;
    // On the diagonal, 100 is in the middle of the bright square and 10 on the dark ground. What
    // is selected is stored in the mask's alpha.
    return [100, 10].map((at) => context.getImageData(at, at, 1, 1).data[3]! > 127);
  });
  expect(selected).toEqual([true, false]);
});

test('what is painted over is filled in, by the brush of spots if there is no model', async ({
  editor,
  page,
}) => {
  editor.expectError(/404/);
  // No model is there to be found, so the stroke has to be mended another way and still count as
  // one undo step.
  await serveModel(page, '/models/pictures/', {});
  await openPhoto(editor, page);
  const paint = async () => {
    await page.keyboard.press('r');
    const { x, y, width, height } = (await page.locator('#imCanvas').boundingBox())!;
    // A short stroke of 40 screen pixels across the middle, well inside the bright square.
    await page.mouse.move(x + width / 2 - 20, y + height / 2);
    await page.mouse.down();
    await page.mouse.move(x + width / 2 + 20, y + height / 2, { steps: 4 });
    await page.mouse.up();
  };
  await paint();
  await expect(editor.toast()).toHaveText('The AI eraser could not load, so spot healing was used instead.');
  await expect.poll(() => steps(page)).toBe(1);

  // The routes without a model have to go before the new one can answer. The page isn't reloaded,
  // so the second stroke also shows that a failed load doesn't rule out a later one.
  await page.context().unrouteAll();
  await serveModel(page, '/models/pictures/', { 'lama_fp32.onnx': greyFilling() });
  await paint();
  await expect.poll(() => steps(page)).toBe(2);
  // The middle was 240 and takes the model's grey. The other place, (100, 60) in pixels, is in the
  // same bright square but off the stroke, so it must not change at all.
  const [middle, beside] = await colours(page, [0.5, 0.5], [0.5, 0.3]);
  for (const level of middle!.slice(0, 3)) expect(Math.abs(level - 128)).toBeLessThan(4);
  expect(beside).toEqual([240, 240, 240, 255]);
});

test('filling in makes nothing opaque or transparent that was not', async ({ editor, page }) => {
  await serveModel(page, '/models/pictures/', { 'lama_fp32.onnx': greyFilling() });
  await openPhoto(editor, page);
  const found = await page.evaluate(async () => {
    // Boxes are filled with opaque black and the rest stays transparent; without boxes the canvas
    // is wholly empty.
    const drawn = (...boxes: [number, number, number, number][]) => {
      const canvas = document.createElement('canvas');
      canvas.width = 600;
      canvas.height = 400;
      for (const box of boxes) canvas.getContext('2d')!.fillRect(...box);
      return canvas;
    };
    const opacities = (canvas: HTMLCanvasElement) => {
      const { data } = canvas.getContext('2d')!.getImageData(0, 0, 600, 400);
      return data.filter((_, i) => i % 4 === 3);
    };
    const mask = drawn([100, 100, 80, 80]);
    const whole = drawn([0, 0, 600, 400]);
    // Opaque from x = 300 on, so the mask's box, from 100 to 180, lies entirely in the transparent
    // half.
    const half = drawn([300, 0, 300, 400]);
    const marked = [
      await __velmoranImage.imInpaintAI(whole, mask),
      await __velmoranImage.imInpaintAI(half, mask),
    ];
    const left = opacities(half);
    return {
      marked,
      nothing: await __velmoranImage.imInpaintAI(whole, drawn()),
      least: opacities(whole).toSorted()[0],
      half: [left[10 * 600 + 10], left[140 * 600 + 140], left[200 * 600 + 500]],
    };
  });
  expect(found).toEqual({ marked: [true, true], nothing: false, least: 255, half: [0, 128, 255] });
});

test('what is erased from a black picture leaves it black', async ({ editor, page }) => {
  await serveModel(page, '/models/pictures/', { 'lama_fp32.onnx': darkFilling() });
  await editor.open('image');
  const level = await page.evaluate(async () => {
    // The first canvas is all black. The second is transparent but for a white square from 200 to
    // 400, which serves as the mask.
    const [picture, mask] = ['#000', '#fff'].map((colour, i) => {
      const canvas = document.createElement('canvas');
      canvas.width = canvas.height = 600;
      const context = canvas.getContext('2d')!;
      context.fillStyle = colour;
      context.fillRect(200 * i, 200 * i, 600 - 400 * i, 600 - 400 * i);
      return canvas;
    }) as [HTMLCanvasElement, HTMLCanvasElement];
    // White words, say.
    picture.getContext('2d')!.drawImage(mask, 250, 250, 100, 100, 250, 250, 100, 100);
    // The place read afterwards lies in the white patch from 250 to 350, so it must fall from 255
    // to almost nothing.
    await __velmoranImage.imInpaintAI(picture, mask);
    return picture.getContext('2d')!.getImageData(300, 300, 1, 1).data[0];
  });
  expect(level).toBeLessThan(3);
});

test('cancelling ends the work and changes nothing', async ({ editor, page }) => {
  // The handler never answers, so the model goes on loading until it is cancelled.
  await page.context().route('**/models/pictures/*', () => {});
  await openPhoto(editor, page);
  await page.locator('[data-ai=bg]').click();
  await expect(page.locator('#vpTxt')).toHaveText('Loading the AI model (about 180 MB, one time)…');
  await page.locator('#vpCancel').click();
  await expect(page.locator('#vpTxt')).toBeHidden();
  expect(await steps(page)).toBe(0);
});

test('without a graphics card, photos are enlarged without new detail', async ({ editor, page }) => {
  await openPhoto(editor, page);
  await page.locator('[data-ai=up2]').click();
  await expect(editor.toast()).toHaveText(
    /^Enlarged to \d+ × \d+, without new detail: AI upscaling needs graphics acceleration\.$/,
  );
  expect(await steps(page)).toBe(1);
});

test('a photo that is all there is grows with its page', async ({ editor, page }) => {
  await serveModel(page, '/models/pictures/', { 'real-esrgan-general-x4v3.onnx': largerPixels() });
  // The one that is there is only imitated.
  await page.addInitScript(() => {
    const { gpu } = navigator as unknown as { gpu: { requestAdapter(): Promise<object> } };
    gpu.requestAdapter = async () => ({ isFallbackAdapter: false });
  });
  await openPhoto(editor, page);
  await page.locator('[data-ai=up4]').click();
  await expect(editor.toast()).toHaveText('Upscaled to 800 × 800.');
  const size = await page.evaluate(() => {
    const { w, h, layers } = __velmoranImage.IM.doc!;
    const { w: across, src } = layers[0] as PixelLayer;
    // The stored picture must be 800 wide too; a layer merely stretched to 800 would still have
    // its 200 pixels.
    return [w, h, across, __velmoranImage.IMB.get(src)!.w];
  });
  expect(size).toEqual([800, 800, 800, 800]);
  expect(await colours(page, [0.5, 0.5], [0.1, 0.1])).toEqual([
    [240, 240, 240, 255],
    [32, 48, 64, 255],
  ]);
});
