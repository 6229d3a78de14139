import { expect, test } from 'vitest';
import { firstPlace, sortedAt } from './numbers';

test('numbers are found by their rank, whatever order they are in and however many are the same', () => {
  for (let length = 1; length < 40; length++) {
    const values = Float32Array.from({ length }, (_, i) => (i * 7919 + length * 31) % 11);
    const sorted = values.toSorted();
    for (const place of sorted.keys()) expect(sortedAt(values.slice(), place)).toBe(sorted[place]);
  }
});

test.each([
  [[], 0],
  [[5], 0],
  [[1], 1],
  [[1, 2, 3, 3, 4], 2],
  [[1, 1], 2],
])('in %j what is greater than 2 begins at %i', (values, place) => {
  expect(firstPlace(values.length, (i) => values[i]! > 2)).toBe(place);
});
