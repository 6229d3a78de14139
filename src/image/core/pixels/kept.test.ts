/*
 * Fills a small Keep beyond its limit and checks which places remain.
 */
import { expect, test } from 'vitest';
import { Keep } from './kept';

test('what was used last stays within the limit, and even a single large thing is kept', () => {
  const keep = new Keep<string>(100);
  keep.set('a', '1', 'A', 40);
  keep.set('b', '1', 'B', 40);
  expect(keep.get('a', '1')).toBe('A');
  // Now 120 bytes: b goes, because reading a has just made it newer.
  keep.set('c', '1', 'C', 40);
  expect([keep.get('a', '1'), keep.get('b', '1'), keep.get('c', '1')]).toEqual(['A', undefined, 'C']);
  expect(keep.get('a', '2')).toBeUndefined();
  keep.set('d', '1', 'D', 500);
  expect([keep.get('a', '1'), keep.get('d', '1')]).toEqual([undefined, 'D']);
  // The 500 bytes of the old d no longer count, so 50 and 50 just fit.
  keep.set('d', '2', 'E', 50);
  keep.set('a', '1', 'A', 50);
  expect([keep.get('d', '2'), keep.get('a', '1')]).toEqual(['E', 'A']);
});
