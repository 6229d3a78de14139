/** A clip as an animated GIF, against the palette filters of FFmpeg, each from the same file. */
import { execFileSync } from 'node:child_process';
import { media } from '../e2e/kit/media';
import { inEditor } from './kit/page';
import type { Bench } from './run';

const SECONDS = 20;
const ROUNDS = 3;
/**
 * Both sides get this rate, so each writes about 20 × 12 = 240 frames.
 */
const RATE = 12;

interface Hook {
  VX: { v1: object[] };
  vExportGif(options: object): Promise<void>;
}
declare const __velmoran: Hook;

function milliseconds(work: () => void): number {
  const began = performance.now();
  work();
  return performance.now() - began;
}

const run = () =>
  inEditor(async (page) => {
    // The noise changes from frame to frame, so hardly any part of the picture can be carried over
    // from the one before.
    const picture = `-f lavfi -i testsrc2=s=854x480:r=30:d=${SECONDS},noise=alls=12:allf=t`;
    const clip = media('noisy.mp4', `${picture} -pix_fmt yuv420p -c:v libx264 -preset veryfast -g 60`);
    await page.goto('/#video');
    page.on('filechooser', () => {});
    // Waiting and clicking start together, or the chooser could open before anyone listens.
    const [chooser] = await Promise.all([page.waitForEvent('filechooser'), page.locator('#vAdd').click()]);
    await chooser.setFiles(clip);
    // Handing over the file does not wait for the import; the export needs the clip on the track.
    while ((await page.evaluate(() => __velmoran.VX.v1.length)) === 0) await page.waitForTimeout(100);
    for (let round = 0; round < ROUNDS; round++) {
      const ours = await page.evaluate(async (fps) => {
        const began = performance.now();
        await __velmoran.vExportGif({ name: 'bench', w: 480, fps });
        return performance.now() - began;
      }, RATE);
      // The -2 keeps the proportions and rounds to an even height: 854 by 480 becomes 480 by 270.
      // The split is needed because the frames go both into the palette and into the picture.
      const size = `fps=${RATE},scale=480:-2,split[a][b]`;
      // The first filter makes a new palette for each frame and must be told to use it as such
      // with new=1. The second makes one from the whole clip, so it has to see the last frame
      // before it can draw the first.
      const [own, shared] = [
        `${size};[a]palettegen=stats_mode=single[p];[b][p]paletteuse=new=1:dither=floyd_steinberg`,
        `${size};[a]palettegen[p];[b][p]paletteuse`,
      ].map((filter) =>
        milliseconds(() =>
          execFileSync('ffmpeg', ['-v', 'error', '-i', clip, '-vf', filter, '-f', 'gif', '-y', '/dev/null']),
        ),
      );
      // Times again, so a larger number favours the editor: with 2000 ms against 5000, it prints
      // 120 frames a second and 2.5 times.
      const times = (other: number) => `${(other / ours).toFixed(1)} times`;
      console.log(
        `  ${((1000 * SECONDS * RATE) / ours).toFixed(0)} frames a second: ${times(own!)} the speed of FFmpeg with a palette for each frame, ${times(shared!)} with one for all`,
      );
    }
  });

export default { name: 'A clip of 20 seconds as a GIF', run } satisfies Bench;
