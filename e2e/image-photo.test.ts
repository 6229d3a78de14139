/*
 * Opens small generated pictures in the image editor, changes them through its controls, and
 * measures the result in exported pixels or in the editor's state. Flat colours and simple
 * patterns make the expected values easy to work out. The editor's globals serve for reading
 * state, undoing, saving and exporting without a dialog. Many results arrive late, from image
 * decoding or a worker, which is why those checks poll instead of reading once.
 */
import { readFileSync } from 'node:fs';
import type { Page } from '@playwright/test';
import { writePsdBuffer } from 'ag-psd';
import type { ImageEditorState, PhotoAdjust, PixelLayer } from '../src/image/core';
import { type Editor, expect, media, pictureAt, test } from './kit';

declare const __velmoranImage: {
  IM: ImageEditorState;
  IMB: Map<string, { readonly isAtHand: boolean }>;
  imAll(): void;
  imUndo(): void;
  imSaveNow(): Promise<boolean>;
  imExportCanvas(doc: object): Promise<HTMLCanvasElement>;
};

/**
 * Reads the filters of the bottom layer together with the length of the undo list, so that a test
 * can tell a change from the number of steps it took. A layer without adjustments gives an empty
 * list.
 */
const first = (page: Page) =>
  page.evaluate(() => {
    const { doc, undo } = __velmoranImage.IM;
    const layer = doc!.layers[0] as { adj?: PhotoAdjust };
    return { fl: layer.adj?.fl ?? [], steps: undo.length };
  });

/**
 * The document name stays empty until a photo is open, so waiting for it keeps later steps from
 * acting on an empty editor.
 */
async function openPhoto(editor: Editor, page: Page, photo: string): Promise<void> {
  await editor.open('image');
  await editor.pick(() => page.locator('#imOpenB').click(), photo);
  await expect(page.locator('#imDocName')).not.toBeEmpty();
}

/**
 * Exports through the dialog as a user would and reads the file back at 4 by 4 pixels. The first
 * three bytes are the red, green and blue of one pixel, which is enough because the photos used
 * here have one flat colour.
 */
async function savedColours(editor: Editor, page: Page): Promise<number[]> {
  await page.keyboard.press('Control+s');
  const press = () => page.getByRole('dialog').getByRole('button', { name: 'Export' }).click();
  const file = await editor.saved(press);
  return [...pictureAt(file, 0, 4, 4).subarray(0, 3)];
}

test('filters stack, change with their sliders, and are in the saved file', async ({ editor, page }) => {
  await openPhoto(editor, page, media('plain.png', '-f lavfi -i color=0x404040:s=1800x900 -frames:v 1'));
  await page.locator('[data-sec=filters] summary').click();
  await page.getByRole('button', { name: '+ Duotone' }).click();
  await page.getByRole('button', { name: '+ Oil paint' }).click();
  const dark = [85, 68, 65];
  for (const [i, value] of (await savedColours(editor, page)).entries()) {
    expect(Math.abs(value - dark[i]!)).toBeLessThan(5);
  }
  // Taken before the drag, so that the count afterwards shows what the drag alone added.
  const { steps } = await first(page);
  const slider = page.locator('#im-filter-0-amount');
  await slider.scrollIntoViewIfNeeded();
  const { x, y, width, height } = (await slider.boundingBox())!;
  // Grabs the handle near the right end, 4 pixels inside, as the amount still stands at its full
  // 1.
  await page.mouse.move(x + width - 4, y + height / 2);
  await page.mouse.down();
  // The several moves on the way must end up as one undo step, not five.
  await page.mouse.move(x, y + height / 2, { steps: 5 });
  await page.mouse.up();
  expect(await first(page)).toEqual({
    steps: steps + 1,
    fl: [
      { k: 'duotone', v: 0 },
      { k: 'oil', v: 0.4 },
    ],
  });
  // With the duotone at 0 the photo's own grey, 0x40 or 64, has to come through again. Oil paint
  // is still on, but has nothing to smear in a flat colour.
  const grey = await savedColours(editor, page);
  expect(grey.map((value) => Math.abs(value - 64) < 6)).toEqual([true, true, true]);
  // Undo puts the duotone back to 1, and removing the other filter must leave that value alone.
  await page.evaluate(() => __velmoranImage.imUndo());
  await page.getByRole('button', { name: 'Remove Oil paint' }).click();
  expect((await first(page)).fl).toEqual([{ k: 'duotone', v: 1 }]);
});

