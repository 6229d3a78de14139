/*
 * Brightens one part of a plain grey clip with a colour node and checks the result at two places,
 * one inside the window and one outside. The untouched preview is measured first, and later
 * expectations are derived from that reading. The steps build on each other, from selecting the
 * clip to deleting the node, and the comparison is made in the preview, in an exported file and
 * again after the graphics context was lost.
 */
import { expect, media, pictureAt, test } from './kit';

interface Clip {
  id: number;
}
interface Hook {
  VX: { v1: Clip[] };
  glInit(): { gl: WebGL2RenderingContext };
  vDraw(): void;
  vExportRun(options: object): Promise<unknown>;
  vSelect(ref: object): void;
}
declare const __velmoran: Hook;

/** The brightness of the preview, left and right. */
const sides = () => {
  const canvas = document.getElementById('vPrev') as HTMLCanvasElement;
  const pen = canvas.getContext('2d')!;
  // The clip is grey, so the red byte alone stands for brightness.
  return [0.25, 0.9].map((x) => pen.getImageData(x * canvas.width, canvas.height / 2, 1, 1).data[0]!);
};

test('a part of the picture is brightened, in the preview as in the file, also when the card was lost', async ({
  editor,
  page,
}) => {
  const clip = media('grey.mp4', '-f lavfi -i color=gray:s=320x180:r=10:d=1 -pix_fmt yuv420p -c:v libx264');
  await editor.openClip(clip);
  const grey = async () => page.evaluate(sides);
  await expect.poll(async () => (await grey())[1]).toBeGreaterThan(120);
  const [, plain] = await grey();
  await page.evaluate(() => __velmoran.vSelect({ kind: 'v1', id: __velmoran.VX.v1[0]!.id }));
  await page.getByText('Colour nodes', { exact: true }).click();
  await page.getByRole('button', { name: '+ Window' }).click();
  const panel = page.locator('#vNodes');
  await panel.getByLabel('Exposure').fill('1');
  await panel.getByRole('button', { name: 'Click the picture to place it' }).click();
  const { height, width, x, y } = (await page.locator('#vPrev').boundingBox())!;
  await page.mouse.click(x + 0.25 * width, y + 0.5 * height);
  // An exposure of 1 doubles the light, which a gamma of 2.2 turns into a factor of about 1.37: a
  // plain 126 becomes about 173, capped at 255.
  const bright = Math.min(255, plain! * 2 ** (1 / 2.2));
  const isLeftBright = async () => {
    const [left, right] = await grey();
    return Math.abs(left! - bright) < 6 && Math.abs(right! - plain!) < 3;
  };
  await expect.poll(isLeftBright).toBe(true);

  const show = panel.getByText('Show what this node changes');
  await show.click();
  await expect.poll(async () => (await grey())[1]).toBeLessThan(40);
  // Exported while the right side is still darkened in the preview, so the file also proves that
  // this view stays out of exports.
  const file = await editor.saved(() =>
    page.evaluate(() => __velmoran.vExportRun({ name: 'nodes', res: '480', fps: 10, codec: 'avc' })),
  );
  // Row 4 of 9 is the middle, and columns 5 and 18 of 20 match the preview's 0.25 and 0.9.
  const written = pictureAt(file, 0.5, 20, 9);
  const [left, right] = [5, 18].map((column) => written[3 * (4 * 20 + column)]!);
  expect(Math.abs(left! - bright)).toBeLessThan(6);
  expect(Math.abs(right! - plain!)).toBeLessThan(6);
  await show.click();
  await expect.poll(isLeftBright).toBe(true);

  await page.evaluate(() => __velmoran.glInit().gl.getExtension('WEBGL_lose_context')!.loseContext());
  await expect
    .poll(async () => {
      await page.evaluate(() => __velmoran.vDraw());
      return isLeftBright();
    })
    .toBe(true);

  await panel.getByRole('button', { name: 'Bypass nodes' }).click();
  await expect.poll(async () => (await grey())[0]).toBe(plain);
  await panel.getByRole('button', { name: 'Delete' }).click();
  await expect(panel.getByRole('tab')).toHaveText('1 Clip grade');
});
