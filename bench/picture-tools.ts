/** The tools for many pictures: 20 photos to WebP beside the browser alone, and small PNGs beside pngquant. */
import { execFileSync } from 'node:child_process';
import { readFileSync } from 'node:fs';
import type { Page } from '@playwright/test';
import { media } from '../e2e/kit/media';
import { inEditor, openImages } from './kit/page';
import type { Bench } from './run';

const PHOTOS = 20;
const ROUNDS = 3;
const COLOURS = 175;

/**
 * `Array.from` passes an undefined value first, which is ignored, then the index. The scale goes
 * from 3 down to 0.72, so each photo differs.
 */
const photo = (_: unknown, i: number) =>
  media(
    `shot${i}.jpg`,
    `-f lavfi -i mandelbrot=s=1920x1280:start_scale=${3 - 0.12 * i} -vf noise=alls=6 -frames:v 1 -q:v 3`,
  );

/**
 * Text that is put into the functions for the page, where it reads the input anew each time. The
 * input with this id must be there and filled before.
 */
const FILES = `[...document.getElementById('benchFiles').files]`;

/** From the files to the moment when all can be saved. */
const ours = (page: Page) =>
  page.evaluate<number>(`(async () => {
    const began = performance.now();
    const dialog = await __qt.qtImageBatch('convert', { to: 'webp', files: ${FILES} });
    const isReady = () => dialog.querySelector('.mfoot .primary:not(:disabled)');
    await new Promise((done) => {
      const watch = new MutationObserver(() => { if (isReady()) { watch.disconnect(); done(); } });
      watch.observe(dialog, { subtree: true, childList: true, attributes: true, characterData: true });
    });
    const time = performance.now() - began;
    [...dialog.querySelectorAll('.mfoot button')].find((button) => button.textContent.trim() === 'Close').click();
    return time;
  })()`);

/**
 * What the browser needs at least: decode, draw and encode, one photo after the other at full
 * size. Decoding is inside the measured time, as it is for the tool, which also starts from the
 * files.
 */
const bare = (page: Page) =>
  page.evaluate<number>(`(async () => {
    const began = performance.now();
    for (const file of ${FILES}) {
      const picture = await createImageBitmap(file);
      const canvas = new OffscreenCanvas(picture.width, picture.height);
      canvas.getContext('2d').drawImage(picture, 0, 0);
      await canvas.convertToBlob({ type: 'image/webp', quality: 0.92 });
    }
    return performance.now() - began;
  })()`);

/**
 * Uses the first photo only. Its pixels are read before the clock starts, so decoding isn't
 * counted here.
 */
const paletted = (page: Page) =>
  page.evaluate<[time: number, size: number]>(`(async () => {
    const picture = await createImageBitmap(${FILES}[0]);
    const context = new OffscreenCanvas(picture.width, picture.height).getContext('2d');
    context.drawImage(picture, 0, 0);
    const pixels = context.getImageData(0, 0, picture.width, picture.height);
    const began = performance.now();
    const file = await __qt.qtPngQuant(pixels, ${COLOURS});
    return [performance.now() - began, file.size];
  })()`);

/**
 * The dash makes pngquant read the PNG from its input and write to its output, so the length of
 * what comes back is the size of the file. Reading the PNG and starting the program count towards
 * the time.
 */
function quantised(png: string): [time: number, size: number] {
  const began = performance.now();
  // The buffer may grow to 256 MiB. With Node's default of 1 MiB, a larger result would end in an
  // error.
  const file = execFileSync('pngquant', [String(COLOURS), '-'], {
    input: readFileSync(png),
    maxBuffer: 1 << 28,
  });
  return [performance.now() - began, file.length];
}

/**
 * The fastest round says most, since other work on the machine can only slow one down.
 */
const least = (all: readonly number[]) => Math.min(...all);

const run = () =>
  inEditor(async (page) => {
    const photos = Array.from({ length: PHOTOS }, photo);
    await openImages(page);
    await page.evaluate(
      `document.body.insertAdjacentHTML('beforeend', '<input type="file" id="benchFiles" multiple>')`,
    );
    await page.locator('#benchFiles').setInputFiles(photos);
    const [tool, browser]: [number[], number[]] = [[], []];
    // Tool and browser take turns, so a slow spell of the machine is likely to touch both.
    for (let i = 0; i < ROUNDS; i++) {
      tool.push(await ours(page));
      browser.push(await bare(page));
    }
    console.log(
      `  ${PHOTOS} photos to WebP: ${(least(tool) / least(browser)).toFixed(2)} times the browser's own`,
    );

    // The same photo that `paletted` takes, as a PNG because pngquant reads nothing else.
    const png = media('shot.png', `-i ${photos[0]} -frames:v 1`);
    const [small, theirs]: [[number, number][], [number, number][]] = [[], []];
    for (let i = 0; i < ROUNDS; i++) {
      small.push(await paletted(page));
      theirs.push(quantised(png));
    }
    // Picks the time with 0 and the size with 1, each from its own best round. With 280 ms and 900
    // kB here, and 400 ms and 1000 kB for pngquant, the ratios are 0.70 and 0.90, and below 1 is
    // better in both.
    const ratio = (of: 0 | 1) =>
      (least(small.map((one) => one[of])) / least(theirs.map((one) => one[of]))).toFixed(2);
    console.log(
      `  PNG of ${COLOURS} colours: ${ratio(0)} times as long as pngquant, ${ratio(1)} times the size`,
    );
  });

export default { name: 'Tools for many pictures', run } satisfies Bench;
