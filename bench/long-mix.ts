/** An hour of film with music, measured and split into stems: what memory the page needs, and how long ffmpeg takes. */
import { execFileSync } from 'node:child_process';
import { media } from '../e2e/kit/media';
import { watchMemory } from './kit/memory';
import { inEditor } from './kit/page';
import type { Bench } from './run';

declare const __velmoran: { VX: { audio: object[] } };

const SECONDS = 3600;

/** A minute, and then the same again. */
function hourOf(name: string, minute: string): string {
  // For 3600 seconds the minute is repeated 59 times after its first play. Copying the streams
  // saves coding an hour.
  const part = media(`minute-${name}`, minute);
  return media(name, `-stream_loop ${SECONDS / 60 - 1} -i ${part} -c copy`);
}

const run = () =>
  inEditor(async (page) => {
    // A tone that is silent for the first 3 of every 7 seconds and sounds for the other 4, like
    // speech with pauses. The escaped commas keep ffmpeg from ending the filter there.
    const talk = 'aevalsrc=0.3*sin(900*t)*gt(mod(t\\,7)\\,3):d=60:s=48000';
    const film = hourOf(
      'film.mp4',
      `-f lavfi -i testsrc2=s=320x180:r=25:d=60 -f lavfi -i ${talk} -c:v libx264 -c:a aac`,
    );
    const music = hourOf('music.mp3', '-f lavfi -i anoisesrc=d=60:r=44100:a=0.1:seed=2 -ac 2');
    const began = performance.now();
    const theirs = '[0:a][1:a]amix=normalize=0,ebur128=peak=true';
    const measure = ['-v', 'error', '-i', film, '-i', music, '-filter_complex', theirs, '-f', 'null', '-'];
    execFileSync('ffmpeg', measure);
    // The unit for both steps below: if ffmpeg takes 20 s and a step 50 s, it prints 2.5. Its
    // output goes nowhere, so no file is written in that time.
    const ffmpeg = performance.now() - began;

    await page.goto('/#video');
    const [chooser] = await Promise.all([page.waitForEvent('filechooser'), page.click('#vAdd')]);
    await chooser.setFiles([film, music]);
    await page.waitForFunction(() => __velmoran.VX.audio.length > 0, null, { timeout: 120_000 });
    await page.evaluate('__velmoran.VX.audio[0].duck = true; __velmoran.openMixer()');
    const step = async (name: string, work: () => Promise<unknown>) => {
      const start = performance.now();
      // `work()` starts the step at once, and `watchMemory` waits for it to end, so time and
      // memory cover the same stretch.
      const most = await watchMemory(page, work());
      const took = (performance.now() - start) / ffmpeg;
      console.log(
        `  ${name}: ${most.toFixed(0)} MB at most, ${took.toFixed(1)} times as long as ffmpeg measures`,
      );
    };
    await step('Loudness', async () => {
      await page.click('#mxMeasure');
      await page.locator('#mxVerdict').waitFor({ timeout: 0 });
    });
    await page.getByRole('button', { name: 'Close' }).click();
    await step('Stems', async () => {
      // Listening starts before the click, and without a time limit, since the stems of an hour
      // may take long.
      const saved = page.waitForEvent('download', { timeout: 0 });
      await page.click('#mxStems');
      await saved;
    });
  });

export default { name: 'An hour of film and music, measured and split into stems', run } satisfies Bench;
