/** Exact frames of an hour-long video: in order, and one from anywhere. */
import { media } from '../e2e/kit/media';
import { pageModule } from '../e2e/kit/page-module';
import { inEditor } from './kit/page';
import type { Bench } from './run';

/**
 * Joins an hour of test video out of one short part, gives it to the editor page through a file
 * input, and measures there how fast frames come in order and how long single ones take from
 * scattered times. Each result is a pair, the program's own figure and then the yardstick's, from
 * which the report reckons its percentages.
 */
const RATE = 30;

const run = () =>
  inEditor(async (page) => {
    const source = `-f lavfi -i testsrc2=s=854x480:r=${RATE}:d=10 -f lavfi -i sine=440:d=10`;
    const part = media('part.mp4', `${source} -pix_fmt yuv420p -c:v libx264 -preset veryfast -g 60 -c:a aac`);
    // The part plays once and is repeated 359 times: 360 × 10 s = 3600 s. Copying the streams
    // spares encoding the hour.
    const hour = media('hour.mp4', `-stream_loop 359 -i ${part} -c copy`);
    const frames = await pageModule<typeof import('./parts/video-frames')>(page, 'bench/parts/video-frames.ts');
    await page.evaluate(() => document.body.insertAdjacentHTML('beforeend', '<input type="file" id="given">'));
    await page.locator('#given').setInputFiles(hour);
    const { ms, order, seeks } = await frames.evaluate(async ({ read, inOrder, anywhere }, rate) => {
      const [file] = (document.getElementById('given') as HTMLInputElement).files!;
      const { media, ms } = await read(file!);
      // Twelve times from 7.3 s to 290 × 11 + 7.3 + 0.41 × 11 = 3201.81 s, all within the hour.
      const times = Array.from({ length: 12 }, (_, i) => 290 * i + 7.3 + 0.41 * i);
      return { ms, order: await inOrder(media, 600, rate), seeks: await anywhere(media, times) };
    }, RATE);
    const [fps, bare] = order;
    const [own, element] = seeks;
    const percent = (part: number, whole: number) => `${((100 * part) / whole).toFixed(0)} %`;
    console.log(`  in order: ${fps.toFixed(0)} frames a second, ${percent(fps, bare)} of the bare decoder's`);
    console.log(`  from anywhere: ${own.toFixed(0)} ms, ${percent(own, element)} of the media element's seek`);
    console.log(`  an hour is in the project after ${ms.toFixed(0)} ms`);
  });

export default { name: 'Exact frames of an hour-long video', run } satisfies Bench;
