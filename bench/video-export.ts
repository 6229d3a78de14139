/** A clip exported by the editor, against the platform's encoder alone on the very same finished frames. */
import { media } from '../e2e/kit/media';
import { inEditor } from './kit/page';
import { compare } from './parts/video-export';
import type { Bench } from './run';

const SECONDS = 60;
const ROUNDS = 4;

const run = () =>
  inEditor(async (page) => {
    const picture = `-f lavfi -i testsrc2=s=854x480:r=30:d=${SECONDS} -f lavfi -i sine=440:d=${SECONDS}`;
    const clip = media('clip.mp4', `${picture} -pix_fmt yuv420p -c:v libx264 -preset veryfast -g 60 -c:a aac`);
    await page.evaluate(() => document.body.insertAdjacentHTML('beforeend', '<input type="file" id="given">'));
    await page.locator('#given').setInputFiles(clip);
    const { frames, ours, bare } = await page.evaluate(compare, ROUNDS);
    for (const [i, own] of ours.entries()) {
      const rates = [own, bare[i]!].map((ms) => ((1000 * frames) / ms).toFixed(0));
      console.log(
        `  ${rates[0]} frames a second, ${((100 * bare[i]!) / own).toFixed(0)} % of the encoder's ${rates[1]}`,
      );
    }
    const sum = (all: number[]) => all.reduce((total, ms) => total + ms, 0);
    console.log(`  together: ${((100 * sum(bare)) / sum(ours)).toFixed(0)} %`);
  });

export default { name: 'Export of a clip without effects at 480p', run } satisfies Bench;
