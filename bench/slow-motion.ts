/** Quick slow motion of a clip, encoded, against the interpolation filter of FFmpeg, which only decodes and filters. */
import { execFileSync } from 'node:child_process';
import { media } from '../e2e/kit/media';
import { inEditor } from './kit/page';
import type { Bench } from './run';

/**
 * Each round opens the editor, adds a moving test clip through its own file button, and times
 * vSlowMo at factor 2. FFmpeg then interpolates the same file to 60 pictures a second and throws
 * the result away. Rounds are awaited in turn, so they never overlap, and each prints its own
 * line.
 */
const SECONDS = 4;
const ROUNDS = 2;

declare const __velmoran: { VX: { v1: object[] } };
declare const __velmoranMotion: { vSlowMo(clip: object, factor: number): Promise<void> };

const film = `-f lavfi -i testsrc2=s=1600x900:r=30:d=${SECONDS}`;
/**
 * The crop window wanders over the larger picture: x stays between 10 and 310 of the 320 spare
 * pixels, y between 10 and 170 of 180.
 */
const moving = '-vf crop=1280:720:160+150*sin(t):90+80*sin(2*t)';

const once = () =>
  inEditor(async (page) => {
    const clip = media('moving.mp4', `${film} ${moving} -pix_fmt yuv420p -c:v libx264 -preset veryfast`);
    await page.goto('/#video');
    page.on('filechooser', () => {});
    // The wait has to begin before the click, or the chooser could open unnoticed.
    const [chooser] = await Promise.all([page.waitForEvent('filechooser'), page.locator('#vAdd').click()]);
    await chooser.setFiles(clip);
    // Setting the file doesn't wait for the import; the clip is ready to use once it is on the
    // track.
    while ((await page.evaluate(() => __velmoran.VX.v1.length)) === 0) await page.waitForTimeout(100);
    const ours = await page.evaluate(async () => {
      const began = performance.now();
      await __velmoranMotion.vSlowMo(__velmoran.VX.v1[0]!, 2);
      return performance.now() - began;
    });
    const began = performance.now();
    execFileSync('ffmpeg', ['-v', 'error', '-i', clip, '-vf', 'minterpolate=fps=60', '-f', 'null', '-']);
    const theirs = performance.now() - began;
    // Four seconds at 30 a second, doubled, are 240 pictures; if they take 2000 ms, the rate is
    // 120.
    const rate = (1000 * 2 * 30 * SECONDS) / ours;
    console.log(
      `  ${rate.toFixed(0)} pictures a second: ${(theirs / ours).toFixed(1)} times the speed of FFmpeg`,
    );
  });

async function run(): Promise<void> {
  for (let round = 0; round < ROUNDS; round++) await once();
}

export default { name: 'Slow motion of a clip at 720p', run } satisfies Bench;
