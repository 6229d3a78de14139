import { expect, test } from 'vitest';
import { fitBox } from './fit-box';

const plain = { x: 0, y: 0, scale: 1, rot: 0 };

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
