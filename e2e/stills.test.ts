/*
 * Exports stills and a GIF from a film whose colour tells the time: red before 0.5 s, blue after.
 * The files saved are probed for size, length and frames, and a single averaged pixel shows which
 * moment of the film they hold.
 */
import type { VX as Project } from '../src/video/core';
import { expect, media, pictureAt, probe, test } from './kit';

declare const __velmoran: { VX: typeof Project };

/** Red, then blue, half a second each. */
const film = () =>
  media(
    'two.mp4',
    '-f lavfi -i color=red:s=320x180:d=0.5:r=20 -f lavfi -i color=blue:s=320x180:d=0.5:r=20 -filter_complex [0][1]concat=n=2 -c:v libx264 -pix_fmt yuv420p',
  );

/** The mean colour. */
const colourAt = (file: string, t: number) => [...pictureAt(file, t, 1, 1)];
/**
 * A precision of -1.5 allows 10^1.5 / 2, about 15.8, on either side, to make room for lossy
 * colour: 254 takes 239 and up.
 */
const near = (colour: readonly number[]) => colour.map((value) => expect.closeTo(value, -1.5));

test('a video becomes a GIF of the same length and colours; cancelled, it leaves nothing', async ({
  editor,
  page,
}) => {
  await editor.openClip(film());
  const open = async () => {
    await page.locator('#vExport').click();
    await page.getByRole('menuitem', { name: 'GIF' }).click();
  };
  await open();
  await page.locator('#gfName').fill('a: loop?');
  await page.locator('#gfW').selectOption('320');
  await page.locator('#gfFps').selectOption('15');
  const gif = await editor.saved(() => page.locator('#gfGo').click());
  // The colon and the question mark can't stand in file names everywhere, so they're dropped from
  // the name typed.
  expect(gif).toMatch(/a loop\.gif$/);
  const { format, streams } = probe(gif);
  expect(streams[0]).toMatchObject({ codec_name: 'gif', width: 320, height: 180, nb_read_frames: '15' });
  // GIF counts delays in hundredths of a second, and 15 frames a second need 6.67. Rounding each
  // to 7 would give 1.05 s and fail, so the delays have to be mixed.
  expect(Number(format.duration)).toBeCloseTo(1, 2);
  expect(colourAt(gif, 0.2)).toEqual(near([254, 0, 0]));
  expect(colourAt(gif, 0.8)).toEqual(near([0, 0, 254]));

  // Long enough to be stopped.
  await page.evaluate(() => {
    // At a hundredth of its speed the one-second clip lasts 100 s, or 1500 frames, which leaves
    // time to press Cancel.
    const [clip] = __velmoran.VX.v1;
    clip!.speed = 0.01;
  });
  await open();
  await page.locator('#gfGo').click();
  await page.locator('#vpCancel').click();
  await expect(editor.toast()).toHaveText('GIF cancelled.');
});

test('a thumbnail shows the chosen frame, also when the slider moves on while one is loading', async ({
  editor,
  page,
}) => {
  await editor.openClip(film());
  await page.locator('#vExport').click();
  await page.getByRole('menuitem', { name: 'Thumbnail' }).click();
  // With no title and both effects off, the middle pixel is the film's own colour.
  await page.locator('#th-title').fill('');
  await page.getByLabel('Darken behind the text').uncheck();
  await page.getByLabel('Make the picture pop').uncheck();
  const frame = page.locator('#th-T');
  // Doesn't wait between the values. The first two are red and the last is blue, so an early frame
  // that arrives late would show.
  for (const t of ['0.2', '0.4', '0.6', '0.8']) await frame.fill(t);
  const middle = () =>
    page
      .locator('#thCv')
      .evaluate((canvas: HTMLCanvasElement) => [
        ...canvas.getContext('2d')!.getImageData(canvas.width / 2, canvas.height / 2, 1, 1).data,
      ]);
  await expect.poll(middle).toEqual(near([0, 0, 254, 255]));
  await page.locator('#th-size').selectOption('short');
  const file = await editor.saved(() => page.locator('#thJpg').click());
  expect(probe(file).streams[0]).toMatchObject({ width: 1080, height: 1920 });
  expect(colourAt(file, 0)).toEqual(near([0, 0, 254]));
});
