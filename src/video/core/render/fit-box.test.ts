/*
 * Checks the geometry of drawn pictures with plain numbers: first the box that `fitBox` gives for
 * a frame, a picture and its transform, then where `pictureTransform` puts the picture's corners
 * in the frame. Both tables list arguments beside expected values.
 */
import { expect, test } from 'vitest';
import { fitBox, pictureTransform, type Turned } from './fit-box';

const plain = { x: 0, y: 0, scale: 1, rot: 0 };

// Only the fields listed in each row are compared. In the cropped row 1 - 0.6 - 0.6 is negative
// and is held at 0.01, which leaves a width of 1.
test.each([
  ['within the frame', [1920, 1080, 1000, 1000, 0, 'fit', plain], { w: 1080, h: 1080 }],
  ['over the frame', [1920, 1080, 1000, 1000, 0, 'fill', plain], { w: 1920, h: 1920 }],
  ['turned on its side', [1080, 1920, 1920, 1080, -90, 'fit', plain], { w: 1920, h: 1080, rot: -90 }],
  [
    'cropped to almost nothing',
    [100, 100, 100, 100, 0, 'fit', { ...plain, crop: { l: 0.6, r: 0.6, t: 0, b: 0 } }],
    { w: 1, h: 100 },
  ],
  [
    'moved and half as large',
    [1920, 1080, 1920, 1080, 0, 'fit', { x: 0.25, y: -0.5, scale: 0.5, rot: 10 }],
    { w: 960, h: 540, cx: 1440, cy: 0, rot: 10 },
  ],
] as [string, Parameters<typeof fitBox>, object][])('a picture lies %s', (_, args, box) => {
  expect(fitBox(...args)).toMatchObject(box);
});

/** A box of 200 × 100 in the middle of 400 × 300. */
const box = { cx: 200, cy: 150, w: 200, h: 100, rot: 0 };
const whole = { l: 0, r: 0, t: 0, b: 0 };

// With the left half cut off, the box's 200 pixels show half the picture, so the whole is 400 wide
// and its left corner lies at 300 - 400 = -100.
test.each([
  ['as it is', 0, whole, {}, [100, 100], [300, 100]],
  ['with its left half cut off', 0, { ...whole, l: 0.5 }, {}, [-100, 100], [300, 100]],
  ['mirrored', 0, whole, { flipH: true }, [300, 100], [100, 100]],
  ['leaning a quarter', 90, whole, {}, [250, 50], [250, 250]],
  ['turned by itself, then mirrored', 90, whole, { turn: 90, flipH: true }, [150, 50], [150, 250]],
] as [string, number, typeof whole, Turned, number[], number[]][])(
  'the upper corners of a picture are found in the frame: %s',
  (_, rot, crop, turned, left, right) => {
    const [a, b, c, d, e, f] = pictureTransform({ ...box, rot }, crop, turned);
    const place = (x: number, y: number) => [a * x + c * y + e, b * x + d * y + f].map(Math.round);
    expect([place(0, 0), place(1, 0)]).toEqual([left, right]);
  },
);
