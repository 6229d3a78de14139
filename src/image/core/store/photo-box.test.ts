import { expect, test } from 'vitest';
import { photoBox } from './photo-box';

test.each([
  ['two on a square', 2, { w: 1080, h: 1080 }, { w: 4000, h: 3000 }],
  ['five upright ones on a wide page', 5, { w: 1920, h: 1080 }, { w: 3000, h: 4000 }],
  ['twenty', 20, { w: 1080, h: 1920 }, { w: 4000, h: 3000 }],
])('photos that are added together all show, and lie within the page: %s', (_, count, page, photo) => {
  const boxes = Array.from({ length: count }, (_, i) => photoBox(photo, page, { among: [i, count] }));
  for (const [i, { x, y, w, h }] of boxes.entries()) {
    expect(Math.min(x, y, page.w - x - w, page.h - y - h)).toBeGreaterThan(0);
    const next = boxes[i + 1];
    if (next) expect(Math.min(next.x - x, next.y - y)).toBeGreaterThan(0.02 * Math.min(page.w, page.h));
  }
});
