/*
 * Checks the geometry of a new page shape at three levels: crops, grouping and splitting are
 * called directly, and the later tests run relayLayers on whole sets of layers. That function
 * answers nothing and writes the new places into the layers it is given, so each test reads its
 * own objects again afterwards. Layers are partial objects under a cast, with just the fields that
 * their path reads; a new read in the layout code can break them without a type error.
 */
import { expect, test } from 'vitest';
import { type BitmapEntry, type DesignLayer, type Fractions, IMB } from '../../../core';
import { cropFor } from './areas';
import { blocksOf } from './blocks';
import { type Box, ground } from './boxes';
import { relayLayers } from './relayout';
import { splitFor } from './split';

const whole = { x: 0, y: 0, w: 1, h: 1 };
const thumbnail = { w: 1280, h: 720 };

test.each<[string, Fractions, [number, number], Fractions]>([
  [
    'a square photo on a wide page loses its top and foot',
    whole,
    [1080, 1080],
    { x: 0, y: 0.21875, w: 1, h: 0.5625 },
  ],
  ['what a square had cut off comes back', { x: 0.21875, y: 0, w: 0.5625, h: 1 }, [1280, 720], whole],
  [
    'a face near the edge stays large, and in the picture',
    { x: 0, y: 0.4, w: 0.2, h: 0.2 },
    [900, 900],
    { x: 0, y: 0.4, w: 16 / 45, h: 0.2 },
  ],
])('%s', (_, before, [w, h], after) => {
  const crop = cropFor(before, { w, h }, thumbnail);
  for (const key of ['x', 'y', 'w', 'h'] as const) expect(crop[key]).toBeCloseTo(after[key], 6);
});

const box = (x: number, y: number, w: number, h: number): Box => ({ x, y, w, h });

// The page shows the last quarter of the photo's width: 3000 / 4000 = 0.75. Mirrored, that same
// part is the first quarter of the bitmap, so it starts at 0.
test.each([
  ['', false, 0.75],
  [', mirrored', true, 0],
])('a photo larger than its page goes on showing what was on the page%s', (_, flipX, x) => {
  // Has a size but no canvas, so this works only as long as nothing on the way reads its pixels.
  IMB.set('photo', { w: 800, h: 800 } as BitmapEntry);
  const photo = {
    id: 'a',
    type: 'image',
    src: 'photo',
    flipX,
    ...box(-3000, -1000, 4000, 4000),
  } as DesignLayer;
  relayLayers([photo], { w: 1000, h: 1000 }, { w: 500, h: 1000 });
  // Down, the page showed 0.25 to 0.5 of the photo. The new part is twice as high around the same
  // middle: 0.375 - 0.25 = 0.125.
  expect(photo).toMatchObject({ ...box(0, 0, 500, 1000), crop: { x, y: 0.125, w: 0.25, h: 0.5 } });
});

test('decorations stay in their corners, bands keep to their edge, and things keep their shape', () => {
  const shape = (id: string, kind: string, place: Box) =>
    ({ id, name: id, type: 'shape', kind, ...place }) as DesignLayer;
  const layers = [
    shape('sun', 'ellipse', box(600, -200, 600, 600)),
    shape('floor', 'rect', box(0, 800, 1000, 200)),
    shape('dot', 'ellipse', box(450, 450, 100, 100)),
  ];
  relayLayers(layers, { w: 1000, h: 1000 }, { w: 2000, h: 500 });
  const [sun, floor, dot] = layers as [DesignLayer, DesignLayer, DesignLayer];
  expect(sun.w).toBe(sun.h);
  expect(sun.y).toBeLessThan(0);
  expect(sun.x + sun.w).toBeGreaterThan(2000);
  expect([floor.x, floor.w, floor.y + floor.h]).toEqual([0, 2000, 500]);
  expect(dot.w).toBe(dot.h);
  // Middle leads to middle: the margin of 120 shrinks by 0.5 to 60, and the other 380 stretch to
  // 940, which makes 1000.
  expect(dot.x + dot.w / 2).toBeCloseTo(1000);
});

test('an icon belongs to the words beside it, and a disc that runs off the page to the edge', () => {
  // The background colour keeps isFreeText false, so the ink comes from boundsOf and not from
  // lettersBox.
  const words = {
    id: 'words',
    type: 'text',
    size: 100,
    bgc: '#fff',
    ...box(100, 100, 600, 120),
  } as DesignLayer;
  const blocks = (sign: Box) => {
    const round = { id: 'sign', type: 'shape', kind: 'ellipse', ...sign } as DesignLayer;
    return blocksOf([words, round], box(0, 0, 1000, 1000)).length;
  };
  // The first sign is 50 from the words, less than its own width of 120. The second would pass on
  // gap, height and shared line too, but only half of it lies on the page, and isBeside asks for
  // 0.9.
  expect([blocks(box(750, 100, 120, 120)), blocks(box(850, 80, 300, 300))]).toEqual([1, 2]);
});

const page = (from: [number, number], to: [number, number]) => ground(box(0, 0, ...from), box(0, 0, ...to));
const tall: [number, number] = [1000, 1500];
const wide: [number, number] = [1500, 500];

