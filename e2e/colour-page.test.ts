import type { Page } from '@playwright/test';
import { expect, media, test } from './kit';

interface Clip {
  id: number;
  fx: { exposure: number; sat: number };
}
declare const __velmoran: {
  VX: { v1: Clip[] };
  vSelect(ref: object): void;
  vSeek(t: number): void;
  v1Starts(): number[];
};

/** The mean brightness of the preview between two parts of its width. */
const light = (page: Page, from = 0, to = 1) =>
  page.evaluate(
    ([left, right]) => {
      const canvas = document.getElementById('vPrev') as HTMLCanvasElement;
      const small = new OffscreenCanvas(16, 9).getContext('2d')!;
      const [x, width] = [left * canvas.width, (right - left) * canvas.width];
      small.drawImage(canvas, x, 0, width, canvas.height, 0, 0, 16, 9);
      const { data } = small.getImageData(0, 0, 16, 9);
      return data.reduce((sum, value, i) => sum + (i % 4 === 3 ? 0 : value), 0) / (3 * 16 * 9);
    },
    [from, to] as const,
  );

const clipOf = (name: string, brightness: number) =>
  media(
    name,
    `-f lavfi -i gradients=s=320x180:r=10:d=1:c0=black:c1=white:x0=0:y0=0:x1=0:y1=180:speed=0.00001 -vf eq=brightness=${brightness} -pix_fmt yuv420p -c:v libx264`,
  );

/** Two clips of the same scene, the second one too dark; the second is selected and shown. */
async function openTwoShots(page: Page): Promise<void> {
  await expect.poll(() => page.evaluate(() => __velmoran.VX.v1.length)).toBe(2);
  await page.evaluate(() => {
    __velmoran.vSelect({ kind: 'v1', id: __velmoran.VX.v1[1]!.id });
    __velmoran.vSeek(__velmoran.v1Starts()[1]! + 0.5);
  });
}

test('a dark clip is matched to a bright one, and compared with what it was', async ({ editor, page }) => {
  await editor.open('video');
  await editor.pick(() => page.locator('#vAdd').click(), [clipOf('bright.mp4', 0), clipOf('dark.mp4', -0.25)]);
  await openTwoShots(page);
  await expect.poll(() => light(page)).toBeGreaterThan(60);
  await expect.poll(() => light(page)).toBeLessThan(100);
  const dark = await light(page);
  await page.getByText('Colour', { exact: true }).click();
  await page.getByRole('button', { name: 'Match colour to another clip…' }).click();
  await page.getByLabel('Strength').selectOption('Full');
  await page.getByRole('button', { name: 'Match', exact: true }).click();
  await expect(editor.toast()).toHaveText('Matched to “bright”. Fine-tune it in Curves.');
  await expect.poll(() => light(page)).toBeGreaterThan(115);

  await page.getByRole('button', { name: 'Compare before and after' }).click();
  await expect.poll(() => light(page, 0.1, 0.45)).toBeLessThan(dark + 8);
  expect(await light(page, 0.55, 0.9)).toBeGreaterThan(115);
});
