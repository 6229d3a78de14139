/** A clip exported by the editor, against the platform's encoder alone on the very same finished frames. */
import { media } from '../e2e/kit/media';
import type { vExportRun } from '../src/video/core/operations';
import type { VideoDocument } from '../src/video/core/types';
import { inEditor } from './kit/page';
import { againstBareEncoder, tellRates } from './parts/bare-encoder';
import type { Bench } from './run';

/**
 * A three-minute clip with sound is made, imported and handed to the editor's own export, which
 * againstBareEncoder sets against the bare encoder. That function runs in the page, while
 * tellRates prints its result from Node. The export is passed as a function, so the comparison
 * decides when it runs. Before it starts, the page is brought to rest, so that no other work
 * shares the machine.
 */
declare const __velmoran: { VX: VideoDocument; vExportRun: typeof vExportRun };
declare const __velmoranAI: { vImport(files: File[]): Promise<void> };
declare const compare: typeof againstBareEncoder;

const SECONDS = 180;
const ROUNDS = 4;

const run = () =>
  inEditor(async (page) => {
    const picture = `-f lavfi -i testsrc2=s=854x480:r=30:d=${SECONDS} -f lavfi -i sine=440:d=${SECONDS}`;
    const clip = media('clip.mp4', `${picture} -pix_fmt yuv420p -c:v libx264 -preset veryfast -g 60 -c:a aac`);
    await page.evaluate(() => document.body.insertAdjacentHTML('beforeend', '<input type="file" id="given">'));
    await page.locator('#given').setInputFiles(clip);
    // The function travels as its source text, so it can't use anything from its own module's
    // scope. Like the file input, it must outlive the goto below, which works as long as only the
    // hash of the address changes.
    await page.evaluate(`globalThis.compare = ${againstBareEncoder}`);
    // The film on the start page would take part of the machine's time.
    await page.goto('/#video');
    const rates = await page.evaluate(async (rounds) => {
      await __velmoranAI.vImport([...(document.getElementById('given') as HTMLInputElement).files!]);
      // So would its filmstrip.
      const [added] = __velmoran.VX.media.values();
      while (!added?.strip || added.strip.length < 2) await new Promise((resolve) => setTimeout(resolve, 100));
      // The export reports its progress to this object; empty methods let it run without a dialog.
      const ui = { set() {}, close() {} };
      const options = { name: 'bench', res: '480', fps: 30, returnBlob: true, ui } as const;
      return compare(() => __velmoran.vExportRun(options), rounds, 1800);
    }, ROUNDS);
    tellRates(rates);
  });

export default { name: 'Export of a clip without effects, three minutes at 480p', run } satisfies Bench;
