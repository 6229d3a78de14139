/*
 * Tests the dialog that edits many photos in one go, with its options set by hand and the saved
 * file examined outside the browser. Photos come from ffmpeg, from sharp or as raw bytes and go in
 * through the file chooser; a single result is saved as a picture, several as a zip. Sizes are
 * read with probe, and colours reduces a picture to a few coarse cells, so that JPEG's small
 * errors don't matter. Options have to be set before the photos are chosen, because choosing them
 * starts the work.
 */
import { readFileSync } from 'node:fs';
import { writeFile } from 'node:fs/promises';
import type { Page } from '@playwright/test';
import sharp from 'sharp';
import type { ImageEditorState } from '../src/image/core';
import { expect, media, pictureAt, probe, test, zipNames, zipRead } from './kit';
import { rawPhoto } from './kit/dng';
import { brightSubject, serveModel } from './kit/models';

declare const __velmoranImage: {
  IM: ImageEditorState;
  imStartDoc(w: number, h: number, name?: string): Promise<boolean>;
  imAddFrame(shape: string): Promise<unknown>;
};

const choose = (page: Page) => page.getByRole('button', { name: 'Choose photos' }).click();

/** The colour in each part of a picture, row by row. */
function colours(file: string, across: number, down: number): string[] {
  const bytes = pictureAt(file, 0, across, down);
  return Array.from({ length: across * down }, (_, i) =>
    [...bytes.subarray(3 * i, 3 * i + 3)].map((value) => Math.round(value / 85)).join(''),
  );
}

test('many photos are edited in one go, and what can’t be read is told', async ({ editor, page }, info) => {
  await editor.open('home', '?tool=batchimg');
  await expect(page.getByRole('dialog')).toContainText('Edit many photos at once');
  await page.locator('#ibRsV').fill('300');
  await page.locator('#ibLkV').selectOption('Mono');
  // Choosing a look has to tick its box by itself; the test never clicks it.
  await expect(page.locator('#ibLk')).toBeChecked();
  const red = readFileSync(media('red.png', '-f lavfi -i color=red:s=600x400 -frames:v 1'));
  const clear = readFileSync(media('clear.png', '-f lavfi -i color=black@0:s=200x100,format=rgba -frames:v 1'));
  const file = (name: string, buffer: Buffer) => ({ name, mimeType: 'image/png', buffer });
  const zip = await editor.saved(() =>
    editor.pick(
      () => choose(page),
      [file('a.png', red), file('broken.png', Buffer.from('none')), file('b.png', red), file('a.png', clear)],
    ),
  );
  expect(zip).toMatch(/Edited photos\.zip$/);
  await expect(editor.toast()).toHaveText('Done. 3 photos edited. Skipped “broken.png”.');
  expect(zipNames(zip)).toEqual(['a.jpg', 'b.jpg', 'a (2).jpg']);
  const [grey, white] = [info.outputPath('grey.jpg'), info.outputPath('white.jpg')];
  await writeFile(grey, zipRead(zip, 'a.jpg'));
  await writeFile(white, zipRead(zip, 'a (2).jpg'));
  // 600 × 400 is reduced to 300 wide, while the smaller 200 × 100 isn't enlarged.
  expect(probe(grey).streams[0]).toMatchObject({ codec_name: 'mjpeg', width: 300, height: 200 });
  expect(probe(white).streams[0]).toMatchObject({ width: 200, height: 100 });
  // Any even grey from 43 to 127 passes as 111; the red is gone. The transparent photo has to come
  // out white, since JPEG has no transparency.
  expect(colours(grey, 1, 1)).toEqual(['111']);
  expect(colours(white, 1, 1)).toEqual(['333']);
});

