/*
 * Crops and shrinks videos in the browser's quick tools, then measures the downloaded files. Small
 * films are generated first and chosen through the page, and the saved result is compared with
 * what the dialog promised: its size in pixels, its size in bytes, its colours or its length. The
 * crop test also looks into the page's project state, to see that the crop can be undone and that
 * a refused file leaves no project behind.
 */
import { statSync } from 'node:fs';
import type { Page } from '@playwright/test';
import type { VideoProject } from '../src/video/core';
import { expect, media, pictureAt, probe, read, test } from './kit';

declare const __velmoran: { VX: VideoProject; projIndex(): Promise<{ name: string }[]> };

const choose = (page: Page) => page.getByRole('button', { name: 'Choose a video' }).click();

/** A quarter of the picture each. */
const quarter = (x: number, y: number, colour: string) =>
  `drawbox=x=${x}:y=${y}:w=160:h=90:color=${colour}:t=fill`;
/**
 * The base is red, and boxes cover the other three quarters, so each corner has a colour of its
 * own and a wrong crop or turn shows at once. The film has no sound.
 */
const FOUR_COLOURS = `-f lavfi -i color=red:s=320x180:d=1:r=10,${quarter(160, 0, 'lime')},${quarter(0, 90, 'blue')},${quarter(160, 90, 'white')}`;

/**
 * Reduces colour values to 0, 1 or 2, so that small losses from encoding don't matter: 250 becomes
 * 2 and 10 becomes 0.
 */
const rough = (file: string, across: number, down: number) =>
  [...pictureAt(file, 0, across, down)].map((value) => Math.round(value / 128));

test('a crop box cuts out what it shows, also of a film from a phone on its side', async ({ editor, page }) => {
  const flat = media('flat.mp4', `${FOUR_COLOURS} -pix_fmt yuv420p`);
  // The pictures are copied as they are and just marked as turned. The stored frames stay 320 ×
  // 180, while a player shows them upright.
  const turned = media('turned.mp4', `-i ${flat} -c copy -metadata:s:v:0 rotate=90`);
  const sound = media('song.mp3', '-f lavfi -i sine=d=1');
  for (const film of [flat, turned]) {
    await editor.open('home', '?tool=vcrop');
    // The refused sound comes first, and the film is then chosen in the same dialog, so a refusal
    // must leave the tool usable.
    await editor.pick(() => choose(page), sound);
    await expect(editor.toast()).toHaveText('“song.mp3” is a sound file with no picture. Choose a video file.');
    await editor.pick(() => choose(page), film);
    const shown = (await page.locator('.qtpic').boundingBox())!;
    // Takes the target as shares of the shown picture, 0 at its left or top edge and 1 at the
    // other. The handle's place is read anew for each pull, because an earlier one may have moved
    // it.
    const pull = async (handle: string, x: number, y: number) => {
      const {
        x: left,
        y: top,
        width: w,
        height: h,
      } = (await page.locator(`[data-h=${handle}]`).boundingBox())!;
      await page.mouse.move(left + w / 2, top + h / 2);
      await page.mouse.down();
      await page.mouse.move(shown.x + x * shown.width, shown.y + y * shown.height, { steps: 3 });
      await page.mouse.up();
    };
    // This target lies outside the picture, so the box has to stop at the edge. The next pull ends
    // at 0.45, short of the middle, which leaves a piece of one colour.
    await pull('nw', -0.2, -0.2);
    await pull('se', 0.45, 0.45);
    const promised = await page.locator('#qtOut').innerText();
    const saved = await editor.saved(() => page.locator('#qtGo').click());
    const { streams } = probe(saved);
    // The film has no sound either.
    expect(streams).toHaveLength(1);
    const { width, height } = streams[0]!;
    expect(promised).toContain(`saved as ${width} × ${height}`);
    expect(width! > height!).toBe(film === flat);
    // Compares the top left pixel of both. A crop measured on the stored frames instead of the
    // turned ones would take its colour from another corner.
    expect(rough(saved, 4, 4).slice(0, 3)).toEqual(rough(film, 4, 4).slice(0, 3));
    await page.getByRole('button', { name: 'Keep editing' }).click();
    // The crop is one step, and the film is still whole.
    await page.keyboard.press('Control+z');
    expect(await page.evaluate(() => __velmoran.VX.v1[0]!.xf.crop)).toEqual({ l: 0, r: 0, t: 0, b: 0 });
  }
  // Neither the sound nor the empty video of the beginning has left anything behind.
  const projects = await page.evaluate(() => __velmoran.projIndex());
  expect(projects.map(({ name }) => name).sort()).toEqual(['flat (cropped)', 'turned (cropped)']);
});

test('from the start page to a video that is small enough, in three presses', async ({ editor, page }) => {
  const film = media('bunny.mp4', '-i public/demo/bunny.mp4 -s 426x240 -t 4 -b:v 2M');
  await editor.open();
  await page.locator('[data-tool=vcompress]').first().click();
  await editor.pick(() => choose(page), film);
  const wanted = Number(await page.locator('#qtMB').inputValue());
  // The field counts in units of 1024 × 1024 bytes. The suggestion has to be below 60 % of the
  // film's size, or the test would show little about shrinking.
  expect(wanted * 1024 ** 2).toBeLessThan(0.6 * statSync(film).size);
  // What the dialog is about doesn't change under it.
  await editor.drop('.mbody', [{ name: 'other.mp4', type: 'video/mp4', data: read(film) }]);
  const saved = await editor.saved(() => page.locator('#qtGo').click());
  // The name still begins with bunny, so the film dropped a moment ago has not replaced the chosen
  // one.
  expect(saved).toMatch(/bunny compressed\.mp4$/);
  expect(statSync(saved).size).toBeLessThanOrEqual(wanted * 1024 ** 2);
  expect(Number(probe(saved).format.duration)).toBeCloseTo(4, 1);
  await expect(page.getByRole('dialog')).toContainText('% smaller · ');
  await editor.saved(() => page.getByRole('button', { name: 'Download again' }).click());
});
