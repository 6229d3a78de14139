import { expect, test } from 'vitest';
import { measureLufs } from './loudness';

/** The tones of the broadcasters' own check: each lasts so many seconds and stands so many decibels under full scale. */
function tones(...parts: [seconds: number, db: number][]): Float32Array[] {
  const rate = 48_000;
  const sound = parts.flatMap(([seconds, db]) =>
    Array.from(
      { length: seconds * rate },
      (_, i) => 10 ** (db / 20) * Math.sin((2 * Math.PI * 997 * i) / rate),
    ),
  );
  return [Float32Array.from(sound), Float32Array.from(sound)];
}

test('quiet parts don’t make a programme count as quieter, but long ones that are only a little softer do', () => {
  expect(measureLufs(tones([2, -36], [12, -23], [2, -36]), 48_000)).toBeCloseTo(-23, 0);
  expect(measureLufs(tones([2, -72], [2, -36], [12, -23], [2, -36], [2, -72]), 48_000)).toBeCloseTo(-23, 0);
  expect(measureLufs(tones([4, -26], [4, -20], [4, -26]), 48_000)).toBeCloseTo(-23, 0);
});
