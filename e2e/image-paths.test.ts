/*
 * Drives the image editor's pen in a real browser and reads the outcome from the editor's own
 * state. Mouse input goes through a helper that turns page coordinates into screen ones, and the
 * layers are then read back as path layers. One document runs through the whole test, so the
 * layers and undo steps left by one part are what the next part counts on.
 */
import type { Page } from '@playwright/test';
import type { ImageEditorState, PathLayer } from '../src/image/core';
import { expect, test } from './kit';

declare const __velmoranImage: {
  IM: ImageEditorState;
  imStartDoc(w: number, h: number): Promise<boolean>;
  imUndo(): void;
};

const paths = (page: Page) => page.evaluate(() => __velmoranImage.IM.doc!.layers as PathLayer[]);

test('the pen draws shapes and lines, whose points can be moved later', async ({ editor, page }) => {
  await editor.open('image');
  await expect.poll(() => page.evaluate('!!window.__velmoranImage?.imPenFinish')).toBe(true);
  await page.evaluate(() => __velmoranImage.imStartDoc(1000, 1000));
  const canvas = (await page.locator('#imCanvas').boundingBox())!;
  const { z, ox, oy } = await page.evaluate(() => __velmoranImage.IM);
  // Zoom and offset were read once above, so these positions hold only while the view stays put.
  const at = (x: number, y: number) => [canvas.x + ox + x * z, canvas.y + oy + y * z] as const;
  const press = (x: number, y: number) => page.mouse.click(...at(x, y));
  const drag = async (from: readonly [number, number], to: readonly [number, number]) => {
    await page.mouse.move(...at(...from));
    await page.mouse.down();
    await page.mouse.move(...at(...to), { steps: 3 });
    await page.mouse.up();
  };

  await page.keyboard.press('p');
  await press(200, 200);
  await press(600, 200);
  // One point too many is taken back.
  await press(900, 900);
  await page.keyboard.press('Backspace');
  await drag([600, 600], [500, 700]);
  // Pressing the first point again closes the shape instead of adding a fourth point.
  await press(200, 200);
  const [shape] = await paths(page);
  expect(shape).toMatchObject({ type: 'path', name: 'Shape', closed: true, fill: '#6366f1' });
  expect(shape!.pts).toHaveLength(3);
  // From 200 down to the handle pulled to 700, not to the point at 600, which would give 400. The
  // precision of -1 allows a difference of up to 5.
  expect(shape!.h).toBeCloseTo(500, -1);

  await press(100, 800);
  await page.mouse.dblclick(...at(400, 900));
  await expect.poll(async () => (await paths(page))[1]?.pts.length).toBe(2);
  // A lone point makes no line, so Escape leaves the count at two.
  await press(700, 700);
  await page.keyboard.press('Escape');
  await page.keyboard.press('v');
  expect(await paths(page)).toHaveLength(2);

  // What is added meanwhile ends the line and comes on top of it.
  await page.keyboard.press('p');
  await press(100, 950);
  await press(300, 950);
  await page.locator('[data-tx="2"]').click();
  const all = await paths(page);
  expect(all.map(({ type }) => type as string)).toEqual(['path', 'path', 'path', 'text']);
  expect(await page.evaluate(() => __velmoranImage.IM.sel)).toEqual([all[3]!.id]);
  // The text and the line it ended are separate steps, hence two undos.
  await page.evaluate(() => __velmoranImage.imUndo());
  await page.evaluate(() => __velmoranImage.imUndo());
  expect(await paths(page)).toHaveLength(2);

  // The corner on the upper right goes outwards, and its box with it.
  await page.mouse.dblclick(...at(450, 350));
  await drag([600, 200], [800, 100]);
  const moved = (await paths(page))[0]!;
  expect([moved.x, moved.y].map(Math.round)).toEqual([200, 100]);
  expect(moved.x + moved.w).toBeCloseTo(800, -1);
  await page.keyboard.press('Escape');
  expect(await page.evaluate(() => __velmoranImage.IM.pathEdit)).toBeNull();
  // A single undo brings back the exact shape, so the whole drag was one step.
  await page.evaluate(() => __velmoranImage.imUndo());
  expect((await paths(page))[0]).toEqual(shape);
});