test('a picture above its words stands beside them on a wide page, and the other way round', () => {
  const above = { ink: box(200, 100, 600, 700), isPicture: true };
  const words = { ink: box(200, 900, 600, 300), isPicture: false };
  // The words were passed first, so the order of the columns has to come from where things stand.
  const beside = splitFor([words, above], page(tall, wide))!;
  const [picture, text] = [beside.groundOf(above).after, beside.groundOf(words).after];
  expect(picture.x + picture.w).toBeCloseTo(text.x);
  expect([picture.h, text.h]).toEqual([500, 500]);

  const left = { ink: box(0, 0, 700, 500), isPicture: true };
  const right = { ink: box(800, 100, 600, 300), isPicture: false };
  const stacked = splitFor([right, left], page(wide, tall))!;
  expect(stacked.groundOf(left).after).toMatchObject({ x: 0, y: 0, w: 1000 });
  expect(stacked.groundOf(right).after.y).toBeCloseTo(stacked.groundOf(left).after.h);

  // Columns that reach no edge stay together in the middle.
  const number = { ink: box(150, 100, 500, 300), isPicture: false };
  const columns = splitFor([number, right], page(wide, tall))!;
  const [first, second] = [number, right].map((piece) => columns.groundOf(piece));
  expect(first!.isCentred).toBe(true);
  expect(first!.after.y).toBeGreaterThan(0);
  // The margins above and below are equal: when the first starts at m, the second ends at 1500 -
  // m.
  expect(first!.after.y + second!.after.y + second!.after.h).toBeCloseTo(1500);

  // Words are read from top to bottom.
  const footer = { ink: box(200, 1300, 600, 50), isPicture: false };
  expect(splitFor([words, footer], page(tall, wide))).toBeNull();
  const header = { ink: box(200, 20, 600, 50), isPicture: false };
  expect(splitFor([header, above, words], page(tall, wide))).toBeNull();
  expect(splitFor([above, words], page(tall, [1000, 1000]))).toBeNull();
});

test('much text goes into two columns on a wide page: the heading, and beside it a list that stays whole', () => {
  const line = (y: number, h: number) => ({ ink: box(100, y, 800, h), isPicture: false });
  // The gap below the heading is 100, those within the list are 90.
  const [heading, ...list] = [line(100, 200), line(400, 60), line(550, 60), line(700, 60), line(850, 60)];
  const columns = splitFor([heading!, ...list], page(tall, wide), { inColumns: true })!;
  const beside = list.map((piece) => columns.groundOf(piece).after);
  // A set compares objects by identity, so all four must get the very same box. Sharing matters:
  // arrange collects blocks by their ground object, and equal copies would tear the list into
  // separate stacks.
  expect(new Set(beside).size).toBe(1);
  expect(columns.groundOf(heading!).after.x).toBeLessThan(beside[0]!.x);
});

test('a photo along one side goes to the top of a tall page, however near its neighbour stood', () => {
  const layer = (id: string, type: 'image' | 'shape', place: Box) =>
    ({ id, name: id, type, kind: 'star', ...place }) as DesignLayer;
  const layers = [
    layer('photo', 'image', box(0, 0, 600, 630)),
    layer('sign', 'shape', box(644, 150, 120, 60)),
    layer('words', 'shape', box(644, 250, 489, 150)),
  ];
  relayLayers(layers, { w: 1200, h: 630 }, { w: 1080, h: 1350 });
  expect(layers[0]).toMatchObject({ x: 0, y: 0, w: 1080 });
  expect(layers[1]!.y).toBeGreaterThan(layers[0]!.h);
});

test('a logo on a photo goes with it to the side of a wide page, and so does what was cut out of it', () => {
  const layer = (id: string, type: 'image' | 'shape', place: Box) =>
    ({ id, name: id, type, kind: 'star', ...place }) as DesignLayer;
  // The cutout has the photo's exact box, so each lies wholly in the other. Where several areas
  // hold a part, carrierOf takes the first in layer order, which leads both to one ground.
  const layers = [
    layer('photo', 'image', box(0, 0, 1000, 700)),
    layer('cutout', 'image', box(0, 0, 1000, 700)),
    layer('logo', 'image', box(50, 50, 200, 200)),
    layer('words', 'shape', box(200, 800, 600, 500)),
  ];
  relayLayers(layers, { w: 1000, h: 1500 }, { w: 1600, h: 900 });
  const [photo, cutout, logo, words] = layers as [DesignLayer, DesignLayer, DesignLayer, DesignLayer];
  expect(photo).toMatchObject({ x: 0, y: 0, h: 900 });
  expect(cutout).toMatchObject({ x: 0, y: 0, w: photo.w, h: 900 });
  expect(words.x).toBeGreaterThan(photo.w);
  expect(logo.x + logo.w).toBeLessThan(photo.w);
  expect(logo.w).toBe(logo.h);
});

test('dots beside a round photo don’t keep it from going beside the words of a wide page', () => {
  const shape = (id: string, kind: string, place: Box) =>
    ({ id, name: id, type: 'shape', kind, ...place }) as DesignLayer;
  const layers = [
    shape('photo', 'ellipse', box(150, 100, 700, 700)),
    shape('dots', 'dots', box(20, 60, 120, 200)),
    shape('words', 'star', box(200, 880, 600, 150)),
    shape('more', 'star', box(300, 1080, 400, 150)),
  ];
  relayLayers(layers, { w: 1000, h: 1500 }, { w: 1600, h: 900 });
  const [photo, dots, words] = layers as [DesignLayer, DesignLayer, DesignLayer];
  expect(words.x).toBeGreaterThan(photo.x + photo.w);
  // As a pattern, the dots follow the whole page and not a column: their middle at 80 lies in the
  // margin and moves to 80 * 0.6 = 48, and with a width of 72 they end at 84.
  expect(dots.x + dots.w).toBeLessThan(photo.x + photo.w);
});
