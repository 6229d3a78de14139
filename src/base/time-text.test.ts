import { expect, test } from 'vitest';
import { formatClock, formatTime, parseTime } from './time-text';

test('times are written for people and read back', () => {
  for (const [seconds, decimals, text] of [
    [65.25, 3, '1:05.250'],
    [59.9996, 3, '1:00.000'],
    [-59.9996, 3, '-1:00.000'],
    [-3.5, 1, '-0:03.5'],
    [Number.NaN, 3, '0:00.000'],
    [5, 0, '0:05'],
    [15.997, 0, '0:16'],
    [3600, 3, '60:00.000'],
  ] as const) {
    expect(formatTime(seconds, decimals)).toBe(text);
  }
  for (const [seconds, text] of [
    [65.9, '1:05'],
    [3599, '59:59'],
    [3725, '1:02:05'],
  ] as const) {
    expect(formatClock(seconds)).toBe(text);
  }
  for (const [text, seconds] of [
    ['1:05.25', 65.25],
    ['1:00:00', 3600],
    [' 90 ', 90],
    ['1,5', 1.5],
    ['', Number.NaN],
    ['1:', Number.NaN],
    ['soon', Number.NaN],
  ] as const) {
    expect(parseTime(text), text).toBe(seconds);
  }
});
