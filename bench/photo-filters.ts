/** Oil paint, the costliest of the photo filters, on a photo of 1,600 pixels. */
import { execFileSync } from 'node:child_process';
import { media } from '../e2e/kit/media';
import { inEditor, openImages } from './kit/page';
import type { Bench } from './run';

const [WIDTH, HEIGHT] = [1600, 1200];
/** What the filter's amount of 0.4 comes to. */
const RADIUS = 4;

/**
 * Loading and decoding the photo stay outside the measured time. Each round stores the canvas
 * under a new key, b0 to b3, so that nothing kept under an earlier one can answer for it. Reading
 * one pixel makes the browser finish any drawing it has put off.
 */
const PAGE = `async ({ photo, width, height }) => {
  const { imStartDoc, imExportCanvas, IM, IMB } = __velmoranImage;
  await imStartDoc(width, height, 'Photo');
  const canvas = Object.assign(document.createElement('canvas'), { width, height });
  canvas.getContext('2d').drawImage(await createImageBitmap(await (await fetch(photo)).blob()), 0, 0);
  const times = [];
  for (let i = 0; i < 4; i++) {
    IMB.set('b' + i, { cv: canvas, w: width, h: height, blob: null });
    const adj = { fl: [{ k: 'oil', v: 0.4 }] };
    IM.doc.layers = [{ id: 'l1', type: 'image', name: '', src: 'b' + i, adj, x: 0, y: 0, w: width, h: height }];
    const began = performance.now();
    (await imExportCanvas(IM.doc)).getContext('2d').getImageData(0, 0, 1, 1);
    times.push(performance.now() - began);
  }
  return Math.min(...times);
}`;

/**
 * The time includes starting the program and decoding the JPEG. `null:` throws the result away, so
 * nothing is encoded or written.
 */
function magick(photo: string): number {
  const began = performance.now();
  execFileSync('convert', [photo, '-paint', String(RADIUS), 'null:']);
  return performance.now() - began;
}

const run = () =>
  inEditor(async (page) => {
    const photo = media('painted.jpg', `-f lavfi -i mandelbrot=s=${WIDTH}x${HEIGHT} -frames:v 1 -q:v 3`);
    // A page can't read a path on the disk, so this address is answered with the file. It has to
    // be set up before the page's function fetches it.
    await page.route('**/painted.jpg', (route) => route.fulfill({ path: photo }));
    await openImages(page);
    const given = { photo: '/painted.jpg', width: WIDTH, height: HEIGHT };
    const ours = await page.evaluate<number>(`(${PAGE})(${JSON.stringify(given)})`);
    // Each call blocks until its program has ended, so the three never overlap.
    const other = Math.min(...[1, 2, 3].map(() => magick(photo)));
    // Below 100 the editor is faster: 300 ms beside 600 ms is 50 %.
    console.log(`  ${((100 * ours) / other).toFixed(0)} % of ImageMagick's time (${ours.toFixed(0)} ms)`);
  });

export default { name: 'Oil paint at 1,600 pixels', run } satisfies Bench;