test('a large photo that only undo needed comes back', async ({ editor, page }) => {
  await openPhoto(editor, page, media('large.png', '-f lavfi -i color=red:s=4300x3200 -frames:v 1'));
  await page.locator('#imCanvas').press('Delete');
  // After the deletion just the undo list needs the photo. Waiting until no picture is at hand
  // makes sure that the undo below has to fetch it again, rather than finding it still in memory.
  const isInMemory = () =>
    page.evaluate(() => [...__velmoranImage.IMB.values()].some(({ isAtHand }) => isAtHand));
  await expect.poll(isInMemory).toBe(false);
  await page.keyboard.press('Control+z');
  // Green is checked as well as red, because a white page would also pass 240 in red.
  const isRed = () =>
    page.evaluate(() => {
      const view = document.querySelector<HTMLCanvasElement>('#imCanvas')!;
      const { data } = view.getContext('2d')!.getImageData(view.width / 2, view.height / 2, 1, 1);
      return data[0]! > 240 && data[1]! < 15;
    });
  await expect.poll(isRed).toBe(true);
});

test('an adjustment leaves no line out along the edges of the page', async ({ editor, page }) => {
  await openPhoto(editor, page, media('tall.png', '-f lavfi -i color=red:s=700x990 -frames:v 1'));
  await page.evaluate('__velmoranImage.imAddAdjust({ gray: 100 })');
  /** How red the reddest place of a row is, while the page begins on half a pixel. */
  const reddest = () =>
    page.evaluate(async () => {
      const { IM, imAll } = __velmoranImage;
      IM.sel = [];
      IM.doc!.bg = '#ffffff';
      // The photo now reaches from -100 to 800 on a page 700 wide, so it is cut off at both the
      // left and the right edge, where a strip without the adjustment would show.
      Object.assign(IM.doc!.layers[0]!, { x: -100, w: 900 });
      IM.ox = Math.floor(IM.ox) + 0.5;
      // Draws over several frames, so that what is measured was drawn with the values set above.
      for (let frame = 0; frame < 4; frame++) {
        imAll();
        await new Promise(requestAnimationFrame);
      }
      const view = document.querySelector<HTMLCanvasElement>('#imCanvas')!;
      const { data } = view.getContext('2d')!.getImageData(0, Math.round(view.height / 2), view.width, 1);
      // Every fourth byte is a red one, with green right after it. Grey and white give 0, while a
      // leftover line of pure red would give 255.
      return Math.max(...data.map((value, i) => (i % 4 === 0 ? value - data[i + 1]! : 0)));
    });
  await expect.poll(reddest).toBeLessThan(5);
});

