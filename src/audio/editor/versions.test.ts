/*
 * Follows samples between versions of a clip that are linked by hand, without a clip or any sound.
 * Each version names the one it came from and the ways across that edit; wayBetween goes back to
 * the version both share and then on to the other. The first test looks at what became of a part,
 * the second at how far the start of the clip has moved.
 */
import { expect, test } from 'vitest';
import { type MarkerWays, waysOver } from './remap-markers';
import { beginsLater, type ClipVersion, partAfter, wayBetween } from './versions';

const after = (version: ClipVersion, ways: MarkerWays): ClipVersion => ({ from: { version, ways } });

test('a part of an earlier version is found in the clip as it is now', () => {
  const opened: ClipVersion = {};
  // [2000, 3000) is cut out, then 500 samples are put in at 1000.
  const cut = after(opened, waysOver(10_000, 2000, 3000, 0));
  // Sample 3000 of the opened clip is at 2000 after the cut and at 2500 after the insertion.
  const now = after(cut, waysOver(9000, 1000, 1000, 500));
  const became = (from: ClipVersion, to: ClipVersion, a: number, b: number) =>
    partAfter(wayBetween(from, to)!, { a, b });
  expect(became(opened, now, 0, 900)).toEqual({ a: 0, b: 900 });
  // The end lies in the cut, so the search goes back to 1999, which is now at 2499; `b` is one
  // past that.
  expect(became(opened, now, 500, 2500)).toEqual({ a: 500, b: 2500 });
  expect(became(opened, now, 2100, 2900)).toBeNull();
  expect(became(opened, now, 2500, 4000)).toEqual({ a: 2500, b: 3500 });
  expect(became(cut, now, 2500, 4000)).toEqual({ a: 3000, b: 4500 });
  // The cut was taken back, and another one made.
  const other = after(opened, waysOver(10_000, 0, 4000, 0));
  // The way leads back through `opened`: 1500 to 4999 there is 1500 to 5999, of which 4000 to 5999
  // is left, now at 0 to 1999.
  expect(became(cut, other, 1500, 5000)).toEqual({ a: 0, b: 2000 });
  // A version that shares no ancestor belongs to another clip.
  expect(wayBetween({}, now)).toBeNull();
});

test('what was cut off the start, or put before it, is known', () => {
  const opened: ClipVersion = {};
  const later = after(opened, waysOver(10_000, 0, 700, 0));
  expect(beginsLater(opened, later, 9300)).toBe(700);
  // The first 1000 samples are new and have no place in `opened`. Sample 1000 is the first that
  // has one, at 700, and 700 - 1000 is -300.
  expect(beginsLater(opened, after(later, waysOver(9300, 0, 0, 1000)), 10_300)).toBe(-300);
  expect(beginsLater(opened, after(opened, waysOver(10_000, 2000, 3000, 0)), 9000)).toBe(0);
});
