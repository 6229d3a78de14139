import { expect, test } from 'vitest';
import { clipTransform, defaultMask, type MediaRecord, normItem, through, VX } from '../../core';
import { AREA_MANNER } from './follow';
import { thinned } from './mask';
import { clipMaskWay, maskRect } from './mask-place';
import { beginFollowing, follow, type Grey } from './search';
import { shiftBetween } from './shift';

/** A poster on a wall of another pattern; both are smooth, so that they can lie between pixels. */
function picture(x: number, y: number, noise: number): Grey {
  const [width, height] = [320, 180];
  const data = new Uint8Array(width * height);
  let seed = Math.round(1000 * (x + y)) + 1;
  for (let row = 0; row < height; row++) {
    for (let column = 0; column < width; column++) {
      const [u, v] = [column - x, row - y];
      const isPoster = Math.abs(u) < 24 && Math.abs(v) < 16;
      const value = isPoster
        ? 130 + 50 * Math.sin(u * 0.45 + 1) * Math.cos(v * 0.3) + 30 * Math.sin(u * 0.16 - v * 0.21)
        : 110 + 40 * Math.sin(column * 0.09 + row * 0.05) + 20 * Math.cos(row * 0.13);
      seed = (seed * 16807) % 2147483647;
      data[row * width + column] = value + noise * (seed / 2147483647 - 0.5);
    }
  }
  return { width, height, data };
}

test('what moves is followed to a part of a pixel', () => {
  const at = (k: number) => [100 + 60 * Math.sin(k / 9), 90 + 30 * Math.sin(k / 5)] as const;
  let seen = beginFollowing(picture(...at(0), 12), { x: 100, y: 90, w: 44, h: 28 }, AREA_MANNER);
  for (let k = 1; k <= 60; k++) {
    const [x, y] = at(k);
    seen = follow(picture(x, y, 12), seen);
    expect(Math.hypot(seen.x - x, seen.y - y)).toBeLessThan(0.3);
  }
});

test('a shaking camera is told from a picture without any detail', () => {
  const [width, height] = [256, 144];
  const filmed = (right: number, down: number) =>
    Uint8Array.from({ length: width * height }, (_, i) => {
      const [x, y] = [(i % width) - right, Math.floor(i / width) - down];
      return 120 + 50 * Math.sin(x * 0.21 + y * 0.07) + 40 * Math.cos(y * 0.16) * Math.sin(x * 0.05);
    });
  const [x, y] = shiftBetween(filmed(0, 0), filmed(-7.4, 3.3), width, height);
  expect([x, y]).toEqual([expect.closeTo(-7.4, 0), expect.closeTo(3.3, 0)]);
  const black = new Uint8Array(width * height);
  expect(shiftBetween(black, black, width, height)).toEqual([0, 0]);
});

test.each([
  ['as it is', {}],
  ['mirrored', { flipH: true }],
  ['turned and mirrored', { turn: 90, flipV: true }],
])('a mask lies on the same part of the picture in the clip and in the frame: %s', (_, look) => {
  VX.media.set(1, { id: 1, kind: 'video', width: 640, height: 480 } as MediaRecord);
  const crop = { l: 0.2, r: 0, t: 0, b: 0.1 };
  const xf = { x: 0.1, y: -0.2, scale: 0.7, rot: 25, opacity: 1, crop };
  const mask = { ...defaultMask(), x: 0.3, y: -0.2 };
  const clip = normItem({ id: 2, mediaId: 1, in: 0, out: 4, xf, mask, ...look }, 'v1');
  const { cx, cy } = maskRect(clip, 'v1', 1, 1920, 1080);
  const way = clipMaskWay(clip, 640, 480);
  const place = way.toPicture(0.3, -0.2);
  const [x, y] = through(clipTransform(clip, 1, 1920, 1080)!, ...place);
  expect([x, y]).toEqual([expect.closeTo(cx, 6), expect.closeTo(cy, 6)]);
  expect(way.toMask(...place)).toEqual([expect.closeTo(0.3, 9), expect.closeTo(-0.2, 9)]);
});

test('a path keeps its turns', () => {
  const path = Array.from({ length: 9 }, (_, t) => ({ t, x: t < 3 ? 0 : 0.1, y: 0.5 }));
  expect(thinned(path).map(({ t }) => t)).toEqual([0, 2, 3, 4, 6, 8]);
});
