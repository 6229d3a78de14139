/*
 * Checks that motion presets fit their keyframes to the length they are given, and that setting a
 * value on an animated sticker shifts its whole motion.
 */
import { expect, test } from 'vitest';
import { setAnimatedProp, type TimelineClip, xfAt } from '../../core';
import { motionPresetKeys } from './stickers';

test('motions fill the time they get', () => {
  const bounce = motionPresetKeys('bounce', 3).y!;
  expect(bounce.map(({ t }) => Number(t.toFixed(2)))).toEqual([
    0, 0.3, 0.6, 0.9, 1.2, 1.5, 1.8, 2.1, 2.4, 2.7, 3,
  ]);
  expect(bounce.map(({ v }) => v)).toEqual([0, -0.06, 0, -0.06, 0, -0.06, 0, -0.06, 0, -0.06, 0]);
  // One second still gets a full turn; three seconds round 1.5 up to two.
  expect([1, 3].map((length) => motionPresetKeys('spin', length).rot!.at(-1)!.v)).toEqual([360, 720]);
  expect(motionPresetKeys('none', 3)).toEqual({});
});

test('a sticker that bounces is moved as a whole', () => {
  const sticker = {
    kf: motionPresetKeys('bounce', 3),
    motion: 'bounce',
    xf: { x: 0, y: 0, scale: 0.22, rot: 0, opacity: 1 },
  } as unknown as TimelineClip;
  // The key at 0.3 holds -0.06, so 0.14 shifts every key by 0.2: the resting 0 becomes 0.2, the
  // other peaks 0.14.
  setAnimatedProp(sticker, 'y', 0.14, 0.3);
  expect(xfAt(sticker, 0).y).toBeCloseTo(0.2);
  expect(xfAt(sticker, 2.7).y).toBeCloseTo(0.14);
  setAnimatedProp(sticker, 'x', 0.3, 1);
  expect(xfAt(sticker, 2).x).toBe(0.3);
});
