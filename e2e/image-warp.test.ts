import type { Page } from '@playwright/test';
import type { DesignLayer, ImageEditorState } from '../src/image/core';
import { expect, test } from './kit';

declare const __velmoranImage: {
  IM: ImageEditorState;
  imStartDoc(w: number, h: number): Promise<boolean>;
  imExportCanvas(page: object): Promise<HTMLCanvasElement>;
  imUndo(): void;
};

const layer = (page: Page) => page.evaluate(() => __velmoranImage.IM.doc!.layers[0] as DesignLayer);
/** Red, green and blue of places on the finished page. */
const colours = (page: Page, places: readonly (readonly [number, number])[]) =>
  page.evaluate(async (all) => {
    const canvas = await __velmoranImage.imExportCanvas(__velmoranImage.IM.doc!);
    const context = canvas.getContext('2d')!;
    return all.map(([x, y]) => [...context.getImageData(x, y, 1, 1).data.slice(0, 3)].join());
  }, places);

test('a layer is bent without seams, and its corners can be dragged', async ({ editor, page }) => {
  await editor.open('image');
  await expect.poll(() => page.evaluate('!!window.__velmoranImage?.imWarpFn')).toBe(true);
  await page.evaluate(() => __velmoranImage.imStartDoc(1000, 1000));
  await page.locator('[data-sh=rect]').click();
  await page.evaluate(() => {
    const { doc } = __velmoranImage.IM;
    Object.assign(doc!.layers[0]!, { x: 300, y: 300, w: 400, h: 400, fill: 'rgba(255,0,0,0.5)' });
  });
  const properties = page.locator('#imRight');
  await properties.locator('[data-sec=warp] summary').click();
  await properties.getByRole('button', { name: 'Arch' }).click();
  // The middle has moved up by 70 pixels, the corners are where they were.
  const edges = [
    [500, 240],
    [500, 220],
    [500, 640],
    [304, 310],
  ] as const;
  const [white, pink] = ['255,255,255', '255,127,127'];
  expect(await colours(page, edges)).toEqual([pink, white, white, pink]);
  const inside = Array.from({ length: 200 }, (_, i) => [400 + i, 350 + i] as const).filter(([, y]) => y < 600);
  const greens = (await colours(page, inside)).map((colour) => Number(colour.split(',')[1]));
  expect(Math.min(...greens)).toBeGreaterThan(120);
  expect(Math.max(...greens)).toBeLessThan(134);

  await properties.getByRole('button', { name: 'Distort' }).click();
  const canvas = (await page.locator('#imCanvas').boundingBox())!;
  const { z, ox, oy } = await page.evaluate(() => __velmoranImage.IM);
  const at = (x: number, y: number) => [canvas.x + ox + x * z, canvas.y + oy + y * z] as const;
  await page.mouse.move(...at(700, 300));
  await page.mouse.down();
  await page.mouse.move(...at(900, 100), { steps: 3 });
  await page.mouse.up();
  const [, corner] = (await layer(page)).warp!.c!;
  expect(corner!.map((side) => Math.round(side * 100) / 100)).toEqual([1.5, -0.5]);
  const drawn = [
    [880, 130],
    [304, 696],
    [305, 280],
  ] as const;
  expect(await colours(page, drawn)).toEqual([pink, pink, white]);
  await page.evaluate(() => __velmoranImage.imUndo());
  expect((await layer(page)).warp!.c![1]).toEqual([1, 0]);
  await properties.locator('[data-sec=warp]').getByRole('button', { name: 'None' }).click();
  expect((await layer(page)).warp).toBeNull();
});
