/*
 * Drives object selection in the image editor through a real browser. A click on a striped photo
 * goes through the object model, and the resulting mask is read back from the page's global
 * `__velmoranImage`. The model's files are first missing, so that the failed load is seen, and
 * then served. The presses build on each other: each one starts from the selection that the one
 * before it left.
 */
import type { Page } from '@playwright/test';
import type { ImageEditorState } from '../src/image/core';
import { expect, media, test } from './kit';
import { evenObjects, serveModel } from './kit/models';

declare const __velmoranImage: {
  IM: ImageEditorState;
  imAll(): void;
  imObjSelect(x: number, y: number, how: 'new' | 'add' | 'sub'): Promise<void>;
};

const HUB = 'https://huggingface.co/';

/** Whether the middle of each of the photo's four stripes is selected, from left to right. The last two look the same. */
const selected = (page: Page) =>
  page.evaluate(() => {
    // Without a mask each alpha reads as 0, so no selection at all gives four times false.
    const context = __velmoranImage.IM.selMask?.getContext('2d');
    return [50, 150, 250, 350].map((x) => (context?.getImageData(x, 100, 1, 1).data[3] ?? 0) > 127);
  });

test('a click selects an object, Shift and Alt change it, and a flipped photo is looked at again', async ({
  editor,
  page,
}) => {
  editor.expectError(/404/);
  await serveModel(page, HUB, {});
  // The grey is 20 in columns 0 to 99, 90 up to 199, and 160 from 200 on, where min() holds the
  // step at 2.
  const stripes = media(
    'stripes.png',
    "-f lavfi -i color=black:s=400x200,format=gray,geq=lum='20+70*min(2,floor(X/100))' -frames:v 1",
  );
  await editor.open('image');
  await editor.pick(() => page.locator('#imOpenB').click(), stripes);
  await expect(page.locator('[data-ai=bg]')).toBeVisible();
  await page.keyboard.press('q');
  await expect(page.getByRole('button', { name: 'Click an object' })).toHaveAttribute('aria-pressed', 'true');
  const press = async (stripe: number, key?: 'Shift' | 'Alt') => {
    const [x, y] = await page.evaluate((at) => {
      const { ox, oy, z } = __velmoranImage.IM;
      return [ox + (100 * at + 50) * z, oy + 100 * z] as const;
    }, stripe);
    await page.locator('#imCanvas').click({ position: { x, y }, modifiers: key ? [key] : [] });
  };

  await press(0);
  await expect(editor.toast()).toHaveText(
    "Couldn't load the object finder. Check your connection and try again.",
  );
  expect(await selected(page)).toEqual([false, false, false, false]);

  // The old routes must go first, or the missing files would still be answered with 404.
  await page.context().unrouteAll();
  await serveModel(page, HUB, evenObjects());
  // There is nothing yet to take away from.
  await page.evaluate(() => __velmoranImage.imObjSelect(150, 100, 'sub'));
  expect(await selected(page)).toEqual([false, false, false, false]);
  await press(0);
  await expect(editor.toast()).toHaveText('Selected. Shift-click to add more, Alt-click to take parts away.');
  expect(await selected(page)).toEqual([true, false, false, false]);
  await press(2, 'Shift');
  // The fourth stripe comes along with the third, as both have the same grey.
  await expect.poll(() => selected(page)).toEqual([true, false, true, true]);
  await press(0, 'Alt');
  await expect.poll(() => selected(page)).toEqual([false, false, true, true]);

  // What was selected in another way stays with an object that is added.
  await page.getByRole('button', { name: 'Invert' }).click();
  await press(2, 'Shift');
  await expect.poll(() => selected(page)).toEqual([true, true, true, true]);

  await page.evaluate(() => {
    const { IM, imAll } = __velmoranImage;
    // Mirrored, the two stripes that look the same lie on the left, so a press on the first now
    // selects the first two.
    IM.doc!.layers[0]!.flipX = true;
    imAll();
  });
  await press(0);
  await expect.poll(() => selected(page)).toEqual([true, true, false, false]);
  // The points pressed before the flip are gone, and just the new one counts.
  expect(await page.evaluate(() => __velmoranImage.IM.objPts.length)).toBe(1);
  await page.keyboard.press('b');
  expect(await page.evaluate(() => __velmoranImage.IM.objPts.length)).toBe(0);
});
