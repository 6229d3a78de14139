import type { Page } from '@playwright/test';
import type { ImageEditorState } from '../src/image/core';
import { expect, media, test } from './kit';

declare const __velmoranImage: { IM: ImageEditorState };

const design = (page: Page) =>
  page.evaluate(() => {
    const { doc, tool } = __velmoranImage.IM ?? {};
    return doc && `${doc.name}, ${doc.w} × ${doc.h}: ${doc.layers.length} ${doc.layers.at(-1)?.type}, ${tool}`;
  });

test('links lead straight to a task, and each begins a design of its own', async ({ editor, page }) => {
  await editor.open('home', '?tool=crop');
  const dialog = page.getByRole('dialog');
  await expect(dialog).toContainText('Crop a photo');
  const press = () => dialog.getByRole('button', { name: 'Choose a photo' }).click();
  await editor.pick(press, media('shore.photo.jpg', '-f lavfi -i testsrc2=s=800x600 -frames:v 1'));
  await expect.poll(() => design(page)).toBe('shore.photo, 800 × 600: 1 image, crop');

  await editor.open('home', '?tool=qr');
  await dialog.getByRole('textbox').fill('https://example.org');
  await page.keyboard.press('Enter');
  await expect.poll(() => design(page)).toBe('QR code, 1000 × 1000: 1 qr, move');

  await editor.open('home', '?tool=collage');
  await expect(editor.toast()).toContainText('Drop photos on the frames');
  expect(await design(page)).toBe('Photo collage, 1080 × 1080: 4 frame, move');

  await editor.open('home', '?tool=card');
  await expect.poll(() => design(page)).toContain('Business card, 1050 × 600');

  await editor.open('home', '?tool=design');
  await expect(page.locator('#imTplHome')).toBeInViewport();
});

test('a photo that can’t be read begins nothing', async ({ editor, page }) => {
  await editor.open('home', '?tool=card');
  await expect.poll(() => design(page)).toContain('Business card');
  const before = await design(page);
  await page.evaluate(() => document.querySelector<HTMLElement>('[data-tool=imedit]')!.click());
  const broken = { name: 'broken.png', mimeType: 'image/png', buffer: Buffer.from('no picture') };
  await page.locator('#fileIn').setInputFiles(broken);
  await expect(editor.toast()).toHaveText("Couldn't open that image.");
  expect(await design(page)).toBe(before);
  await expect(page.getByRole('dialog')).toHaveCount(0);
});
