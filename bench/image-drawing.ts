/** Drawing designs: a photo's sliders at full size, files, and moving one of many layers. */
import { execFileSync } from 'node:child_process';
import type { Page } from '@playwright/test';
import { media } from '../e2e/kit/media';
import { inEditor, openImages } from './kit/page';
import { openingPhotoshop } from './kit/photoshop';
import type { Bench } from './run';

/**
 * 6000 × 4000 makes the 24 megapixels that the printed result names. The generated photo, the
 * canvas in the page and the design exported from it take their size from here.
 */
const [WIDTH, HEIGHT] = [6000, 4000];

/** The nearest that it has to all sliders at once. */
const SAME_STEPS = [
  ...['-evaluate', 'multiply', '1.15', '-sigmoidal-contrast', '3,50%', '-modulate', '103,120,105'],
  ...['-color-matrix', '1.05 0 0 0 1 0 0 0 0.95', '-unsharp', '0x1+0.8+0'],
  ...['-attenuate', '0.2', '+noise', 'Uniform'],
];

/**
 * Gives the wall time in ms of one whole ImageMagick run, including its start and the decoding of
 * the photo. With no steps it costs just those two, so `run` subtracts such a run to leave the
 * steps alone. `null:` throws the result away, so no encoding is counted. A failing `convert`
 * throws and ends the bench.
 */
function magick(photo: string, steps: readonly string[]): number {
  const began = performance.now();
  execFileSync('convert', [photo, ...steps, 'null:']);
  return performance.now() - began;
}

/**
 * Goes to the page as text and returns times in ms, each the best of four. Reading one pixel back
 * makes the canvas finish its drawing before the clock stops. Each round puts the photo under a
 * new key (`p0` to `p3`, `a0` to `a3`), so nothing kept by key helps a later one. The same export
 * without sliders is subtracted, so 900 ms against 200 ms would give 700. The poster's 300 layers
 * stay in `IM.doc`, where `MOVE` and the brush need them; just the timed exports use the first 24.
 */
const PAGE = `async ({ photo, width, height }) => {
  const { imStartDoc, imExportCanvas, imDraw, IM, IMB } = __velmoranImage;
  const canvas = Object.assign(document.createElement('canvas'), { width, height });
  canvas.getContext('2d').drawImage(await createImageBitmap(await (await fetch(photo)).blob()), 0, 0);
  const layer = (id, fields) => ({ id, name: '', x: 0, y: 0, w: width, h: height, ...fields });
  const timed = async (work) => {
    const began = performance.now();
    const result = await work();
    return [performance.now() - began, result];
  };
  const best = async (work) => {
    const times = [];
    for (let i = 0; i < 4; i++) times.push((await timed(() => work(i)))[0]);
    return Math.min(...times);
  };
  const read = (made) => made.getContext('2d').getImageData(0, 0, 1, 1);

  await imStartDoc(width, height, 'Photo');
  const take = (i, adj) => {
    IMB.set('b' + i, { cv: canvas, w: width, h: height, blob: null });
    IM.doc.layers = [layer('l1', { type: 'image', src: 'b' + i, adj })];
  };
  const all = { exp: 10, bri: 5, con: 20, sat: 30, vib: 20, hue: 10, temp: 10, tint: 5, hi: -20, sh: 20, vig: 30, sharp: 40, grain: 20 };
  const plain = await best(async (i) => { take('p' + i); read(await imExportCanvas(IM.doc)); });
  const adjusted = await best(async (i) => { take('a' + i, all); read(await imExportCanvas(IM.doc)); });

  await imStartDoc(2400, 1800, 'Poster');
  IMB.set('photo', { cv: canvas, w: width, h: height, blob: null });
  const fields = [
    { type: 'image', src: 'photo', radius: 10 },
    { type: 'text', text: 'Some words of text', size: 30, stroke: { w: 3, c: '#fff' } },
    { type: 'shape', kind: 'star', fill: { a: '#ff9966', b: '#6699ff' } },
    { type: 'shape', kind: 'heart', fill: '#22c55e', shadow: { x: 0, y: 5, b: 9, c: '#000000' } },
  ];
  IM.doc.layers = Array.from({ length: 300 }, (_, i) =>
    layer('l' + i, { ...fields[i % 4], x: (i * 97) % 2200, y: (i * 61) % 1650, w: 200, h: 150 }),
  );
  // Most designs have no more than that.
  const usual = { ...IM.doc, layers: IM.doc.layers.slice(0, 24) };
  const finished = await imExportCanvas(usual);
  const file = (made, type) => new Promise((resolve) => made.toBlob(resolve, type, 0.9));
  const drawing = await best(async () => read(await imExportCanvas(usual)));
  const png = await best(() => file(finished, 'image/png'));
  const jpg = await best(() => file(finished, 'image/jpeg'));

  return { sliders: adjusted - plain, drawing, png, jpg };
}`;

