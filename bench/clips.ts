/** Finding clips in hours of video: scoring, looking through, memory, and the export of many clips. */
import type { Page } from '@playwright/test';
import { media } from '../e2e/kit/media';
import { pageModule } from '../e2e/kit/page-module';
import { median } from '../src/base';
import { watchMemory } from './kit/memory';
import { inEditor } from './kit/page';
import type { Bench } from './run';

interface ClipProject {
  v1: { id: number }[];
  texts: { id: number; start: number }[];
}

declare const __velmoran: {
  CK: { opts: { reframe: string }; clips: { id: number; s: number; e: number }[]; media: unknown };
  ckProject(clip: object): ClipProject;
  vExportRun(options: object, project: object): Promise<unknown>;
};

/**
 * Only what the result is compared with: going over it prints a number above 1 and stops nothing.
 */
const MOST_MB = 1500;
const CLIP_SECONDS = 8;
const ROUNDS = 3;

/**
 * At 10 frames a second, a group of 20 puts a key frame at least every two seconds, which is where
 * a decoder can start.
 */
const FILM = '-pix_fmt yuv420p -c:v libx264 -preset veryfast -g 20 -c:a aac';

function film(name: string, hours: number): string {
  const source = '-f lavfi -i testsrc2=s=320x180:r=10:d=60 -f lavfi -i sine=440:d=60:r=44100';
  const part = media('minute.mp4', `${source} ${FILM}`);
  // The option counts the repeats after the first pass: 59 for one hour, 119 for two. It has to
  // stand before its input. Copying the streams avoids encoding hours of video.
  return media(name, `-stream_loop ${60 * hours - 1} -i ${part} -c copy`);
}

async function looking(page: Page): Promise<void> {
  // The module runs inside the page, so the file has to reach it through an input there and not by
  // its path.
  const frames = await pageModule<typeof import('./parts/video-frames')>(page, 'bench/parts/video-frames.ts');
  await page.evaluate(() => document.body.insertAdjacentHTML('beforeend', '<input type="file" id="given">'));
  await page.locator('#given').setInputFiles(film('hour.mp4', 1));
  const [ours, bare] = await frames.evaluate(async ({ read, lookThrough }) => {
    const [file] = (document.getElementById('given') as HTMLInputElement).files!;
    return lookThrough((await read(file!)).media, 1200, 12_000);
  });
  // Both are times, so the speed is their inverse: 30 s for the bare decoder and 40 s for ours
  // make 75 %.
  console.log(`  looking through: ${((100 * bare) / ours).toFixed(0)} % of the speed of the decoder alone`);
}

async function twoHours(page: Page): Promise<void> {
  // Runs before the page's own scripts, so the setting is already there when they start. The inner
  // quotes make the value valid JSON.
  await page.addInitScript(() => localStorage.setItem('velmoran.asr', '"cloud"'));
  // Stands in for the speech service, with one fixed segment of 90 seconds as the answer to each
  // request. Neither network nor recognition takes part in the measurement.
  await page.route('**/api/ai/transcribe', (route) =>
    route.fulfill({ json: { text: '', segs: [{ s: 0, e: 90, t: 'We talk and talk and talk. '.repeat(12) }] } }),
  );
  await page.goto('/#clips');
  await page.evaluate(() => {
    // To look for faces takes time, but no memory.
    __velmoran.CK.opts.reframe = 'center';
  });
  const [chooser] = await Promise.all([page.waitForEvent('filechooser'), page.click('#ckOpenB')]);
  // Memory is watched while this promise is pending: from handing over the film until the first
  // clip's card shows, with five minutes at most.
  const most = await watchMemory(
    page,
    chooser
      .setFiles(film('two hours.mp4', 2))
      .then(() => page.locator('.ckcard').first().waitFor({ timeout: 300_000 })),
  );
  console.log(`  two hours of video take ${most.toFixed(0)} MB, ${(most / MOST_MB).toFixed(2)} of the limit`);
}

/** With the film that is open. */
async function exporting(page: Page): Promise<void> {
  const ratios = await page.evaluate(
    async ([seconds, rounds]) => {
      const options = { name: 'x', res: '480', fps: 30, returnBlob: true, ui: { set() {} } };
      // Ten clips of 8 seconds, one from each of the first ten minutes: 0 to 8, 60 to 68, and so
      // on up to 540 to 548.
      const projects = Array.from({ length: 10 }, (_, i) =>
        __velmoran.ckProject({ id: i + 1, s: 60 * i, e: 60 * i + seconds, title: '' }),
      );
      // One export after the other, so that the ten do not share the processor among themselves.
      const run = async (all: readonly object[]) => {
        const began = performance.now();
        for (const project of all) await __velmoran.vExportRun(options, project);
        return performance.now() - began;
      };
      // With the same captions, since drawing them takes longer than all that files have in common.
      const texts = projects.flatMap((project, i) =>
        project.texts.map((text) => ({ ...text, id: 100 * text.id + i, start: text.start + seconds * i })),
      );
      // What is not listed here comes from the first project; the video pieces of the ten follow
      // one another in the same order as the captions.
      const whole = { ...projects[0]!, texts, v1: projects.flatMap(({ v1 }) => v1) };
      // An export that does not count, so that the first round does not pay for what is set up
      // once.
      await run(projects.slice(0, 1));
      const found: number[] = [];
      // Both ways are timed within the same round, so a machine that slows down for a while
      // affects both sides of a ratio. The median then drops the outliers.
      while (found.length < rounds) found.push((await run(projects)) / (await run([whole])));
      return found;
    },
    [CLIP_SECONDS, ROUNDS] as const,
  );
  console.log(`  ten clips take ${median(ratios).toFixed(2)} times as long as the same seconds in one file`);
}

async function run(): Promise<void> {
  await inEditor(async (page) => {
    const clips = await pageModule<typeof import('./parts/clips')>(page, 'bench/parts/clips.ts');
    const ratio = await clips.evaluate(({ threeHoursToOne }) => threeHoursToOne());
    console.log(`  scoring three hours takes ${ratio.toFixed(1)} times as long as one`);
    await looking(page);
  });
  // A fresh editor, so that what the first part loaded is not in the memory count. The order
  // within is fixed: exporting needs the film that twoHours has opened.
  await inEditor(async (page) => {
    await twoHours(page);
    await exporting(page);
  });
}

export default { name: 'Clips of a long video', run } satisfies Bench;