test('a sketch of a large photo looks as it will in the file', async ({ editor, page }) => {
  // Vertical waves about 50 pixels long (8 times 2π), with a brightness from 28 to 228. Such
  // detail shrinks with the view, so a filter that ignores the scale would look different there
  // than in the file.
  const waves = "-f lavfi -i color=black:s=2400x1200,format=gray,geq=lum='128+100*sin(X/8)' -frames:v 1";
  await openPhoto(editor, page, media('waves.png', waves));
  await page.locator('[data-sec=filters] summary').click();
  await page.getByRole('button', { name: '+ Sketch' }).click();
  /** How much darker the middle of the view is than that of the file. */
  const difference = () =>
    page.evaluate(async () => {
      // Averages the red bytes over the middle eighth of the width and height. View and file
      // differ in size, so a share of each is compared rather than a fixed number of pixels: a
      // canvas of 2400 × 1200 gives 300 × 150 pixels from (1050, 525).
      const brightness = (canvas: HTMLCanvasElement) => {
        const [w, h] = [Math.round(canvas.width / 8), Math.round(canvas.height / 8)];
        const middle = [(canvas.width - w) / 2, (canvas.height - h) / 2] as const;
        const { data } = canvas.getContext('2d')!.getImageData(...middle, w, h);
        return data.reduce((sum, value, i) => (i % 4 === 0 ? sum + value : sum), 0) / (w * h);
      };
      const { IM, imExportCanvas } = __velmoranImage;
      const view = document.querySelector<HTMLCanvasElement>('#imCanvas')!;
      return Math.abs(brightness(await imExportCanvas(IM.doc!)) - brightness(view));
    });
  await expect.poll(difference).toBeLessThan(8);
});

test('a saved look stays with the others, and goes onto all photos', async ({ editor, page }) => {
  const photo = media('plain.png', '-f lavfi -i color=0x404040:s=1800x900 -frames:v 1');
  await openPhoto(editor, page, photo);
  const save = page.getByRole('button', { name: 'Save as my look' });
  // Without any change there is no look to save, and the editor says so instead of asking for a
  // name.
  await save.click();
  await expect(editor.toast()).toContainText('Change some adjustments or filters first');
  await page.getByRole('button', { name: 'Use on all photos' }).click();
  await expect(editor.toast()).toHaveText('There are no other photos in this design.');
  await page.locator('[data-sec=filters] summary').click();
  await page.getByRole('button', { name: '+ Posterize' }).click();
  await page.getByRole('slider', { name: 'Brightness' }).fill('30');
  await save.click();
  await page.getByRole('textbox', { name: 'Name' }).fill('Old print');
  await page.keyboard.press('Enter');
  const look = page.locator('#imLooks').getByRole('button', { name: 'Old print' });
  await expect(look).toHaveAttribute('aria-pressed', 'true');
  // Takes the look off before saving, so that after the reload the filter can come only from the
  // stored look and not from the layer.
  await page.locator('#imLooks').getByRole('button', { name: 'None' }).click();
  await page.evaluate(() => __velmoranImage.imSaveNow());

  await editor.reload();
  await page.locator('#imCanvas').click();
  await look.click();
  expect((await first(page)).fl).toEqual([{ k: 'poster', v: 0.5 }]);
  // Two photos on the page, the copy without a look, and then the page doubled: four photos in
  // all. Using the selected one's settings everywhere therefore reaches 3 more.
  await page.keyboard.press('Control+d');
  await page.locator('#imLooks').getByRole('button', { name: 'None' }).click();
  await page.getByRole('button', { name: 'Duplicate page' }).click();
  await page.locator('#imCanvas').click();
  await page.getByRole('button', { name: 'Use on all photos' }).click();
  await expect(editor.toast()).toContainText('Used on 3 more photos.');
  // The plain settings have replaced the posterize filter on the bottom photo. The undo in the
  // toast has to bring it back.
  expect((await first(page)).fl).toEqual([]);
  await page.locator('#toast').getByRole('button', { name: 'Undo' }).click();
  expect((await first(page)).fl).toHaveLength(1);
});

