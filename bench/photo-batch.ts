/** Many photos made smaller in one go: six of 24 megapixels to 2,048 pixels. */
import { execFileSync, spawn } from 'node:child_process';
import { mkdtempSync, rmSync } from 'node:fs';
import { availableParallelism, tmpdir } from 'node:os';
import { basename, join } from 'node:path';
import type { Page } from '@playwright/test';
import { media } from '../e2e/kit/media';
import { inEditor, openImages } from './kit/page';
import type { Bench } from './run';

const PHOTOS = 6;
const ROUNDS = 4;
const SIDE = 2048;
/**
 * The `>` lets ImageMagick only shrink: 6000x4000 becomes 2048x1365, and a smaller photo would
 * keep its size. No shell is involved, so it isn't taken for a redirection. Both ways of running
 * ImageMagick share these steps.
 */
const STEPS = ['-auto-orient', '-resize', `${SIDE}x${SIDE}>`, '-quality', '90'];

/** With the grain that every camera leaves. */
const photo = (_: unknown, i: number) =>
  media(
    `photo${i}.jpg`,
    `-f lavfi -i mandelbrot=s=6000x4000:start_scale=${3 - 0.4 * i} -vf noise=alls=12 -frames:v 1 -q:v 3`,
  );

/**
 * Takes work of both kinds: a synchronous call has ended before `await` sees its result, and a
 * promise is waited for.
 */
async function timed(work: () => unknown): Promise<number> {
  const began = performance.now();
  await work();
  return performance.now() - began;
}

/** As many programs at once as there are cores, each on one of them. */
async function magickOnAllCores(photos: readonly string[], folder: string): Promise<void> {
  // A copy, since `pop` empties the list and the caller needs its photos again in the next round.
  const waiting = [...photos];
  // One thread for each program, or they would compete for the cores. The rest of the environment
  // is kept, with the path on which `convert` is found.
  const env = { ...process.env, MAGICK_THREAD_LIMIT: '1' };
  const work = async () => {
    // All workers take from one list, and nothing is awaited between the check and the `pop`, so
    // no photo is done twice. With four cores, four photos begin and the other two go to whoever
    // is done first; with more than six, the spare workers end at once.
    for (let file = waiting.pop(); file; file = waiting.pop()) {
      const program = spawn('convert', [file, ...STEPS, join(folder, basename(file))], { env });
      const code = await new Promise((done) => program.on('close', done));
      if (code !== 0) throw new Error(`ImageMagick ended with ${code}`);
    }
  };
  await Promise.all(Array.from({ length: availableParallelism() }, work));
}

/** From the chosen files to the ZIP that is saved. */
async function ours(page: Page): Promise<number> {
  // Listens before the work begins, since the download could otherwise come before anyone waits
  // for it.
  const saved = page.waitForEvent('download');
  const time = await page.evaluate<number>(`(async () => {
    const files = [...document.getElementById('benchFiles').files];
    const began = performance.now();
    await __velmoranImage.imBatchRun(files, { rs: ${SIDE}, en: false, lk: null, bg: false, wm: '', tp: false, fmt: 'jpg' });
    return performance.now() - began;
  })()`);
  // Waits for the ZIP outside the measured time, and deletes it so that the rounds don't pile up
  // files.
  await (await saved).delete();
  return time;
}

const run = () =>
  inEditor(async (page) => {
    const photos = Array.from({ length: PHOTOS }, photo);
    const folder = mkdtempSync(join(tmpdir(), 'photos-'));
    try {
      await openImages(page);
      await page.evaluate(
        `document.body.insertAdjacentHTML('beforeend', '<input type="file" id="benchFiles" multiple>')`,
      );
      await page.locator('#benchFiles').setInputFiles(photos);
      const rounds: number[][] = [];
      for (let i = 0; i < ROUNDS; i++) {
        // The three run strictly one after the other, so none slows another down. `-path` sends
        // the results of `mogrify` to the folder; without it they would replace the photos that
        // the next measurements read.
        rounds.push([
          await ours(page),
          await timed(() => execFileSync('mogrify', ['-path', folder, ...STEPS, ...photos])),
          await timed(() => magickOnAllCores(photos, folder)),
        ]);
      }
      // The best round of each column, since other work on the machine only adds time.
      const [own, one, all] = [0, 1, 2].map((who) => Math.min(...rounds.map((times) => times[who]!)));
      // Above 1 the editor is faster: 3000 ms for ImageMagick and 1500 ms for the editor give
      // 2.00.
      console.log(
        `  ${(one! / own!).toFixed(2)} times the speed of ImageMagick, photo by photo (${own!.toFixed(0)} ms)`,
      );
      console.log(`  ${(all! / own!).toFixed(2)} times that of one on each core`);
    } finally {
      rmSync(folder, { recursive: true });
    }
  });

export default { name: 'Editing many photos', run } satisfies Bench;
