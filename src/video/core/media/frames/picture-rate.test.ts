/*
 * Feeds made-up picture times, rounded, thinned out, swapped in pairs or single, to `rateOfTimes`
 * and checks the rate that comes back.
 */
import { expect, test } from 'vitest';
import { rateOfTimes } from './picture-rate';

const even = (rate: number, count = 240) => Array.from({ length: count }, (_, i) => 2 + i / rate);
const toMilliseconds = (time: number) => Math.round(1000 * time) / 1000;

test.each([
  ['a file that rounds its times', even(30 / 1.001).map(toMilliseconds), 29.97],
  ['film, which is nearly the same', even(24).map(toMilliseconds), 24],
  ['a phone that leaves pictures out', even(30).filter((_, i) => i % 7 !== 3 && i % 11 !== 5), 30],
  ['a fast camera, in the order of decoding', even(240).map((time, i, all) => all[i ^ 1] ?? time), 240],
  ['a single picture', [3], 30],
])('%s', (_, times, rate) => {
  // Two digits allow a difference below 0.005, so 29.97 can't pass for 30.
  expect(rateOfTimes(times)).toBeCloseTo(rate, 2);
});
