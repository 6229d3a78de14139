/** A clip exported by the editor, against the platform's encoder alone on the very same finished frames. */
import { media } from '../e2e/kit/media';
import { inEditor } from './kit/page';
import { compare } from './parts/video-export';
import type { Bench } from './run';

const SECONDS = 180;
const ROUNDS = 4;

const run = () =>
  inEditor(async (page) => {
    const picture = `-f lavfi -i testsrc2=s=854x480:r=30:d=${SECONDS} -f lavfi -i sine=440:d=${SECONDS}`;
    const clip = media('clip.mp4', `${picture} -pix_fmt yuv420p -c:v libx264 -preset veryfast -g 60 -c:a aac`);
    await page.evaluate(() => document.body.insertAdjacentHTML('beforeend', '<input type="file" id="given">'));
    await page.locator('#given').setInputFiles(clip);
    const { ours, bare } = await page.evaluate(compare, ROUNDS);
    const percent = (own: number, alone: number) => `${((100 * own) / alone).toFixed(0)} %`;
    for (const [i, own] of ours.entries()) {
      const alone = bare[i]!;
      console.log(
        `  ${own.toFixed(0)} frames a second, ${percent(own, alone)} of the encoder's ${alone.toFixed(0)}`,
      );
    }
    const sum = (all: number[]) => all.reduce((total, one) => total + one, 0);
    console.log(`  together: ${percent(sum(ours), sum(bare))}`);
  });

export default { name: 'Export of a clip without effects, three minutes at 480p', run } satisfies Bench;
