import type { Page } from '@playwright/test';
import type { ImageEditorState, PhotoAdjust } from '../src/image/core';
import { type Editor, expect, media, pictureAt, test } from './kit';

declare const __velmoranImage: { IM: ImageEditorState; imUndo(): void };

const first = (page: Page) =>
  page.evaluate(() => {
    const { doc, undo } = __velmoranImage.IM;
    const layer = doc!.layers[0] as { adj?: PhotoAdjust };
    return { fl: layer.adj?.fl ?? [], steps: undo.length };
  });

async function openPhoto(editor: Editor, page: Page, photo: string): Promise<void> {
  await editor.open('image');
  await editor.pick(() => page.locator('#imOpenB').click(), photo);
  await expect(page.locator('#imDocName')).not.toBeEmpty();
}

async function savedColours(editor: Editor, page: Page): Promise<number[]> {
  await page.keyboard.press('Control+s');
  const press = () => page.getByRole('dialog').getByRole('button', { name: 'Export' }).click();
  const file = await editor.saved(press);
  return [...pictureAt(file, 0, 4, 4).subarray(0, 3)];
}

test('filters stack, change with their sliders, and are in the saved file', async ({ editor, page }) => {
  await openPhoto(editor, page, media('plain.png', '-f lavfi -i color=0x404040:s=1800x900 -frames:v 1'));
  await page.getByRole('button', { name: '+ Duotone' }).click();
  await page.getByRole('button', { name: '+ Oil paint' }).click();
  const dark = [85, 68, 65];
  for (const [i, value] of (await savedColours(editor, page)).entries()) {
    expect(Math.abs(value - dark[i]!)).toBeLessThan(5);
  }
  const { steps } = await first(page);
  const slider = page.locator('#im-filter-0-amount');
  await slider.scrollIntoViewIfNeeded();
  const { x, y, width, height } = (await slider.boundingBox())!;
  await page.mouse.move(x + width - 4, y + height / 2);
  await page.mouse.down();
  await page.mouse.move(x, y + height / 2, { steps: 5 });
  await page.mouse.up();
  expect(await first(page)).toEqual({
    steps: steps + 1,
    fl: [
      { k: 'duotone', v: 0 },
      { k: 'oil', v: 0.4 },
    ],
  });
  const grey = await savedColours(editor, page);
  expect(grey.map((value) => Math.abs(value - 64) < 6)).toEqual([true, true, true]);
  await page.evaluate(() => __velmoranImage.imUndo());
  await page.getByRole('button', { name: 'Remove Oil paint' }).click();
  expect((await first(page)).fl).toEqual([{ k: 'duotone', v: 1 }]);
});
