/** A song made into a video, against the platform's encoder alone on the very same finished frames. */
import { media } from '../e2e/kit/media';
import { inEditor } from './kit/page';
import { againstBareEncoder, tellRates } from './parts/bare-encoder';
import type { Bench } from './run';

/**
 * Times the making of a video from thirty seconds of noise, by working the visualizer's dialog as
 * a user would, and has this compared with the bare encoder. A file input brings the song into the
 * page, where a DataTransfer holds it for the drop in every round.
 */
declare const __velmoranAudio: { arrive(view: string): Promise<void> };
declare const __qt: { qtVisualizer(): Promise<void> };
declare const compare: typeof againstBareEncoder;

const SECONDS = 30;
const ROUNDS = 2;

const run = () =>
  inEditor(async (page) => {
    // Noise moves all bars at once.
    const song = media('song.wav', `-f lavfi -i anoisesrc=d=${SECONDS}:c=pink:r=44100:a=0.6 -ac 2`);
    await page.evaluate(() => document.body.insertAdjacentHTML('beforeend', '<input type="file" id="given">'));
    await page.locator('#given').setInputFiles(song);
    // Code in the page can't reach functions of this process, so this one travels as its source
    // text. It can therefore use only what it contains itself or what the page has.
    await page.evaluate(`globalThis.compare = ${againstBareEncoder}`);
    const rates = await page.evaluate(async (rounds) => {
      await __velmoranAudio.arrive('video');
      const files = new DataTransfer();
      files.items.add((document.getElementById('given') as HTMLInputElement).files![0]!);
      // Looks every 20 ms and never gives up by itself, so a missing element keeps the run
      // waiting.
      const there = async (selector: string) => {
        for (;;) {
          const found = document.querySelector<HTMLElement>(selector);
          if (found) return found;
          await new Promise((resolve) => setTimeout(resolve, 20));
        }
      };
      const makeVideo = async () => {
        await __qt.qtVisualizer();
        (await there('.qtdrop')).dispatchEvent(new DragEvent('drop', { dataTransfer: files }));
        // Asking for an enabled button makes this wait until the dialog can go on.
        (await there('.mfoot > .primary:enabled')).click();
        await there('.qtdone');
      };
      return compare(makeVideo, rounds, 150);
    }, ROUNDS);
    tellRates(rates);
  });

export default { name: 'A song as a video of moving bars, at 1080p', run } satisfies Bench;