test('the contents of a smart object are a design, which finds its way back after a reload', async ({
  editor,
  page,
}) => {
  // The same id stands in the linked file and in the placed layer, which is how the layer finds
  // its contents.
  const id = '20953ddb-9391-11ec-b4f1-c15674f50bc4';
  const inside = readFileSync(media('logo.png', '-f lavfi -i color=0x404040:s=50x50 -frames:v 1'));
  // The layer's preview is white, while the linked file is grey. The two can thus be told apart in
  // the export: white would mean that the preview was still in use. The size is 50 × 50 pixels of
  // 4 bytes.
  const imageData = { width: 50, height: 50, data: new Uint8ClampedArray(10_000).fill(255) };
  // The transform lists the four corners, from the upper left clockwise, so the object fills the
  // square from (0, 0) to (50, 50).
  const placed = {
    id,
    type: 'raster',
    width: 50,
    height: 50,
    transform: [0, 0, 50, 0, 50, 50, 0, 50],
  } as const;
  const poster = writePsdBuffer({
    ...{ width: 200, height: 100, linkedFiles: [{ id, name: 'logo.png', data: inside }] },
    children: [{ name: 'Logo', imageData, placedLayer: { ...placed, transform: [...placed.transform] } }],
  });
  await editor.open('image');
  const file = { name: 'poster.psd', mimeType: '', buffer: poster };
  await editor.pick(() => page.locator('#imOpenB').click(), file);
  const name = page.locator('#imDocName');
  await expect(name).toHaveText('poster');
  const select = () => page.locator('#imCanvas').press('Control+a');
  const edit = page.getByRole('button', { name: 'Edit contents' });
  await select();
  await edit.click();
  await expect(name).toHaveText('logo');
  const bar = page.locator('.imsmartbar');
  await expect(bar).toContainText('Editing a smart object from poster');

  // Reloads in the middle of editing the contents. The bar must return with its link to the
  // poster, or the update below would have nowhere to go.
  await editor.reload();
  await expect(bar).toBeVisible();
  await select();
  await page.getByRole('slider', { name: 'Brightness' }).fill('100');
  await bar.getByRole('button', { name: 'Update the design' }).click();
  await expect(editor.toast()).toHaveText('The smart object is updated. Edit contents again any time.');
  await expect(name).toHaveText('poster');
  await expect(bar).toHaveCount(0);
  // Reads the middle of the placed object, at (25, 25), from a fresh export of the poster.
  const grey = await page.evaluate(async () => {
    const canvas = await __velmoranImage.imExportCanvas(__velmoranImage.IM.doc!);
    return canvas.getContext('2d')!.getImageData(25, 25, 1, 1).data[0]!;
  });
  // 64 and 35 % of 255.
  expect(Math.abs(grey - 153)).toBeLessThan(3);

  // The same contents again, not those of the file.
  await edit.click();
  await expect(name).toHaveText('logo');
  // The brightness is still an adjustment on the layer, not worked into its pixels, so it can be
  // changed again.
  const { adj } = await page.evaluate(() => __velmoranImage.IM.doc!.layers[0] as PixelLayer);
  expect(adj?.bri).toBe(100);
  // Leaves the contents without updating, which has to lead back to the poster too.
  await bar.getByRole('button', { name: 'Back' }).click();
  await expect(name).toHaveText('poster');

  // Contents of another shape aren't squeezed into the old one.
  await select();
  await edit.click();
  await expect(name).toHaveText('logo');
  // Contents of 50 × 30 keep their size and are centred in the old square: (50 - 30) / 2 puts them
  // at y 10.
  await page.evaluate(() => Object.assign(__velmoranImage.IM.doc!, { h: 30 }));
  await bar.getByRole('button', { name: 'Update the design' }).click();
  await expect(name).toHaveText('poster');
  await expect
    .poll(() => page.evaluate(() => __velmoranImage.IM.doc!.layers[0]))
    .toMatchObject({ x: 0, y: 10, w: 50, h: 30 });
});

