/*
 * Holds the arithmetic of the video tools to fixed numbers, without decoding a film. Made-up
 * sources go into the compression plan and the frame sizes and rates, while crop drags and turn
 * presses work on plain values alone. Small builders for sources, aims and drags are shared, so
 * that a case states little more than what sets it apart.
 */
import { expect, test } from 'vitest';
import { aspectName, type MediaRecord } from '../../video/core';
import { type CompressAim, compressPlan, firstSize, MB, type PictureSide } from './compress-plan';
import { type CropBox, type CropHandle, draggedBox, largestBox } from './crop-box';
import { qtFitSize, qtFrameRate, qtKeepMbps, type Source } from './measures';
import { isAsItWas, quarterOf, type TurnPress, turnedBy, UPRIGHT } from './turn';

/**
 * The cast hides that the media has just these four fields: a plan that comes to read another one
 * gets undefined unless `more` brings it. fps lies outside `more`, so the 4K case spreads over the
 * result to reach 60.
 */
function film(width: number, height: number, duration: number, megabytes: number, more = {}): Source {
  const media = { width, height, duration, hasAudio: true } as MediaRecord;
  return { media: { ...media, ...more }, bytes: megabytes * MB, fps: 30 };
}

const size = (mb: number): CompressAim => ({ mode: 'size', mb });
const quality = (step: 'high' | 'mid' | 'small'): CompressAim => ({ mode: 'quality', quality: step });

// Rows name just the fields they are about. vmb and total are in megabits a second, abr in bits:
// in the 8 MB row, 0.476 + 0.064 makes the total of 0.54.
test.each<[string, Source, CompressAim, PictureSide, object]>([
  [
    'a minute from 100 to 20 MB',
    film(1920, 1080, 60, 100),
    size(20),
    0,
    { W: 1280, H: 720, fps: 30, abr: 128_000, vmb: 2.57, est: 20_480_367, tooLow: false },
  ],
  [
    'the same by quality',
    film(1920, 1080, 60, 100),
    quality('mid'),
    0,
    { W: 1920, H: 1080, total: 5.59, vmb: 5.46 },
  ],
  [
    'two minutes of 4K at 60 into 8 MB',
    { ...film(3840, 2160, 120, 900), fps: 60 },
    size(8),
    0,
    { W: 640, H: 360, fps: 30, abr: 64_000, vmb: 0.476, total: 0.54 },
  ],
  [
    'a silent tall one: all is for the picture',
    film(1080, 1920, 30, 60, { hasAudio: false }),
    size(10),
    0,
    { W: 720, H: 1280, vmb: 2.698 },
  ],
  ['a size that was asked for', film(1920, 1080, 60, 100), size(20), 480, { W: 854, H: 480 }],
  ['never larger than it was', film(640, 360, 60, 100), size(20), 1080, { W: 640, H: 360 }],
  ['an hour into 8 MB can only look soft', film(1920, 1080, 3600, 900), size(8), 1080, { tooLow: true }],
])('the plan for %s', (_, source, aim, side, wanted) => {
  const plan = compressPlan(source, aim, side);
  for (const [key, value] of Object.entries(wanted)) {
    // Fractions pass within 0.005, as closeTo goes by two decimals unless told otherwise. Whole
    // numbers such as est must match exactly.
    const isRounded = typeof value === 'number' && !Number.isInteger(value);
    expect(plan[key as keyof typeof plan], key).toEqual(isRounded ? expect.closeTo(value) : value);
  }
});

test.each([
  [100, 20],
  [30, 10],
  [9, 8],
  [5, 2],
  [0.1, 0.1],
])('a file of %d MB is first made smaller than %d MB', (megabytes, first) => {
  expect(firstSize(megabytes * MB)).toBe(first);
});

test('sizes, rates and shapes', () => {
  // map hands over the index as well, so a second parameter of qtFrameRate would be filled with
  // it.
  expect([29.97, 23.976, 59.94, 12.4, 240, 3].map(qtFrameRate)).toEqual([30, 24, 60, 12, 60, 10]);
  expect(qtFitSize(3840, 2160, 1920, 1920 * 1080)).toEqual([1920, 1080]);
  expect(qtFitSize(1080, 1920, 1920, 1920 * 1080)).toEqual([1080, 1920]);
  expect([aspectName(1921, 1080), aspectName(1440, 1080), aspectName(2, 3)]).toEqual(['16:9', '4:3', '2:3']);
  expect(qtKeepMbps(film(1920, 1080, 60, 300), [1920, 1080])).toBeCloseTo(7.46, 2);
});

/** In parts of a film of 16:9. */
const PICTURE = 16 / 9;
/**
 * Box sides are shares of the picture, so a square is 0.5625 wide for a height of 1: in 1920 ×
 * 1080 both come to 1080 pixels.
 */
const SQUARE = 1 / PICTURE;
const drag = (box: CropBox, handle: CropHandle, dx: number, dy: number, ratio: number | null = null) =>
  draggedBox({ box, handle, dx, dy, ratio, picture: PICTURE });
const middle = { x: 0.25, y: 0.25, w: 0.5, h: 0.5 };

test('a crop box stays within the picture, and in its shape', () => {
  expect(1920 * largestBox(9 / 16 / PICTURE).w).toBeCloseTo(607.5);
  expect(drag(middle, 'move', 9, -9)).toEqual({ x: 0.5, y: 0, w: 0.5, h: 0.5 });
  expect(drag(middle, 'e', -9, 0).w).toBeCloseTo(0.05);
  // The corner across stays at 0.75, 0.75. The left edge stops at 0, which gives a width of 0.75,
  // and the top goes from 0.25 to 0.35, which leaves a height of 0.4.
  expect(drag(middle, 'nw', -9, 0.1)).toEqual({ x: 0, y: 0.35, w: 0.75, h: 0.4 });
  // Pulled far out at its right edge, a square grows to the picture's edge, or until it is as high.
  const square = { x: 0.5, y: 0.3, w: 0.4 * SQUARE, h: 0.4 };
  const wider = drag(square, 'e', 9, 0, SQUARE);
  expect(wider.w / wider.h).toBeCloseTo(SQUARE);
  expect(wider.x).toBeCloseTo(0.5);
  expect(wider.x + wider.w).toBeLessThanOrEqual(1.000001);
  expect(wider.h).toBeCloseTo(Math.min(0.5 / SQUARE, 1));
  // At a corner, the one across from it stays.
  const larger = drag(square, 'nw', -0.1, -0.01, SQUARE);
  expect([larger.x + larger.w, larger.y + larger.h]).toEqual([
    expect.closeTo(square.x + square.w),
    expect.closeTo(0.7),
  ]);
});

test.each<[TurnPress[], number, boolean]>([
  [['right'], 90, false],
  [['left'], 270, false],
  [['right', 'right', 'right', 'right'], 0, true],
  // What is seen goes to the right, mirrored or not.
  [['flipH', 'right'], 270, false],
  [['flipH', 'flipV', 'half'], 180, true],
  [['flipV', 'half', 'reset'], 0, true],
])('after %j', (presses, quarter, same) => {
  // For flipH and then right, the single mirroring makes the angle 0 − 90 = −90, which quarterOf
  // brings to 270.
  const turned = presses.reduce(turnedBy, UPRIGHT);
  expect([quarterOf(turned), isAsItWas(turned)]).toEqual([quarter, same]);
});
