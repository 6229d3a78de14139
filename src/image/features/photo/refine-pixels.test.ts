/*
 * Checks `refineAlpha` on small arrays made by hand: first shift and contrast alone, then a mask
 * that has to follow an edge in the luma.
 */
import { expect, test } from 'vitest';
import { refineAlpha } from './refine-pixels';

const NONE = { detail: 0, smooth: 0, feather: 0, contrast: 0, shift: 0 };

// With `shift` 1 the middle moves to 0.75, so 0.9 becomes 0.9 − 0.75 + 0.5 = 0.65. With `contrast`
// 1 the slope is 7, so 0.2 comes to −1.6 and is clamped to 0.
test.each([
  [{}, [0, 0.2, 0.5, 0.9, 1]],
  [{ shift: 1 }, [0, 0, 0.25, 0.65, 0.75]],
  [{ shift: -1 }, [0.25, 0.45, 0.75, 1, 1]],
  [{ contrast: 1 }, [0, 0, 0.5, 1, 1]],
])('%j makes %j of an edge', (options, expected) => {
  const edge = Float32Array.from([0, 0.2, 0.5, 0.9, 1]);
  const refined = [...refineAlpha(new Float32Array(5), edge, 5, 1, { ...NONE, ...options })];
  for (const [i, value] of expected.entries()) expect(refined[i]).toBeCloseTo(value);
});

test('the edge moves to where the photo has one', () => {
  const [width, height] = [1000, 40];
  // The mask ends two pixels too late.
  const at = (edge: number) =>
    Float32Array.from({ length: width * height }, (_, i) => (i % width < edge ? 1 : 0));
  const refined = refineAlpha(at(200), at(202), width, height, { ...NONE, detail: 1, contrast: 1 });
  const row = refined.slice(20 * width, 21 * width);
  expect([row[150], row[199], row[200], row[250]].map((value) => Math.round(value!))).toEqual([1, 1, 0, 0]);
});
