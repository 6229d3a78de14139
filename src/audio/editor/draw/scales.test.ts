/*
 * Holds the ruler's steps, the marker flags, the frequency axis and the channel names to exact
 * results for fixed inputs.
 */
import { expect, it } from 'vitest';
import { channelLabel } from './db-scale';
import { formatFrequency, fractionOfFreq, freqAtFraction } from './frequencies';
import { flagText, rulerScale } from './ruler';

// At 0.5 / 92 seconds per pixel, half a second spans 92 pixels. At 0.51 / 92 it would span only
// about 90, so the next step, a whole second, is expected.
it.each([
  ['half a second on the width of a label', 0.5 / 92, 0.5, 1],
  ['a little more than that', 0.51 / 92, 1, 0],
  ['an hour on a narrow screen', 3600 / 360, 1200, 0],
  ['single samples', 1 / 44_100 / 50, 0.0001, 4],
  ['days', 1000, 32 * 3600, 0],
])('the ruler labels %s', (_, secondsPerPixel, major, decimals) => {
  expect(rulerScale(secondsPerPixel)).toEqual({ major, decimals });
});

it('flags number the markers and shorten long names', () => {
  expect(flagText(0, undefined)).toBe('1');
  expect(flagText(1, 'Guest')).toBe('2  Guest');
  // The name has 25 characters; 23 of them and the ellipsis remain.
  expect(flagText(2, 'A name of twenty-five let')).toBe('3  A name of twenty-five l…');
});

it('a frequency stands where the axis has it', () => {
  expect(freqAtFraction(0, 48_000)).toBeCloseTo(24_000);
  expect(freqAtFraction(1, 48_000)).toBeCloseTo(40);
  expect(fractionOfFreq(freqAtFraction(0.3, 44_100), 44_100)).toBeCloseTo(0.3);
  // 5 Hz lies below the axis, so it stands at the lower end and not beyond it.
  expect(fractionOfFreq(5, 44_100)).toBe(1);
  expect([440.4, 1500, 9949, 12_400].map(formatFrequency)).toEqual(['440 Hz', '1.5 kHz', '9.9 kHz', '12 kHz']);
});

it('channels have the names that people use', () => {
  expect([channelLabel(0, 1), channelLabel(1, 2), channelLabel(5, 6)]).toEqual(['Mono', 'R', 'Ch 6']);
});
