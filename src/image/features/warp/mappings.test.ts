/*
 * Checks the warp formulas as plain functions, without a canvas: a point in fractions of the box
 * goes in, and the moved point is compared with one worked out by hand.
 */
import { expect, it } from 'vitest';
import { imWarpFn, quadMap, WARP_MODES } from './mappings';

const near = ([u, v]: readonly [number, number]) => [expect.closeTo(u, 9), expect.closeTo(v, 9)];

it.each(WARP_MODES)('an amount of nothing leaves everything where it is: %s', (mode) => {
  expect(imWarpFn({ mode, amt: 0 }, 0.4)(0.3, 0.8)).toEqual(near([0.3, 0.8]));
});

// At the middle an arch lifts by 0.35 × 0.5 = 0.175, and at the ends by nothing.
it.each([
  ['arch', 0.5, [0.5, 0], [0.5, -0.175]],
  ['arch', 0.5, [1, 1], [1, 1]],
  ['rise', 0.5, [0, 0], [0, 0.075]],
  ['rise', 0.5, [1, 0], [1, -0.075]],
  ['arc', 0.5, [0.5, 0.5], [0.5, 0.5]],
  ['arc', -0.5, [0.5, 0.2], [0.5, 0.2]],
] as const)('%s by %d takes %j to %j', (mode, amt, from, to) => {
  expect(imWarpFn({ mode, amt }, 0.5)(from[0], from[1])).toEqual(near(to));
});

it('both ends of an arc hang as deep as they would stand high the other way', () => {
  const [down, up] = [0.6, -0.6].map((amt) => imWarpFn({ mode: 'arc', amt }, 0.5)(0, 0.5));
  expect(down![1]).toBeGreaterThan(0.6);
  expect(down![1] - 0.5).toBeCloseTo(0.5 - up![1]);
});

// These corners form no parallelogram, so the perspective terms of quadMap are used as well.
it('takes the corners of the box to the corners that were dragged', () => {
  const corners = [
    [0, 0],
    [1.4, -0.3],
    [1, 1],
    [0, 1],
  ] as const;
  const map = quadMap(corners);
  expect([map(0, 0), map(1, 0), map(1, 1), map(0, 1)]).toEqual(corners.map(near));
});