/**
 * Both the count of movements and the divisor for the printed ms a frame, so the two have to stay
 * the same number.
 */
const FRAMES = 120;
/**
 * Needs the 300 layers that `PAGE` leaves behind: index 150 is the layer with the id `l150`, a
 * star that began at x 1350. It goes from x 0 to 595 in steps of 5. The timeout inside the
 * animation frame lets the browser paint before the next movement, so no two fall into one frame.
 */
const MOVE = `async (frames) => {
  const { imDraw, IM } = __velmoranImage;
  IM.sel = ['l150'];
  for (let i = 0; i < frames; i++) {
    IM.doc.layers[150].x = 5 * i;
    imDraw();
    await new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));
  }
}`;

/** Across the page with the brush, one movement a frame. */
async function stroke(page: Page): Promise<void> {
  // `boundingBox` gives null for an element that isn't visible, so the canvas has to be showing by
  // now.
  const { x, y, width, height } = (await page.locator('#imCanvas').boundingBox())!;
  await page.mouse.move(x + width / 3, y + height / 3);
  await page.mouse.down();
  await page.mouse.move(x + (2 * width) / 3, y + (2 * height) / 3, { steps: FRAMES });
  await page.mouse.up();
}

/** In milliseconds of the processor's time, so that other programs don't count. */
async function scriptTime(page: Page, work: () => Promise<unknown>): Promise<number> {
  // `ScriptDuration` is a running total in seconds, so the time of `work` is the difference of two
  // readings, times 1000. From 2.5 s to 3.1 s would be 600 ms.
  const tools = await page.context().newCDPSession(page);
  await tools.send('Performance.enable', { timeDomain: 'threadTicks' });
  const read = async () => {
    const { metrics } = await tools.send('Performance.getMetrics');
    return 1000 * metrics.find(({ name }) => name === 'ScriptDuration')!.value;
  };
  const before = await read();
  await work();
  return (await read()) - before;
}

/**
 * The order matters: `PAGE` builds the design, `MOVE` and the strokes work on it, and the
 * Photoshop file comes last because opening it sets `IM.doc` to null.
 */
const run = () =>
  inEditor(async (page) => {
    const photo = media('large.jpg', `-f lavfi -i mandelbrot=s=${WIDTH}x${HEIGHT} -frames:v 1 -q:v 3`);
    // Set before `PAGE` fetches the address. The page and ImageMagick thereby read the same file.
    await page.route('**/large.jpg', (route) => route.fulfill({ path: photo }));
    await openImages(page);
    const given = { photo: '/large.jpg', width: WIDTH, height: HEIGHT };
    const seen = await page.evaluate<Record<'sliders' | 'drawing' | 'png' | 'jpg', number>>(
      `(${PAGE})(${JSON.stringify(given)})`,
    );
    const script = await scriptTime(page, () => page.evaluate(`(${MOVE})(${FRAMES})`));
    await page.evaluate(`__velmoranImage.imSetTool('brush')`);
    // The first stroke makes the drawing that the others go onto.
    await stroke(page);
    const painting = await scriptTime(page, () => stroke(page));
    // Each round runs both ways one after the other and keeps the difference, then the smallest of
    // three counts.
    const others = [1, 2, 3].map(() => magick(photo, SAME_STEPS) - magick(photo, []));
    const other = Math.min(...others);
    const percent = (part: number, whole: number) => `${((100 * part) / whole).toFixed(0)} %`;
    console.log(`  all sliders, 24 megapixels: ${percent(seen.sliders, other)} of ImageMagick's time`);
    console.log(`  drawing a page of 24 layers: ${percent(seen.drawing, seen.png)} of encoding it as PNG,`);
    console.log(`    ${percent(seen.drawing, seen.jpg)} as JPG`);
    console.log(`  moving one of 300 layers: ${(script / FRAMES).toFixed(1)} ms of script a frame`);
    console.log(`  painting over them: ${(painting / FRAMES).toFixed(1)} ms`);
    const times = (await openingPhotoshop(page)).toFixed(2);
    console.log(`  opening a Photoshop file of 217 MB: ${times} times as long as its library alone`);
  });

export default { name: 'Drawing designs', run } satisfies Bench;
