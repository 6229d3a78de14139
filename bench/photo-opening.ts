/** Opening a photo as soon as the image editor is there, with its templates and without them. */
import sharp from 'sharp';
import { inEditor, openImages } from './kit/page';
import type { Bench } from './run';

const ROUNDS = 8;
const MOST = 1.02;

/** In the page: how long it takes until the photo is on the stage. */
async function openPhoto(text: string): Promise<number> {
  const { imOpenFiles, IM } = (window as never as { __velmoranImage: Hook }).__velmoranImage;
  const bytes = Uint8Array.from(atob(text), (letter) => letter.charCodeAt(0));
  const file = new File([bytes], 'photo.jpg', { type: 'image/jpeg' });
  const start = performance.now();
  await imOpenFiles([file]);
  await new Promise(requestAnimationFrame);
  await new Promise(requestAnimationFrame);
  if (IM.doc?.layers.length !== 1) throw new Error('The photo was not opened.');
  return performance.now() - start;
}

interface Hook {
  IM: { doc: { layers: object[] } | null };
  imOpenFiles(files: File[]): Promise<void>;
}

async function run(): Promise<void> {
  const noise = { type: 'gaussian', mean: 128, sigma: 30 } as const;
  const made = sharp({ create: { width: 4000, height: 3000, channels: 3, background: '#000', noise } });
  const photo = (await made.jpeg().toBuffer()).toString('base64');
  const times = { with: [] as number[], without: [] as number[] };
  await inEditor(async (page) => {
    // Each begins at the start screen.
    await page.addInitScript('localStorage.clear(); sessionStorage.clear()');
    for (let i = 0; i < 2 * ROUNDS; i++) {
      const way = i % 2 === 0 ? 'with' : 'without';
      await page.goto('about:blank');
      await page.unrouteAll();
      // In both ways: the browser works differently with somebody in between.
      await page.route('**/lib/catalogue*', (route) => (way === 'with' ? route.continue() : route.abort()));
      await openImages(page);
      times[way].push(await page.evaluate(openPhoto, photo));
    }
  });
  // Whatever else the machine does only adds to them.
  const ratio = Math.min(...times.with) / Math.min(...times.without);
  console.log(`  with templates: ${ratio.toFixed(3)} times as long as without (at most ${MOST})`);
}

export default { name: 'Opening a photo beside the templates', run } satisfies Bench;