test('the edge of a mask changes while its slider moves, as one step, and can be had back', async ({
  editor,
  page,
}) => {
  await openPhoto(editor, page, media('plain.png', '-f lavfi -i color=0x404040:s=1800x900 -frames:v 1'));
  await page.getByRole('button', { name: 'Add mask' }).click();
  // Exports the page and reads the alpha in its middle, at (900, 450). A full mask gives 255, and
  // a hole in it gives 0.
  const opacity = () =>
    page.evaluate(async () => {
      const canvas = await __velmoranImage.imExportCanvas(__velmoranImage.IM.doc!);
      return canvas.getContext('2d')!.getImageData(900, 450, 1, 1).data[3]!;
    });
  const { steps } = await first(page);
  const slider = page.getByRole('slider', { name: 'Shift edge' });
  await slider.scrollIntoViewIfNeeded();
  const { x, y, width, height } = (await slider.boundingBox())!;
  // Goes from the slider's middle to its right end in eight moves, which must count as one step.
  await page.mouse.move(x + width / 2, y + height / 2);
  await page.mouse.down();
  await page.mouse.move(x + width, y + height / 2, { steps: 8 });
  await page.mouse.up();
  // A quarter less.
  await expect.poll(opacity).toBe(191);
  expect((await first(page)).steps).toBe(steps + 1);
  await slider.fill('-1');
  await expect.poll(opacity).toBe(255);
  // Takes back the move to -1 and lands on the result of the drag. Going back to the original edge
  // is a step of its own, so the next undo gives 191 again, and the one after it undoes the drag.
  await page.evaluate(() => __velmoranImage.imUndo());
  expect(await opacity()).toBe(191);
  await page.getByRole('button', { name: 'Original edge' }).click();
  expect(await opacity()).toBe(255);
  await page.evaluate(() => __velmoranImage.imUndo());
  expect(await opacity()).toBe(191);
  await page.evaluate(() => __velmoranImage.imUndo());
  expect(await opacity()).toBe(255);
  await page.getByRole('button', { name: 'Refine edges' }).click();
  // The button's new name tells that refining is done. The opacity in the middle must not have
  // suffered from it.
  await expect(page.getByRole('button', { name: 'Apply again' })).toBeVisible();
  expect(await opacity()).toBe(255);

  // What is painted on the refined mask outlasts the next change.
  await page.locator('#imTools [data-t=erase]').click();
  await page.locator('#imCanvas').click();
  await expect.poll(opacity).toBe(0);
  await page.locator('#imTools [data-t=move]').click();
  // Painting makes the mask as it now stands the new starting point, so there is no earlier edge
  // to go back to until the slider moves again.
  await expect(page.getByRole('button', { name: 'Original edge' })).toHaveCount(0);
  // A fifth of the full shift takes a fifth of a quarter, or 5 %, which would leave about 242. A
  // value under 180 shows that the erased spot is still there.
  await slider.fill('0.2');
  await expect(page.getByRole('button', { name: 'Original edge' })).toBeVisible();
  // Softer than it was, since the photo has no edge there; without it, only 5 % would be missing.
  expect(await opacity()).toBeLessThan(180);
});

test('the masks of two photos each follow their own slider, however soon the second moves', async ({
  editor,
  page,
}) => {
  // The promise runs its function at once, so this holds the real resolver before anything below
  // calls it.
  let begin = () => {};
  const both = new Promise<void>((resolve) => {
    begin = resolve;
  });
  // Holds back the worker's script until both sliders have moved, so that both masks are waiting
  // at the same time. The route has to be set before the photo opens, or an early request could
  // slip past it.
  await page.route('**/filter-worker*', async (route) => {
    await both;
    await route.continue();
  });
  await openPhoto(editor, page, media('plain.png', '-f lavfi -i color=0x404040:s=1800x900 -frames:v 1'));
  await page.getByRole('button', { name: 'Add mask' }).click();
  await page.keyboard.press('Control+d');
  await page.locator('[data-p=layers]').click();
  const slider = page.getByRole('slider', { name: 'Shift edge' });
  await slider.fill('1');
  // Switches to the other photo while the first one's mask is still waiting. A result applied to
  // whatever is selected by then would leave one of the two without its refined mask.
  await page.locator('.imlrow').last().click();
  await slider.fill('1');
  begin();
  // Sends back just whether each layer has the value, not the value itself.
  const refined = () =>
    page.evaluate(() => __velmoranImage.IM.doc!.layers.map(({ maskRaw }) => Boolean(maskRaw)));
  await expect.poll(refined).toEqual([true, true]);
});
