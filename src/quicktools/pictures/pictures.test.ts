import sharp from 'sharp';
import { expect, test } from 'vitest';
import { type BatchSettings, coloursAt, distinctNames, resizedTo } from './plan';
import { palettedPng } from './png';

const photo = { width: 4000, height: 3000 };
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

test('fewer colours with less quality, and all of them near the top', () => {
  expect([30, 75, 97, 98, 100].map(coloursAt)).toEqual([16, 175, 252, 0, 0]);
});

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
    if (i % 120 >= 10) off += Math.abs(data[4 * i]! - given.rgba[4 * i]!);
  }
  expect(off / 7200).toBeLessThan(8);
});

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
