/*
 * Checks colour grading by measuring how bright the preview is. Each test loads two clips of one
 * second with the same grey ramp, one bright and one dark, and `openTwoShots` waits for both and
 * shows the dark one. `light` then averages the preview canvas on a scale from 0 to 255; it is
 * mostly polled, because the picture is drawn some time after a change. The limits lie between the
 * two clips: below 100 is the dark one or a darkened one, above 115 the bright one or one made as
 * bright.
 */
import type { Page } from '@playwright/test';
import { expect, media, test } from './kit';

/**
 * A clip may be without `nodes`, so whoever reads them has to allow for undefined.
 */
interface Clip {
  id: number;
  nodes?: { ex: number }[];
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
      // `left` and `right` are shares of the width: on a canvas 1000 wide, 0.1 to 0.45 reads 350
      // pixels from x = 100.
      const [x, width] = [left * canvas.width, (right - left) * canvas.width];
      // Shrinking the part to 16 × 9 leaves just 144 pixels to read and add up.
      small.drawImage(canvas, x, 0, width, canvas.height, 0, 0, 16, 9);
      const { data } = small.getImageData(0, 0, 16, 9);
      // Each fourth value is the alpha, which is 255 for an opaque picture and would lift the
      // mean, so it adds 0. What is left is 3 × 144 = 432 colour values, by which the sum is
      // divided.
      return data.reduce((sum, value, i) => sum + (i % 4 === 3 ? 0 : value), 0) / (3 * 16 * 9);
    },
    [from, to] as const,
  );

/** From dark at the top to bright at the bottom. */
const clipOf = (name: string, brightest: number) =>
  media(
    name,
    `-f lavfi -i color=s=320x180:r=10:d=1,geq=lum=16+${brightest - 16}*Y/H:cb=128:cr=128 -pix_fmt yuv420p -c:v libx264`,
  );

/** Two clips of the same scene, the second one too dark; the second is selected and shown. */
async function openTwoShots(page: Page): Promise<void> {
  // Files are added one after the other, and without the second one there would be nothing to
  // select.
  await expect.poll(() => page.evaluate(() => __velmoran.VX.v1.length)).toBe(2);
  await page.evaluate(() => {
    __velmoran.vSelect({ kind: 'v1', id: __velmoran.VX.v1[1]!.id });
    // Half a second in is the middle of the second clip, well away from its first and last frame.
    __velmoran.vSeek(__velmoran.v1Starts()[1]! + 0.5);
  });
}

test('a dark clip is matched to a bright one, and compared with what it was', async ({ editor, page }) => {
  await editor.open('video');
  // The number is the luma that the ramp nears at the bottom. At half the height the bright clip
  // has 16 + 219 / 2, about 125, and the dark one 16 + 139 / 2, about 85.
  await editor.pick(() => page.locator('#vAdd').click(), [clipOf('bright.mp4', 235), clipOf('dark.mp4', 155)]);
  await openTwoShots(page);
  // A preview that is still black would pass the upper limit alone. The lower one makes sure that
  // the dark clip has been drawn before its brightness is noted.
  await expect.poll(() => light(page)).toBeGreaterThan(60);
  await expect.poll(() => light(page)).toBeLessThan(100);
  const dark = await light(page);
  await page.locator('[data-sec=color] summary').click();
  await page.getByRole('button', { name: 'Match colour to another clip…' }).click();
  await page.getByLabel('Strength').selectOption('Full');
  await page.getByRole('button', { name: 'Match', exact: true }).click();
  await expect(editor.toast()).toHaveText('Matched to “bright”. Fine-tune it in Curves.');
  await expect.poll(() => light(page)).toBeGreaterThan(115);

  await page.getByRole('button', { name: 'Compare before and after' }).click();
  // The left side shows the clip as it was, the right side as it is now. Both parts stop short of
  // the middle, where the two meet, and 8 is allowed for small differences.
  await expect.poll(() => light(page, 0.1, 0.45)).toBeLessThan(dark + 8);
  expect(await light(page, 0.55, 0.9)).toBeGreaterThan(115);
});

