import sharp from 'sharp';
import { expect, test } from 'vitest';
import { type BatchSettings, coloursAt, distinctNames, resizedTo } from './plan';
import { palettedPng } from './png';
import { drawWatermark, WATERMARK_POSITIONS } from './watermark';

const photo = { width: 4000, height: 3000 };
/**
 * Each row below overrides some of these. A side of 0 counts as not typed, and the fields that
 * `resizedTo` doesn't read are left out, hence the cast.
 */
const exact = { by: 'exact', percent: 50, keepShape: true, fit: 'crop', typed: 'W', W: 0, H: 0 } as const;

test.each<[string, Partial<BatchSettings>, object | undefined]>([
  ['half', { by: 'percent' }, { W: 2000, H: 1500 }],
  ['a width', { W: 1000 }, { W: 1000, H: 750 }],
  ['a height', { H: 600, typed: 'H' }, { W: 800, H: 600 }],
  ['the side that was typed last', { W: 1000, H: 600, typed: 'H' }, { W: 800, H: 600 }],
  ['another shape', { W: 500, H: 500, keepShape: false, fit: 'fit' }, { W: 500, H: 500, fit: 'fit' }],
  ['one side of another shape', { W: 500, keepShape: false }, { W: 500, H: 375 }],
  ['nothing typed', {}, undefined],
])('a photo is resized to %s', (_, settings, size) => {
  expect(resizedTo({ ...exact, ...settings } as BatchSettings, photo)).toEqual(size);
});

// At 75 the sum is 16 + 45 / 68 × 240, rounded to 175. From 98 on the result is 0, which means no
// limit.
test('fewer colours with less quality, and all of them near the top', () => {
  expect([30, 75, 97, 98, 100].map(coloursAt)).toEqual([16, 175, 252, 0, 0]);
});

// Letter case doesn't tell names apart, so `A.jpg` becomes `A (2).jpg`. That takes `a (2).jpg` as
// well, and the last `a.jpg` has to go on to 3.
test('no name comes twice in one archive', () => {
  expect(distinctNames(['a.jpg', 'A.jpg', 'a (2).jpg', 'a.jpg', 'b.png'])).toEqual([
    'a.jpg',
    'A (2).jpg',
    'a (2) (2).jpg',
    'a (3).jpg',
    'b.png',
  ]);
});

/** A gradient, of which some pixels can't be seen, or hardly. */
function picture(width: number, height: number, opacity: (i: number) => number) {
  const rgba = new Uint8ClampedArray(4 * width * height);
  for (let i = 0; i < width * height; i++) {
    // Red grows by 2 a column and green by 4 a row; in 100 rows green would pass 255, where the
    // clamped array holds it.
    rgba.set([(i % width) * 2, Math.floor(i / width) * 4, 90, opacity(i)], 4 * i);
  }
  return { rgba, width, height };
}

test('another program reads a PNG with a palette, colours and holes in place', async () => {
  const given = picture(120, 60, (i) => (i % 120 < 10 ? 0 : 255));
  const file = await palettedPng(given, 200);
  const made = sharp(new Uint8Array(await file!.arrayBuffer()));
  expect(await made.metadata()).toMatchObject({ format: 'png', width: 120, height: 60, isPalette: true });
  const { data } = await made.ensureAlpha().raw().toBuffer({ resolveWithObject: true });
  let off = 0;
  for (let i = 0; i < 7200; i++) {
    expect(data[4 * i + 3]).toBe(i % 120 < 10 ? 0 : 255);
    // Only red is compared, and only where the pixel can be seen. The sum is divided by all 7200
    // pixels though 6600 count, so the limit of 8 allows about 8.7 for each visible one.
    if (i % 120 >= 10) off += Math.abs(data[4 * i]! - given.rgba[4 * i]!);
  }
  expect(off / 7200).toBeLessThan(8);
});

// Of 10,000 pixels, 20 may be soft. A whole column at 128 makes 100 and is refused; ten pixels
// pass.
test('soft edges are left to a PNG of all colours', async () => {
  expect(
    await palettedPng(
      picture(100, 100, (i) => (i % 100 === 0 ? 128 : 255)),
      256,
    ),
  ).toBeNull();
  expect(
    await palettedPng(
      picture(100, 100, (i) => (i < 10 ? 128 : 255)),
      256,
    ),
  ).not.toBeNull();
});

test.each([
  ['a long text', 'text', 300, 900],
  ['a high logo', 'logo', 900, 300],
] as const)('%s lies whole on any photo', (_, kind, width, height) => {
  let [x, y, scale] = [0, 0, 1];
  let box: number[] = [];
  const drawn = (w: number, h: number) => {
    // Distances from the left, top, right and bottom edges of the photo; a negative one means the
    // mark sticks out.
    box = [x, y, width - x - scale * w, height - y - scale * h];
  };
  const pen = {
    measureText: (text: string) => ({ width: 9 * text.length }),
    translate: (across: number, down: number) => ([x, y] = [across, down]),
    scale: (factor: number) => (scale = factor),
    fillText: (text: string) => drawn(9 * text.length, 15),
    drawImage: (_: unknown, _x: number, _y: number, w: number, h: number) => drawn(w, h),
  };
  // Any method the pen lacks becomes one that does nothing, so only calls that move, scale,
  // measure or draw need writing out.
  const context = new Proxy(pen as unknown as CanvasRenderingContext2D, {
    get: (given, name) => Reflect.get(given, name) ?? (() => {}),
  });
  const look = { font: 'Inter', color: '#ffffff', size: 20, op: 70, tile: false, shadow: true };
  const logo = { width: 100, height: 400 } as HTMLCanvasElement;
  for (const [pos] of WATERMARK_POSITIONS) {
    // The 80 characters measure 720 pixels on a photo 300 wide, and the logo is 400 high on one of
    // 300, so both have to be made smaller to fit.
    drawWatermark(context, width, height, { ...look, kind, pos, text: '© '.repeat(40) }, logo);
    expect(Math.min(...box)).toBeGreaterThan(0);
  }
});