test('RAW photos are developed among the others, their names kept', async ({ editor, page }) => {
  await editor.open('home', '?tool=batchimg');
  await page.locator('#ibRsV').fill('320');
  // With an empty type, only the name and the contents tell that this is a photo.
  const camera = { name: 'Harbour.DNG', mimeType: '', buffer: rawPhoto() };
  const broken = { name: 'Broken.cr2', mimeType: '', buffer: Buffer.from('no photo') };
  const saved = await editor.saved(() => editor.pick(() => choose(page), [camera, broken]));
  expect(saved).toMatch(/Harbour\.jpg$/);
  await expect(editor.toast()).toHaveText('Done. 1 photo edited. Skipped “Broken.cr2”.');
  expect(probe(saved).streams[0]).toMatchObject({ width: 320, height: 240 });
  // Red above blue, as the camera saw it.
  const [above, below] = colours(saved, 1, 2);
  // The digits are compared as characters, which for single digits gives the same order as
  // numbers.
  expect(above![0]! > above![2]!).toBe(true);
  expect(below![0]! < below![2]!).toBe(true);
});

test('a photo from a camera on its side is upright when it is made smaller', async ({ editor, page }, info) => {
  const photo = info.outputPath('photo.jpg');
  const black = {
    input: { create: { width: 1200, height: 400, channels: 3, background: '#000' } },
    top: 0,
    left: 0,
  } as const;
  const white = sharp({ create: { width: 1200, height: 800, channels: 3, background: '#fff' } });
  // Orientation 6 means that the picture is to be turned a quarter clockwise for viewing. The
  // black upper half of 1200 × 800 then lies on the right of an 800 × 1200 photo, which at a limit
  // of 300 becomes 200 × 300.
  await white.composite([black]).withMetadata({ orientation: 6 }).jpeg().toFile(photo);
  await editor.open('home', '?tool=batchimg');
  await page.locator('#ibRsV').fill('300');
  const made = await editor.saved(() => editor.pick(() => choose(page), photo));
  expect(probe(made).streams[0]).toMatchObject({ width: 200, height: 300 });
  expect(colours(made, 2, 1)).toEqual(['333', '000']);
});

test('a photo takes its place in the open design, which stays as it is', async ({ editor, page }) => {
  await editor.open('image');
  await expect(page.locator('#imSizes')).toBeVisible();
  await page.evaluate(async () => {
    await __velmoranImage.imStartDoc(400, 400, 'Card');
    await __velmoranImage.imAddFrame('rect');
    // The frame takes the left half of the page, so the photo should show there and the right half
    // stay white.
    Object.assign(__velmoranImage.IM.doc!.layers[0]!, { x: 0, y: 0, w: 200, h: 400 });
  });
  await page.locator('#imMore').click();
  await page.getByRole('menuitem', { name: 'Edit many photos at once…' }).click();
  await page.locator('#ibTp').check();
  await page.locator('#ibF').selectOption('png');
  const photo = media('blue.png', '-f lavfi -i color=blue:s=300x100 -frames:v 1');
  const made = await editor.saved(() => editor.pick(() => choose(page), photo));
  expect(made).toMatch(/blue\.png$/);
  expect(probe(made).streams[0]).toMatchObject({ width: 400, height: 400 });
  expect(colours(made, 2, 1)).toEqual(['003', '333']);
  // The photo went into a saved result only: in the open design the layer is still a frame.
  expect(await page.evaluate(() => __velmoranImage.IM.doc!.layers[0]!.type)).toBe('frame');
});

test('without their background, photos lie on white where the file knows no transparency', async ({
  editor,
  page,
}) => {
  await serveModel(page, '/models/pictures/', { 'isnet-general-use.onnx': brightSubject() });
  await editor.open('image');
  await page.locator('#imBatchB').click();
  await page.locator('#ibBg').check();
  const [yellow, navy] = ['-f lavfi -i color=yellow:s=100x200', '-f lavfi -i color=0x000040:s=100x200'];
  // Bright yellow on the left is the subject, navy on the right the background to be removed.
  const photo = media('half.png', `${yellow} ${navy} -filter_complex hstack -frames:v 1`);
  const made = await editor.saved(() => editor.pick(() => choose(page), [photo]));
  const across = colours(made, 8, 1);
  // Eight columns of 25 pixels each keep the outer two far from the seam. Navy left in place would
  // read 001 instead of 333.
  expect(across[0]).toMatch(/^33[01]$/);
  expect(across[7]).toBe('333');
});
