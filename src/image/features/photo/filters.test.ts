/*
 * Runs the pixel filters and the guided smoothing on small arrays, without a canvas or a worker.
 * Simple filters are held against bytes worked out by hand, and the oil paint against a slow
 * version that collects each window anew. Every entry of `PIXEL_FILTERS` is also run on a whole
 * picture and on two overlapping stripes of it, which must agree. Filters change the data they are
 * given, so the tests copy the source or work out what they expect before applying one.
 */
import { expect, test } from 'vitest';
import { type FilterSettings, PIXEL_FILTERS } from './filter-pixels';
import { imGuided } from './guided';

/**
 * `longest` is the longer side of the 40 by 60 picture in the stripe test. Whole picture and
 * stripes get the same settings, as the shift of `rgb` depends on it.
 */
const settings = (kind: string, amount: number): FilterSettings => ({
  ...{ kind, amount, angle: 0, focus: 0.5, longest: 60 },
  ...{ dark: [30, 27, 75] as const, light: [251, 191, 36] as const },
});

/** Pixels with the same noise each time. */
function noise(width: number, height: number) {
  let seed = 7;
  const data = Uint8ClampedArray.from({ length: 4 * width * height }, () => {
    seed = (seed * 48271) % 2147483647;
    return seed >> 8;
  });
  return { data, width, height };
}

function filtered(kind: string, amount: number, width: number, bytes: number[]): number[] {
  const data = Uint8ClampedArray.from(bytes);
  PIXEL_FILTERS.get(kind)!.apply({ data, width, height: bytes.length / 4 / width }, settings(kind, amount));
  return [...data];
}

// Each case is a single row of pixels. At amount 1, `poster` has the levels 0 and 255, so 127
// falls to 0 and 128 rises to 255. At 0 the levels are 23.2 apart, and 35 becomes 46. `rgb` at 0
// shifts by one pixel: red comes from the right and blue from the left, while the pixels at the
// ends repeat their own. The fourth byte, the opacity, never changes.
test.each<[string, number, number[], number[]]>([
  ['poster', 1, [100, 128, 200, 9, 0, 255, 127, 255], [0, 255, 255, 9, 0, 255, 0, 255]],
  ['poster', 0, [20, 23, 35, 255], [23, 23, 46, 255]],
  ['duotone', 1, [0, 0, 0, 255, 255, 255, 255, 40], [30, 27, 75, 255, 251, 191, 36, 40]],
  ['duotone', 0, [10, 20, 30, 255], [10, 20, 30, 255]],
  ['rgb', 0, [1, 2, 3, 255, 4, 5, 6, 255, 7, 8, 9, 255], [4, 2, 3, 255, 7, 5, 3, 255, 7, 8, 6, 255]],
])('%s at %d turns %j into %j', (kind, amount, before, after) => {
  expect(filtered(kind, amount, before.length / 4, before)).toEqual(after);
});

test('what has no edges becomes white paper in a sketch, and middle grey embossed', () => {
  const flat = Array.from({ length: 9 }, () => [90, 90, 90, 255]).flat();
  // Bytes 16 to 19 are the centre of the 3 by 3 picture, the only pixel with neighbours on all
  // sides and so the only one that these filters change.
  const middle = (kind: string) => filtered(kind, 1, 3, flat).slice(16, 20);
  expect(middle('sketch')).toEqual([255, 255, 255, 255]);
  expect(middle('emboss')).toEqual([128, 128, 128, 255]);
});

test('oil paint gives each pixel the mean of the most frequent brightness around it', () => {
  const { data, width, height } = noise(23, 17);
  // Has to be what the filter makes of the amount 0.4 below: 2 + 0.4 * 4 = 3.6, rounded to 4.
  const radius = 4;
  // Of the same clamped byte type as the result, so that means are rounded in the same way when
  // stored.
  const expected = data.slice();
  for (let y = 0; y < height; y++) {
    for (let x = 0; x < width; x++) {
      const bins = Array.from({ length: 20 }, () => [] as number[]);
      for (let dy = -radius; dy <= radius; dy++) {
        for (let dx = -radius; dx <= radius; dx++) {
          const inside = (at: number, side: number) => Math.min(side - 1, Math.max(0, at));
          const i = 4 * (inside(y + dy, height) * width + inside(x + dx, width));
          bins[Math.floor((((data[i]! + data[i + 1]! + data[i + 2]!) / 3) * 20) / 256)]!.push(i);
        }
      }
      const most = Math.max(...bins.map(({ length }) => length));
      // The first of equally full bins, hence the darkest, just as the filter chooses.
      const best = bins.find(({ length }) => length === most)!;
      for (let c = 0; c < 3; c++) {
        expected[4 * (y * width + x) + c] = best.reduce((sum, i) => sum + data[i + c]!, 0) / most;
      }
    }
  }
  PIXEL_FILTERS.get('oil')!.apply({ data, width, height }, settings('oil', 0.4));
  expect(data).toEqual(expected);
});

test.each([...PIXEL_FILTERS.keys()])('%s comes out the same in stripes', (kind) => {
  const given = settings(kind, 0.6);
  const filter = PIXEL_FILTERS.get(kind)!;
  const whole = noise(40, 60);
  const source = whole.data.slice();
  filter.apply(whole, given);
  // A filter without `reach` looks at no other rows, so its stripes need none around them.
  const around = filter.reach?.(given) ?? 0;
  for (const [from, to] of [
    [0, 25],
    [25, 60],
  ] as const) {
    // Adds the rows that the filter looks at, as far as the picture has them. A row has 4 * 40 =
    // 160 bytes. With a reach of 8, the second stripe starts at row 17 and its own rows begin 8
    // rows down.
    const [top, bottom] = [Math.max(0, from - around), Math.min(60, to + around)];
    const stripe = { data: source.slice(160 * top, 160 * bottom), width: 40, height: bottom - top };
    filter.apply(stripe, given);
    // Only the stripe's own rows are compared. Those added around them lack neighbours and may
    // come out differently.
    expect(stripe.data.slice(160 * (from - top), 160 * (to - top))).toEqual(
      whole.data.slice(160 * from, 160 * to),
    );
  }
});

test('smoothing keeps the edges of the guide and nothing of its own noise', () => {
  const [width, height] = [40, 12];
  const guide = Float32Array.from({ length: width * height }, (_, i) => (i % width < 20 ? 0 : 1));
  // Follows the guide's step, but from 0.1 to 0.9, with 0.05 added or taken away in alternate
  // columns. The guide has none of this ripple, so the result shouldn't either.
  const rough = guide.map((value, i) => 0.1 + 0.8 * value + (i % 2 ? 0.05 : -0.05));
  const smooth = imGuided(guide, rough, width, height, 4, 1e-4);
  const row = 6 * width;
  // Columns 19 and 20 lie on either side of the step, where plain averaging would mix both levels;
  // 5 and 35 lie in the flat parts.
  for (const [x, value] of [
    [5, 0.1],
    [19, 0.1],
    [20, 0.9],
    [35, 0.9],
  ] as const) {
    expect(Math.abs(smooth[row + x]! - value)).toBeLessThan(0.02);
  }
});
