/** Opening and developing a RAW photo of 24 megapixels, beside its decoder alone. */
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { basename, join, resolve } from 'node:path';
import type { Page } from '@playwright/test';
import { rawPhoto } from '../e2e/kit/dng';
import { LINEAR } from '../src/image/features/raw/linear';
import { inEditor, openImages } from './kit/page';
import type { Bench } from './run';

declare const __velmoranImage: { IM: { doc: { layers: unknown[] } | null } };

const [WIDTH, HEIGHT] = [6000, 4000];
const ROUNDS = 5;
/**
 * Relative to the working directory, so the bench has to be started from the root of the project.
 */
const DECODER = resolve('node_modules/libraw-wasm/dist');

/** With the grain that every sensor leaves: a smooth picture would become a PNG too easily. */
function grainyPhoto(): Buffer {
  const file = rawPhoto(WIDTH, HEIGHT);
  // A view on the file's own memory, so that writing to it changes the file. It starts 48,000,000
  // bytes before the end, where the 24 million samples of 16 bits lie. Without a length it runs to
  // the end of the underlying buffer, so the file has to end there, and the offset must be even.
  const samples = new Uint16Array(file.buffer, file.byteOffset + file.length - 2 * WIDTH * HEIGHT);
  let random = 1;
  for (let i = 0; i < samples.length; i++) {
    // Math.imul keeps the low 32 bits of the product and the shift makes the sum unsigned. With a
    // fixed start, each run gets the same grain.
    random = (Math.imul(random, 1_664_525) + 1_013_904_223) >>> 0;
    // The top 8 bits add 0 to 255; the first step gives 1,015,568,748 and so adds 60. A sum above
    // 65,535 would wrap around to black.
    samples[i]! += random >>> 24;
  }
  return file;
}

/**
 * The import path exists only through the route that round sets up, and the file comes from its
 * input, so both must be there before. The time covers reading the file and starting the decoder,
 * but not disposing of it.
 */
const decoding = (page: Page) =>
  page.evaluate<number>(`(async () => {
    const { default: LibRaw } = await import('/bench-decoder/index.js');
    const [file] = document.getElementById('benchFile').files;
    const began = performance.now();
    const decoder = new LibRaw();
    await decoder.open(new Uint8Array(await file.arrayBuffer()), ${JSON.stringify(LINEAR)});
    const { data } = await decoder.imageData();
    const time = performance.now() - began;
    decoder.dispose();
    if (data.length < ${3 * WIDTH * HEIGHT}) throw new Error('not decoded');
    return time;
  })()`);

/** Until the photo can be judged, and from there to the open design. */
async function opening(page: Page, file: string): Promise<[read: number, developed: number]> {
  // Waiting starts before the click, or the event could pass unnoticed.
  const chooser = page.waitForEvent('filechooser');
  await page.locator('#imOpenB').click();
  const began = performance.now();
  await (await chooser).setFiles(file);
  const open = page.getByRole('dialog').getByRole('button', { name: 'Open photo' });
  // The button stands for the moment when the photo can be judged. A timeout of 0 means no limit,
  // so a slow machine gives a long time instead of an error.
  await open.waitFor({ timeout: 0 });
  const read = performance.now();
  await open.click();
  // One layer means that the photo is in. This holds only in an editor without a design, since a
  // layer from before would end the wait at once.
  await page.waitForFunction(() => __velmoranImage.IM.doc?.layers.length === 1, null, { timeout: 0 });
  return [read - began, performance.now() - read];
}

type Round = Record<'alone' | 'read' | 'developed', number>;

/** In an editor of its own, which has no design yet. */
async function round(file: string): Promise<Round> {
  let times: Round | undefined;
  await inEditor(async (page) => {
    // The decoder's files are served from its package by their last path segment, so that the page
    // can import them from its own origin.
    await page.route('**/bench-decoder/*', (route) =>
      route.fulfill({ path: join(DECODER, basename(route.request().url())) }),
    );
    await openImages(page);
    await page.evaluate(`document.body.insertAdjacentHTML('beforeend', '<input type="file" id="benchFile">')`);
    await page.locator('#benchFile').setInputFiles(file);
    const alone = await decoding(page);
    const [read, developed] = await opening(page, file);
    times = { alone, read, developed };
  });
  // Set inside the callback, where the type checker does not follow it; it has a value once the
  // callback has run to its end.
  return times!;
}

async function run(): Promise<void> {
  const folder = mkdtempSync(join(tmpdir(), 'raw-'));
  const file = join(folder, 'photo.dng');
  writeFileSync(file, grainyPhoto());
  try {
    const rounds: Round[] = [];
    for (let i = 0; i < ROUNDS; i++) rounds.push(await round(file));
    // The fastest of the rounds, found for each part by itself, so the parts may stem from
    // different rounds. With 1000 ms alone, 1300 to read and 700 to develop, the first line says
    // 2.00 times.
    const least = (part: keyof Round) => Math.min(...rounds.map((times) => times[part]));
    const alone = least('alone');
    const times = (time: number) => `${(time / alone).toFixed(2)} times`;
    console.log(
      `  ${times(least('read') + least('developed'))} as long as the decoder alone (${alone.toFixed(0)} ms):`,
    );
    console.log(
      `    ${times(least('read'))} until it can be judged, ${times(least('developed'))} to develop it`,
    );
  } finally {
    rmSync(folder, { recursive: true });
  }
}

export default { name: 'Opening a RAW photo', run } satisfies Bench;
