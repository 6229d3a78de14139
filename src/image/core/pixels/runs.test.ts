/*
 * Packs pixels into runs and back: they must be equal, and the runs no longer than stated.
 */
import { expect, it } from 'vitest';
import { fromRuns, toRuns } from './runs';

const BLUE = 0xff_ff_00_00;

// In the soft edge, each row of 100 takes two numbers, and the four pixels between take their
// length and themselves, five.
it.each([
  ['nothing', [], 0],
  ['one colour', Array(1000).fill(BLUE), 2],
  ['a soft edge', [...Array(100).fill(0), 1, 2, 2, 4, ...Array(100).fill(BLUE)], 2 + 5 + 2],
  // Short rows and single pixels in turn take the most room.
  ['dots', Array.from({ length: 1001 }, (_, i) => (i % 4 === 0 ? i : BLUE)), 1002],
])('pixels are the same afterwards: %s', (_, pixels, length) => {
  const runs = toRuns(Uint32Array.from(pixels));
  const back = new Uint32Array(pixels.length);
  fromRuns(runs, back);
  expect([...back]).toEqual(pixels);
  expect(runs.length).toBeLessThanOrEqual(length);
});
