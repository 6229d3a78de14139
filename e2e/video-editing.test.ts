/*
 * Follows one three-second film through the source monitor and the timeline. A part marked in the
 * monitor is inserted at the playhead, the monitor is then led back from the timeline to the
 * matching picture, and finally the two clips are joined and opened again. The steps build on each
 * other: later times and lengths rely on the clips of 3 s and 2 s made by the insert.
 */
import type { VX as Project } from '../src/video/core';
import { expect, media, test } from './kit';

declare const __velmoran: { VX: typeof Project; vSeek(t: number): void };

/**
 * At 25 pictures a second, `-g 25` allows at most a second between key frames.
 */
const film = () =>
  media('film.mp4', '-f lavfi -i testsrc=s=320x180:r=25:d=3 -pix_fmt yuv420p -c:v libx264 -g 25');

test('a part is marked in the source monitor and put in; clips become one and open again', async ({
  editor,
  page,
}) => {
  await editor.openClip(film());
  await page.locator('#vBin').getByRole('button', { name: 'Source' }).first().click();
  const monitor = page.locator('#srcMon');
  await expect(monitor.locator('#smTc')).toHaveText('00:00:00:00');
  await monitor.locator('video').evaluate((video: HTMLVideoElement) => {
    video.currentTime = 1;
  });
  await expect(monitor.locator('#smTc')).toHaveText('00:00:01:00');
  // The click comes before the key so that `i` marks in the monitor. With the start at 1 s and no
  // end set, 3 - 1 = 2 s are marked.
  await monitor.locator('#smTc').click();
  await page.keyboard.press('i');
  await expect(monitor.locator('#smDur')).toHaveText('00:00:02:00 marked');
  // The end of the first clip, so the insert adds a clip after it and doesn't split it.
  await page.evaluate(() => __velmoran.vSeek(3));
  await monitor.getByRole('button', { name: 'Insert' }).click();
  await expect(editor.toast()).toHaveText('Inserted at the playhead.');
  // Rounded to tenths, so that tiny differences in the cut points don't matter.
  const lengths = () =>
    page.evaluate(() => __velmoran.VX.v1.map((clip) => Math.round(10 * (clip.out - clip.in)) / 10));
  expect(await lengths()).toEqual([3, 2]);
  // The monitor follows the playhead to the same file's other pictures, and is silent once it can't be seen.
  await page.evaluate(() => __velmoran.vSeek(4));
  await page.keyboard.press('Shift+F');
  await expect(monitor.locator('#smTc')).toHaveText('00:00:02:00');
  await monitor.getByRole('button', { name: 'Play' }).click();
  const isPaused = () => monitor.locator('video').evaluate((video: HTMLVideoElement) => video.paused);
  expect(await isPaused()).toBe(false);
  // Another hash leaves the video editor without loading the page anew, so the monitor's video
  // still exists and can be asked whether it is paused.
  await page.evaluate(() => {
    location.hash = 'audio';
  });
  await expect.poll(isPaused).toBe(true);
  await page.evaluate(() => {
    location.hash = 'video';
  });
  await monitor.getByRole('button', { name: 'Close' }).click();
  await page.locator('#vBin').getByText('film').dblclick();
  await expect(monitor.getByRole('heading')).toHaveText('Source · film');
  await monitor.getByRole('button', { name: 'Close' }).click();

  await page.locator('#vInner').getByText('film').first().click();
  await page.keyboard.press('Control+a');
  await page.locator('#vInner').getByText('film').first().click({ button: 'right' });
  await page.getByRole('menuitem', { name: 'Make compound clip from 2 items' }).click();
  await expect(editor.toast()).toContainText('Compound clip 1 made.');
  // Both clips are now one of 3 + 2 = 5 s. Once it is opened, `v1` holds the clips inside it
  // instead.
  expect(await lengths()).toEqual([expect.closeTo(5, 1)]);
  await page.locator('#vInner').getByText('Compound clip 1').first().click({ button: 'right' });
  await page.getByRole('menuitem', { name: 'Open compound clip' }).click();
  expect(await lengths()).toEqual([3, 2]);
});
