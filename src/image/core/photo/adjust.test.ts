/*
 * Checks the sums for photos on tiny pixel arrays, without a canvas. Settings go through
 * `adjustSums` or `levelTable` first, and the results are fed to the functions that change pixels
 * in place. The expected numbers are bytes, so they also fix how results are rounded and cut off
 * at 0 and 255.
 */
import { expect, test } from 'vitest';
import type { PhotoAdjust } from '../types';
import { adjustColours, applyTable, type PartOf, sharpen } from './adjust-pixels';
import { imCurveLut, levelTable } from './levels';
import { adjustSums } from './sums';

const whole = (width: number, height = 1): PartOf => ({
  left: 0,
  top: 0,
  wholeWidth: width,
  wholeHeight: height,
  cell: 1,
});

function adjusted(adj: PhotoAdjust, pixel: number[]): number[] {
  const data = Uint8ClampedArray.from(pixel);
  adjustColours({ data, width: 1, height: 1 }, adjustSums(adj), whole(1));
  return [...data];
}

// Exposure 50 doubles, so 200 would be 400 and stops at 255. Contrast 50 stretches by 1.5 around
// 127.5: 200 becomes 236.25, stored as 236. Highlights leave 51 alone because it is darker than
// the middle.
test.each<[PhotoAdjust, number[], number[]]>([
  [{}, [10, 120, 250, 77], [10, 120, 250, 77]],
  [{ exp: 50 }, [10, 60, 200, 255], [20, 120, 255, 255]],
  [{ bri: 100 }, [0, 100, 250, 255], [89, 189, 255, 255]],
  [{ con: 50 }, [0, 130, 200, 255], [0, 131, 236, 255]],
  [{ temp: 100 }, [100, 100, 100, 255], [131, 100, 69, 255]],
  [{ tint: 100 }, [100, 100, 100, 255], [87, 126, 87, 255]],
  [{ hi: 100 }, [51, 51, 51, 255], [51, 51, 51, 255]],
  [{ sh: 100 }, [0, 0, 0, 255], [89, 89, 89, 255]],
  [{ gray: 100 }, [255, 0, 0, 255], [54, 54, 54, 255]],
  [{ sat: -100 }, [0, 255, 0, 255], [182, 182, 182, 255]],
  [{ sepia: 100 }, [255, 255, 255, 255], [255, 255, 239, 255]],
  [{ inv: 100 }, [10, 120, 250, 9], [245, 135, 5, 9]],
  [{ hue: 180 }, [100, 100, 100, 255], [100, 100, 100, 255]],
])('%j turns %j into %j', (adj, before, after) => {
  expect(adjusted(adj, before)).toEqual(after);
});

test('the vignette darkens the corners of the whole photo, also when only a part is worked out', () => {
  const sums = adjustSums({ vig: 100, grain: 100 });
  const all = new Uint8ClampedArray(4 * 20 * 20).fill(200);
  adjustColours({ data: all, width: 20, height: 20 }, sums, whole(20, 20));
  const lower = new Uint8ClampedArray(4 * 20 * 5).fill(200);
  // Only the last 5 of 20 rows, but measured on the whole, so vignette and grain must match those
  // rows byte for byte.
  adjustColours({ data: lower, width: 20, height: 5 }, sums, { ...whole(20, 20), top: 15 });
  expect([...lower]).toEqual([...all.slice(4 * 20 * 15)]);
  expect(all[0]).toBeLessThan(120);
});

test('sharpening widens an edge and leaves the outermost pixels', () => {
  const row = [100, 100, 100, 200, 200, 200];
  const data = Uint8ClampedArray.from([row, row, row].flat().flatMap((v) => [v, v, v, 255]));
  sharpen({ data, width: 6, height: 3 }, 1, 1);
  // In the middle row the 100 beside the edge has neighbours with a mean of 125 and drops to 75;
  // the 200 has 175 and rises to 225.
  const reds = Array.from({ length: 18 }, (_, i) => data[4 * i]);
  expect(reds).toEqual([...row, 100, 100, 75, 225, 200, 200, ...row]);
});

test('levels and curves', () => {
  expect(
    levelTable({
      lvB: 0,
      lvW: 255,
      gam: 1,
      curve: [
        [0, 0],
        [1, 1],
      ],
    }),
  ).toBeNull();
  // A white point below the black one leaves nothing in between.
  const hard = levelTable({ lvB: 150, lvW: 60 })!;
  // The table turns into a hard step just above the black point.
  expect([hard[149], hard[150], hard[151]]).toEqual([0, 0, 255]);
  expect(levelTable({ gam: 2 })![64]).toBe(128);
  // The points are given from right to left on purpose: their order must not matter.
  const bent = imCurveLut([
    [1, 1],
    [0.5, 0.75],
    [0, 0],
  ]);
  expect([bent[0], bent[127], bent[255]]).toEqual([0, 191, 255]);
  // The last 127 is the opacity, which stays, while the same value in green becomes 191.
  const pixel = Uint8ClampedArray.from([0, 127, 255, 127]);
  applyTable(pixel, bent);
  expect([...pixel]).toEqual([0, 191, 255, 127]);
});
