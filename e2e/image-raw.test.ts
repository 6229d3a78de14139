/*
 * Opens made-up RAW photos in the image editor, one by one and three at once, and reads pixels and
 * layers back to see what came of them. A single photo leads to a dialog, whose sliders and
 * buttons decide what is opened; several go straight into layers. openFiles brings the files in
 * through the open button, and layers tells afterwards which pictures lie in the design and how
 * wide they are.
 */
import { readFileSync } from 'node:fs';
import type { Page } from '@playwright/test';
import { type Editor, expect, media, test } from './kit';
import { rawPhoto } from './kit/dng';

/**
 * The type is left empty, so a file's name and bytes are all there is to tell a RAW photo by.
 */
const raw = (name: string, buffer = rawPhoto()) => ({ name, mimeType: '', buffer });

async function openFiles(editor: Editor, page: Page, files: ReturnType<typeof raw>[]): Promise<void> {
  await editor.pick(() => page.locator('#imOpenB').click(), files);
}

const layers = (page: Page) =>
  page.evaluate<string>(
    "(__velmoranImage.IM.doc?.layers ?? []).map(({ name, src }) => [name, __velmoranImage.IMB.get(src).w].join(' ')).join()",
  );

test('a RAW photo is developed as its sliders say', async ({ editor, page }) => {
  await editor.open('image');
  await openFiles(editor, page, [raw('Harbour.DNG')]);
  const dialog = page.getByRole('dialog', { name: 'Develop RAW photo' });
  await expect(dialog).toContainText('Test Camera · 640 × 480');
  const light = () =>
    page.evaluate<number>(`(() => {
      const { data } = document.getElementById('irCv').getContext('2d').getImageData(300, 100, 1, 1);
      return data[0] + data[1] + data[2];
    })()`);
  await expect.poll(light).toBeGreaterThan(0);
  // Once the sum is above zero the preview has been drawn; at −2 it has to fall under 70 %, so
  // from 300 to less than 210.
  const before = await light();
  await dialog.getByLabel('Exposure').fill('-2');
  await expect.poll(light).toBeLessThan(0.7 * before);
  await dialog.getByLabel('Saturation').fill('-100');
  await expect(dialog.getByRole('button', { name: 'No camera preview' })).toBeDisabled();
  await dialog.getByRole('button', { name: 'Open photo' }).click();
  await expect.poll(() => layers(page)).toBe('Harbour 640');
  const [r, g, b] = await page.evaluate<number[]>(
    "[...__velmoranImage.IMB.get(__velmoranImage.IM.doc.layers[0].src).cv.getContext('2d').getImageData(300, 100, 1, 1).data]",
  );
  // Black would pass the check for equal parts as well, so red must be above 10 first.
  expect(r).toBeGreaterThan(10);
  expect([g, b]).toEqual([r, r]);
});

test('several open without a question, what nobody can read is named, and Cancel opens nothing', async ({
  editor,
  page,
}) => {
  await editor.open('image');
  editor.expectError(/ERR_FAILED|wasm|falling back/);
  await page.route(/libraw[^/]*\.wasm/, (route) => route.abort());
  await openFiles(editor, page, [raw('One.dng')]);
  await expect(editor.toast()).toContainText("“One.dng” couldn't be opened: a part of the program");
  await page.unroute(/libraw[^/]*\.wasm/);
  // The same file again, now that the decoder can load: the failure before must not be remembered.
  await openFiles(editor, page, [raw('One.dng')]);
  await page.getByRole('dialog').getByRole('button', { name: 'Cancel' }).click();
  await expect(page.getByRole('dialog')).toBeHidden();
  await expect(page.locator('#imOpenB')).toBeVisible();
  await openFiles(editor, page, [raw('One.dng'), raw('Broken.cr2', Buffer.from('no photo')), raw('Two.dng')]);
  await expect(
    page.getByText("Couldn't read Broken.cr2. Save it as a JPG or TIFF from your camera app first."),
  ).toBeVisible();
  await expect.poll(() => layers(page)).toBe('One 640,Two 640');
  const colours = await page.evaluate<number[][]>(`(() => {
    const { IM, IMB } = __velmoranImage;
    const context = IMB.get(IM.doc.layers[0].src).cv.getContext('2d');
    return [100, 300, 470].map((y) => [...context.getImageData(40, y, 1, 1).data]);
  })()`);
  // Red above blue, from the first rows to the last.
  for (const [i, [r, , b, a]] of colours.entries()) {
    // Row 100 must be redder and rows 300 and 470 bluer, each by more than 50; with 480 rows, the
    // last one shows that the picture is filled nearly to its end.
    expect(i === 0 ? r! > b! + 50 : b! > r! + 50, String(colours)).toBe(true);
    expect(a).toBe(255);
  }
});

test("the camera's own picture stands as the camera was held", async ({ editor, page }) => {
  const picture = readFileSync(media('camera.jpg', '-f lavfi -i testsrc2=s=640x480 -frames:v 1 -q:v 2'));
  await editor.open('image');
  // The JPEG is stored 640 wide and lies behind the RAW data; that it opens 480 wide proves it was
  // turned along with the photo.
  await openFiles(editor, page, [raw('Tower.dng', Buffer.concat([rawPhoto(640, 480, 6), picture]))]);
  const dialog = page.getByRole('dialog', { name: 'Develop RAW photo' });
  await expect(dialog).toContainText('480 × 640');
  await dialog.getByRole('button', { name: "Use the camera's preview" }).click();
  await expect.poll(() => layers(page)).toBe('Tower 480');
});
