/** A large Photoshop file: how long it takes to open, and how long its library alone takes to read it. */
import { existsSync, mkdirSync, writeFileSync } from 'node:fs';
import { resolve } from 'node:path';
import type { ElementHandle, Page } from '@playwright/test';
import { writePsdUint8Array } from 'ag-psd';
import { pageModule } from '../../e2e/kit/page-module';

/**
 * Three colours of one byte each make 3000 × 2000 × 3 × 12 = 216 million bytes, nearly the whole
 * file, since the noise hardly packs while the even alpha does.
 */
const [WIDTH, HEIGHT, LAYERS] = [3000, 2000, 12];
const ROUNDS = 5;

/** Soft colours with the noise of a camera, which can't be packed any smaller. */
function picture(layer: number): Uint8ClampedArray<ArrayBuffer> {
  const data = new Uint8ClampedArray(4 * WIDTH * HEIGHT);
  // Another seed for each layer gives each its own noise, yet the same on every run.
  let state = layer + 1;
  for (let i = 0; i < data.length; i++) {
    state = (Math.imul(state, 1_664_525) + 1_013_904_223) >>> 0;
    // Every fourth byte is alpha and stays opaque. The others are a ramp from 0 to below 200 plus
    // the top five bits of the state, 0 to 31, so they stay under 231 and nothing is clamped.
    data[i] = i % 4 === 3 ? 255 : ((i / data.length) * 200 + (state >>> 27)) | 0;
  }
  return data;
}

/** Twelve layers, 217 MB. */
function largePsd(): string {
  const folder = resolve('test-results/media');
  const file = `${folder}/large.psd`;
  // A file from an earlier run is taken as it is. After a change to the sizes or to `picture` it
  // has to be deleted, or the old one is measured.
  if (existsSync(file)) return file;
  mkdirSync(folder, { recursive: true });
  const children = Array.from({ length: LAYERS }, (_, i) => ({
    name: `Layer ${i}`,
    imageData: { width: WIDTH, height: HEIGHT, data: picture(i) },
  }));
  writeFileSync(file, writePsdUint8Array({ width: WIDTH, height: HEIGHT, children }, { noBackground: true }));
  return file;
}

/**
 * A file input that is never attached to the page: it just turns a path on disk into a `File`
 * there. The handle belongs to its page, so each of the two needs its own.
 */
async function pick(page: Page): Promise<ElementHandle<HTMLInputElement>> {
  const input = await page.evaluateHandle(() => {
    const made = document.createElement('input');
    made.type = 'file';
    return made;
  });
  await input.setInputFiles(largePsd());
  return input;
}

/** Until the design shows. */
const OPEN = `async ({ files: [file] }) => {
  const { IM, IMB, imOpenFiles } = __velmoranImage;
  IM.doc = null;
  const began = performance.now();
  await imOpenFiles([file]);
  await new Promise((shown) => requestAnimationFrame(() => setTimeout(shown)));
  const took = performance.now() - began;
  // Nothing is stored while the next one is measured.
  IM.doc = null;
  IMB.clear();
  return took;
}`;

/** How many times as long the editor takes; `page` shows it. */
export async function openingPhotoshop(page: Page): Promise<number> {
  const other = await page.context().newPage();
  const part = await pageModule<typeof import('../parts/photoshop')>(other, 'bench/parts/photoshop.ts');
  const [input, file] = [await pick(page), await pick(other)];
  const open = await page.evaluateHandle<(input: HTMLInputElement) => Promise<number>>(`(${OPEN})`);
  const opened: number[] = [];
  const read: number[] = [];
  for (let i = 0; i < ROUNDS; i++) {
    // The two take turns, so that a slow spell of the machine touches both. The best of each is
    // compared: 3000 ms against 1500 ms gives 2.
    read.push(await part.evaluate(({ read }, { files }) => read(files![0]!), file));
    opened.push(await open.evaluate((work, given) => work(given), input));
  }
  await other.close();
  return Math.min(...opened) / Math.min(...read);
}
