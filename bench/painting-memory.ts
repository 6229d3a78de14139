/** Hours of painting in a minute: what the page needs for 500 strokes on an A3 page with ten photos. */
import type { Page } from '@playwright/test';
import { media } from '../e2e/kit/media';
import { watchMemory } from './kit/memory';
import { inEditor, openImages } from './kit/page';
import type { Bench } from './run';

/**
 * A3 upright at 300 dots an inch: 297 mm / 25.4 * 300 gives 3508, and 420 mm gives 4961.
 */
const [WIDTH, HEIGHT] = [3508, 4961];
const PHOTOS = 10;
const STROKES = 500;

/**
 * The scale falls by a quarter from photo to photo, from 3 for the first to 0.75 for the tenth, so
 * no two show the same picture.
 */
const photo = (index: number) =>
  media(
    `photo${index}.jpg`,
    `-f lavfi -i mandelbrot=s=4000x3000:start_scale=${3 - index / 4} -frames:v 1 -q:v 3`,
  );

/** Puts the photos side by side, and takes a brush. */
const BEGIN = `async ({ files }) => {
  const { IM, imOpenFiles, imDraw, imSetTool } = __velmoranImage;
  await imOpenFiles([...files]);
  for (const [i, layer] of IM.doc.layers.entries()) {
    Object.assign(layer, { x: (i % 3) * 1100, y: Math.floor(i / 3) * 1200, w: 1050, h: 787 });
  }
  IM.sel = [];
  IM.brush.size = 60;
  imSetTool('brush');
  imDraw();
}`;

/**
 * Draws straight strokes around the middle of the canvas. `side` is half of its shorter edge and
 * an offset reaches half of that either way: on a canvas of 800 by 1000, at most 200 from the
 * middle.
 */
async function paint(page: Page): Promise<void> {
  const { x, y, width, height } = (await page.locator('#imCanvas').boundingBox())!;
  const side = Math.min(width, height) / 2;
  let state = 1;
  const somewhere = () => {
    // A seeded generator instead of Math.random, so that every run paints the same strokes. The
    // modulus is prime, so a state that begins at 1 never becomes 0, and the product stays far
    // below 2^53, where numbers are still exact.
    state = (16_807 * state) % 2_147_483_647;
    return (state / 2_147_483_647 - 0.5) * side;
  };
  const place = () => [x + width / 2 + somewhere(), y + height / 2 + somewhere()] as const;
  for (let i = 0; i < STROKES; i++) {
    await page.mouse.move(...place());
    await page.mouse.down();
    await page.mouse.move(...place(), { steps: 8 });
    await page.mouse.up();
  }
}

const run = () =>
  inEditor(async (page) => {
    const photos = Array.from({ length: PHOTOS }, (_, i) => photo(i));
    await openImages(page);
    await page.evaluate(`__velmoranImage.imStartDoc(${WIDTH}, ${HEIGHT}, 'Poster')`);
    // This input is never put into the document, so only the handle leads to it.
    const input = await page.evaluateHandle(() => {
      const made = document.createElement('input');
      return Object.assign(made, { type: 'file', multiple: true });
    });
    await input.setInputFiles(photos);
    // In parentheses the text is an expression whose value is the function itself. It stays in the
    // page behind this handle until `work` calls it with the input.
    const begin = await page.evaluateHandle<(input: HTMLInputElement) => Promise<void>>(`(${BEGIN})`);
    const work = async () => {
      await begin.evaluate((start, given) => start(given), input);
      await paint(page);
    };
    // `work()` is called here, so opening the photos belongs to what is watched, while making them
    // and starting the document does not.
    const most = await watchMemory(page, work());
    const steps = await page.evaluate('__velmoranImage.IM.undo.length');
    console.log(`  ${most.toFixed(0)} MB at most, and ${steps} strokes can be undone`);
  });

export default { name: `${STROKES} strokes on an A3 page`, run } satisfies Bench;