test('the Colour page: wheels, nodes, a picked colour, stills, and the way back', async ({ editor, page }) => {
  await editor.open('video');
  await editor.pick(() => page.locator('#vAdd').click(), [clipOf('bright.mp4', 235), clipOf('dark.mp4', 155)]);
  await openTwoShots(page);
  await page.getByRole('button', { name: 'Colour', exact: true }).click();
  await expect(page.locator('#cpName')).toHaveText('dark · node 1');
  await expect.poll(() => light(page)).toBeLessThan(100);
  // Arrow up goes to the clip before, and the name and the picture have to follow.
  await page.keyboard.press('ArrowUp');
  await expect(page.locator('#cpName')).toHaveText('bright · node 1');
  await expect.poll(() => light(page)).toBeGreaterThan(115);

  // One drag and one held key are one step each.
  const gain = page.getByRole('slider', { name: 'Gain level' });
  // Setting the slider to its low end is one change, so a single undo has to bring back all of the
  // brightness.
  await gain.fill('-1');
  await expect.poll(() => light(page)).toBeLessThan(100);
  await page.keyboard.press('Control+z');
  await expect.poll(() => light(page)).toBeGreaterThan(115);

  // Two more nodes, of which the last one added is the one selected.
  await page.keyboard.press('Alt+s');
  await page.keyboard.press('Alt+p');
  await expect(page.getByRole('button', { name: 'Node 03: Correction' })).toHaveAttribute(
    'aria-pressed',
    'true',
  );
  await page.getByRole('tab', { name: 'Qualifier' }).click();
  await page.getByRole('button', { name: 'Pick from the picture' }).click();
  const picture = (await page.locator('#vPrev').boundingBox())!;
  // The player is sent elsewhere at the same moment, and has no picture until it gets there.
  await page.evaluate(() => {
    // 0.3 s is inside the first clip, so the player leaves the frame that is being clicked.
    const leave = () => __velmoran.vSeek(0.3);
    // A capturing listener on `window` hears the press before the elements below it do, so the
    // seek starts before the page handles the pick. `once` keeps later clicks free of it.
    addEventListener('pointerdown', leave, { capture: true, once: true });
  });
  // White, at the bottom.
  await page.mouse.click(picture.x + picture.width / 2, picture.y + picture.height - 6);
  await expect(page.getByLabel('Luminance high')).toHaveValue('1');
  await expect(page.getByLabel('Show matte')).toBeChecked();
  await page.keyboard.press('Delete');
  await expect(page.getByRole('button', { name: /^Node 03/ })).toHaveCount(0);

  await page.getByRole('tab', { name: 'Primaries' }).click();
  await page.getByLabel('Exposure').fill('-2');
  await expect.poll(() => light(page)).toBeLessThan(90);
  await page.getByRole('button', { name: 'Grab still' }).click();
  // Shows the picture without its grade, hence bright again. The second press puts the grade back,
  // which has to be on for the steps that follow.
  await page.keyboard.press('Shift+D');
  await expect.poll(() => light(page)).toBeGreaterThan(115);
  await page.keyboard.press('Shift+D');
  // They would cut and add where nobody sees it.
  for (const key of ['s', 't', 'a']) await page.keyboard.press(key);
  await page.getByRole('button', { name: 'Apply to all clips' }).click();
  await expect(editor.toast()).toHaveText('Grade applied to 1 more clip.');
  await page.keyboard.press('Escape');
  await expect(page.locator('#vScroll')).toBeVisible();
  // Two entries mean that the keys pressed above neither cut nor added a clip, and the same -2 in
  // both that the grade reached the dark clip too.
  expect(await page.evaluate(() => __velmoran.VX.v1.map(({ nodes }) => nodes?.map(({ ex }) => ex)))).toEqual([
    [-2],
    [-2],
  ]);
});
