/** Finding the cuts in a video, against ffmpeg's own way to find them. */
import { execFileSync } from 'node:child_process';
import { media } from '../e2e/kit/media';
import { inEditor } from './kit/page';
import type { Bench } from './run';

/**
 * ffmpeg makes a film whose colours jump every five seconds, and the editor's sampleVideo and
 * ffmpeg's scene filter then each go through it. The film reaches the page through a file input
 * added for the purpose, and vImport turns it into the media record that sampleVideo takes.
 * Importing comes before the clock starts, so only the search is timed. The two searches run one
 * after the other and don't compete for the processor.
 */
const SECONDS = 120;
const SHOT = 5;

interface Hook {
  VX: { media: Map<number, object> };
  sampleVideo(media: object, from: number, to: number, rate: number): Promise<{ cuts: number[] }>;
}

const run = () =>
  inEditor(async (page) => {
    // The hue turns by 130 degrees at each new shot: 120 s in shots of 5 s make 24 shots and 23
    // cuts between them.
    const picture = `-f lavfi -i testsrc2=s=1280x720:r=30:d=${SECONDS} -vf hue=h=130*floor(t/${SHOT})`;
    const film = media('shots.mp4', `${picture} -pix_fmt yuv420p -c:v libx264 -preset veryfast -g 90`);
    await page.goto('/#video');
    await page.evaluate(() => {
      document.body.insertAdjacentHTML('beforeend', '<input type="file" id="given">');
    });
    await page.locator('#given').setInputFiles(film);
    const found = await page.evaluate(async (length) => {
      const hooks = globalThis as unknown as {
        __velmoran: Hook;
        __velmoranAI: { vImport(files: File[]): Promise<void> };
      };
      await hooks.__velmoranAI.vImport([...(document.getElementById('given') as HTMLInputElement).files!]);
      const { VX, sampleVideo } = hooks.__velmoran;
      const [record] = VX.media.values();
      const began = performance.now();
      // The rate shrinks as the film grows: 400 / 120 is about 3.3, which comes to 400 over the
      // whole length.
      const { cuts } = await sampleVideo(record!, 0, length, 400 / length);
      return { cuts: cuts.length, ms: performance.now() - began };
    }, SECONDS);
    const began = performance.now();
    // No shell is involved, so the single quotes reach ffmpeg, whose filter syntax would otherwise
    // split the expression at its comma.
    execFileSync('ffmpeg', ['-v', 'error', '-i', film, '-vf', "select='gt(scene,0.3)'", '-f', 'null', '-']);
    const other = performance.now() - began;
    console.log(`  ${found.cuts} of ${SECONDS / SHOT - 1} cuts in ${(found.ms / 1000).toFixed(1)} s`);
    console.log(`  ${(found.ms / other).toFixed(2)} times as long as ffmpeg takes`);
  });

export default { name: 'Finding the cuts in a video', run } satisfies Bench;
