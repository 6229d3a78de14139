/*
 * Darkens a flat grey clip by dragging its curve and then by arrow keys, and afterwards by the
 * exposure of an adjustment layer. The clip has one colour, so a single pixel in the middle of the
 * canvas tells the result: above 120 is untouched, below 70 is darkened. Each curve change is
 * taken back before the next begins, since a picture still dark from the last one would pass the
 * next check by itself.
 */
import { expect, media, test } from './kit';

interface Clip {
  id: number;
  fx: { curves?: { m?: number[][] } };
  rev?: boolean;
  adj?: boolean;
}
declare const __velmoran: {
  VX: { v1: Clip[]; ovl: Clip[]; undo: unknown[] };
  vSelect(ref: object): void;
};

/** The brightness in the middle of the preview. */
const grey = () => {
  const canvas = document.getElementById('vPrev') as HTMLCanvasElement;
  return canvas.getContext('2d')!.getImageData(canvas.width / 2, canvas.height / 2, 1, 1).data[1];
};

test('a clip is darkened by its curve, and an effect is laid over everything', async ({ editor, page }) => {
  const clip = media('grey.mp4', '-f lavfi -i color=gray:s=320x180:r=10:d=6 -pix_fmt yuv420p -c:v libx264');
  await editor.open('video');
  await editor.pick(() => page.locator('#vAdd').click(), clip);
  await expect.poll(() => page.evaluate(grey)).toBeGreaterThan(120);
  await page.evaluate(() => __velmoran.vSelect({ kind: 'v1', id: __velmoran.VX.v1[0]!.id }));
  await page.getByText('Curves', { exact: true }).click();
  const curve = page.locator('#vCurve');
  await curve.hover();
  const { height, width, x, y } = (await curve.boundingBox())!;
  // In the middle of the drag Escape takes it back, after it undo does.
  for (const end of ['Escape', 'Control+z']) {
    await page.mouse.move(x + width / 2, y + height / 2);
    await page.mouse.down();
    await page.mouse.move(x + width / 2, y + 0.8 * height, { steps: 3 });
    // For Escape the button stays down, so the key arrives in the middle of the drag, and the
    // release after the key press ends it. In the other round that later release finds nothing
    // held.
    if (end !== 'Escape') await page.mouse.up();
    await expect.poll(() => page.evaluate(grey)).toBeLessThan(70);
    await page.keyboard.press(end);
    await page.mouse.up();
    await expect.poll(() => page.evaluate(grey)).toBeGreaterThan(120);
  }
  // By keys alone, as one step while the key is held.
  const steps = () => page.evaluate(() => __velmoran.VX.undo.length);
  const before = await steps();
  await page.getByRole('slider', { name: 'Point 2' }).focus();
  await page.keyboard.down('Shift');
  // Playwright treats a repeated down without an up as auto-repeat, so these twelve calls are one
  // long press and may add only one undo step.
  for (let i = 0; i < 12; i++) await page.keyboard.down('ArrowDown');
  await page.keyboard.up('ArrowDown');
  await page.keyboard.up('Shift');
  await expect.poll(() => page.evaluate(grey)).toBeLessThan(70);
  expect(await steps()).toBe(before + 1);
  await page.keyboard.press('Control+z');

  await page.locator('#vTextB').click();
  await page.getByText('Adjustment layer').click();
  await expect(editor.toast()).toContainText('Adjustment layer added.');
  await page.getByLabel('Strength').waitFor();
  await page.locator('[data-sec=color] summary').click();
  await page.getByLabel('Exposure', { exact: true }).fill('-2');
  await expect.poll(() => page.evaluate(grey)).toBeLessThan(70);
});
