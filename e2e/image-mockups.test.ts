/*
 * Takes a picture and then a template to a phone mockup and looks at the design that results. Both
 * ways must make a new design with the artwork in a layer called “Your design”. The picture gets
 * cropped to the shape of the screen, while a template's words are arranged anew and keep nearly
 * their whole width.
 */
import type { ImageEditorState, PixelLayer } from '../src/image/core';
import { expect, media, test } from './kit';

declare const __velmoranImage: { IM: ImageEditorState };

test('a design goes onto a phone as a design of its own, and stays as it was', async ({ editor, page }) => {
  await editor.open('home', '?tool=mockup');
  const picture = media('Sale.png', '-f lavfi -i color=red:s=400x400 -frames:v 1');
  await editor.pick(() => page.getByRole('button', { name: 'Choose a file' }).click(), picture);
  await page.locator('[data-mock=phone]').click();
  await expect(page.locator('#imDocName')).toHaveText('Sale · Phone mockup');
  await expect(editor.toast()).toHaveText('Mockup ready. Everything in it can be changed.');
  const made = await page.evaluate(() => {
    const { doc, undo } = __velmoranImage.IM;
    const art = doc!.layers.find(({ name }) => name === 'Your design') as PixelLayer;
    return { size: [doc!.w, doc!.h], steps: undo.length, crop: art.crop!, shape: art.w / art.h };
  });
  expect(made).toMatchObject({ size: [1600, 1200], steps: 0 });
  // The middle of the square, as narrow as the screen.
  expect(made.crop.h).toBe(1);
  // The crop is in fractions of the picture. As the picture is square, a screen half as wide as
  // high would give a width of 0.5 and an x of 0.25.
  expect(made.crop.w).toBeCloseTo(made.shape, 5);
  expect(made.crop.x).toBeCloseTo((1 - made.shape) / 2, 5);

  await page.getByRole('button', { name: 'All designs' }).click();
  // The newest comes first, so the untouched picture is the last card.
  await expect(page.locator('#imRecent .imcard b')).toHaveText(['Sale · Phone mockup', 'Sale']);
  await page.locator('#imRecent .imopen').last().click();
  await expect(page.locator('#imDocName')).toHaveText('Sale');
  expect(await page.evaluate(() => __velmoranImage.IM.doc!.layers.map(({ type }) => type))).toEqual(['image']);
});

test('words are laid out again for a screen, which would cut them off', async ({ editor, page }) => {
  await editor.open('image');
  await editor.useTemplate('Sale post');
  await page.locator('#imMore').click();
  await page.getByText('Put it on a mockup…').click();
  await page.locator('[data-mock=phone]').click();
  await expect(page.locator('#imDocName')).toHaveText('Sale post · Phone mockup');
  const crop = await page.evaluate(
    () =>
      (__velmoranImage.IM.doc!.layers.find(({ name }) => name === 'Your design') as PixelLayer | undefined)
        ?.crop,
  );
  // A crop down to the screen's shape, like the picture's above, would be far narrower.
  expect(crop!.w).toBeGreaterThan(0.99);
});
