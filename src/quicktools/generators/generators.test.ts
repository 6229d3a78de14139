import { expect, test } from 'vitest';
import { layLoop, makeNoiseLoop, NOISE_KINDS } from './noise-loop';
import { hzAtSlider, keptHz, noteOfHz, sliderAtHz } from './tone';

test.each([
  [0, 20],
  [500, 632.46],
  [1000, 20_000],
])('the slider at %i stands for %f Hz, and the way back', (position, hz) => {
  expect(hzAtSlider(position)).toBe(hz);
  expect(sliderAtHz(hz)).toBe(position);
});

test.each([
  [440, 'A4'],
  [445, 'A4 +20¢'],
  [261.63, 'C4'],
  [523, 'C5 -1¢'],
  [60, 'B1 -49¢'],
  [1, 'C-4 -38¢'],
])('%f Hz reads "%s"', (hz, note) => {
  expect(noteOfHz(hz)).toBe(note);
});

test('a typed frequency stays within what can be heard', () => {
  expect([NaN, 0, 30_000].map(keptHz)).toEqual([440, 1, 22_000]);
});

test.each(NOISE_KINDS.map(([kind]) => kind))('%s noise: even, and no seam where it begins anew', (kind) => {
  const [left, right] = makeNoiseLoop(kind, 44_100, 12.5);
  expect(left).toHaveLength(529_200);
  expect(left!.subarray(0, 100)).not.toEqual(right!.subarray(0, 100));
  const power = Math.sqrt(left!.reduce((sum, sample) => sum + sample ** 2, 0) / left!.length);
  expect(power).toBeCloseTo(0.2, 1);
  const steps = left!.slice(1).map((sample, i) => Math.abs(sample - left![i]!));
  const largest = steps.reduce((most, step) => Math.max(most, step), 0);
  expect(Math.abs(left![0]! - left!.at(-1)!)).toBeLessThanOrEqual(1.1 * largest);
});

test('a long noise repeats its loop and fades at its ends', () => {
  const into = new Float32Array(25);
  layLoop(into, new Float32Array(10).fill(1), 0.5, 4);
  expect([...into.slice(0, 5), ...into.slice(-4)]).toEqual([0, 0.125, 0.25, 0.375, 0.5, 0.375, 0.25, 0.125, 0]);
});
