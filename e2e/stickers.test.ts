/*
 * Adds a sticker and then falling snow to a plain grey picture in the video editor, and checks the
 * outcome in the project's data and in the pixels of the preview. The picture has no colour of its
 * own, which makes the later search for red meaningful.
 */
import type { VX as Project } from '../src/video/core';
import { expect, media, test } from './kit';

declare const __velmoran: { VX: typeof Project; vSeek(t: number): void };

test('a sticker is found and put on the picture; snow falls over both, and one colour makes it red', async ({
  editor,
  page,
}) => {
  await editor.openClip(media('grey.png', '-f lavfi -i color=gray:s=320x180 -frames:v 1'));
  await page.getByRole('button', { name: 'Text', exact: true }).click();
  await page.getByRole('menuitem', { name: 'Sticker…' }).click();
  await page.locator('#stF input').fill('rocket');
  await page.keyboard.press('Enter');
  await page.locator('#stGrid .sticker').first().click();
  await expect.poll(() => page.evaluate(() => __velmoran.VX.ovl.length)).toBe(1);
  const sticker = await page.evaluate(() => __velmoran.VX.ovl[0]!);
  // Two keyframes: the sticker starts at nothing and grows to 0.22.
  expect(sticker.kf.scale?.map(({ v }) => v)).toEqual([0, 0.22]);

  await page.getByRole('button', { name: 'Text', exact: true }).click();
  await page.getByRole('menuitem', { name: 'Sticker…' }).click();
  await page.getByRole('button', { name: 'Snow', exact: true }).click();
  await expect(editor.toast()).toContainText('Snow added.');
  await page.getByLabel('One colour').check();
  await page.getByLabel('Colour', { exact: true }).fill('#ff0000');
  // Somewhere on the grey picture there is red now.
  await expect
    .poll(() =>
      page.evaluate(() => {
        const picture = document.getElementById('vPrev') as HTMLCanvasElement;
        const { data } = picture.getContext('2d')!.getImageData(0, 0, picture.width, picture.height);
        // Looks at red and green of each pixel, four bytes apart. Grey has equal parts, so it
        // can't be above 180 in one and below 90 in the other.
        for (let i = 0; i < data.length; i += 4) if (data[i]! > 180 && data[i + 1]! < 90) return true;
        return false;
      }),
    )
    .toBe(true);
});
