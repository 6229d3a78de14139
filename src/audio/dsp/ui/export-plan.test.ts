/*
 * Checks how an export is divided into files, faded and brought to two channels. The sounds are
 * tiny or exist only as positions, so each expected number can be worked out by hand.
 */
import { expect, test } from 'vitest';
import { applyExportFades, planExport, withChannels } from './export-plan';

/**
 * At 10 samples per second the 40 seconds of a ringtone are 400 samples, so one starting at 50
 * ends at 450.
 */
const SOUND = { sr: 10, markers: [100, 250, 900], mnames: { 250: 'Chorus' } };

test.each([
  ['whole', { a: 0, b: 1000 }, { fmt: 'wav-16', split: false }, [[0, 1000, '']]],
  [
    'markers inside the selection',
    { a: 100, b: 900 },
    { fmt: 'mp3-192', split: true },
    [
      [100, 250, ' 01'],
      [250, 900, ' 02 Chorus'],
    ],
  ],
  ['no marker inside', { a: 300, b: 800 }, { fmt: 'flac-16', split: true }, [[300, 800, '']]],
  ['a ringtone is one file of 40 s', { a: 50, b: 1000 }, { fmt: 'm4r', split: true }, [[50, 450, '']]],
  ['a short ringtone stays', { a: 50, b: 450 }, { fmt: 'mp3-ring', split: false }, [[50, 450, '']]],
] as const)('parts: %s', (_, range, choice, wanted) => {
  const { parts, capped } = planExport(SOUND, range, choice);
  expect(parts.map(({ a, b, suffix }) => [a, b, suffix])).toEqual(wanted);
  // Capped exactly when the last part ends before the range does: 1000 - 450 is more than 0.
  expect(capped).toBe(range.b - wanted.at(-1)![1] > 0);
});

test('fades never meet, and leave the given channels alone', async () => {
  const given = [new Float32Array(8).fill(1)];
  // Five seconds would be 50 samples, but half of the sound is 4. The gain at index 3 is about
  // 0.85, mirrored at index 4.
  const [faded] = await applyExportFades(given, 10, true, true, 5);
  expect(faded![0]).toBe(0);
  expect(faded![7]).toBe(0);
  expect(faded![3]).toBe(faded![4]);
  expect(given[0]![0]).toBe(1);
  // Half of one sample rounds down to 0, so the very same array comes back.
  const single = [Float32Array.of(1)];
  expect(await applyExportFades(single, 10, true, true, 5)).toBe(single);
});

test('film sound saved in stereo keeps its dialogue, which stands in the third channel', async () => {
  const film = [0.1, 0.2, 0.4, 0, 0, 0].map((level) => Float32Array.of(level));
  const [left, right] = await withChannels(film, 2);
  // The centre is added at about 0.707 of its level: 0.1 + 0.283 = 0.383.
  expect(left![0]).toBeCloseTo(0.1 + 0.4 * Math.SQRT1_2);
  expect(right![0]).toBeCloseTo(0.2 + 0.4 * Math.SQRT1_2);
  const [voice] = film;
  expect(await withChannels([voice!], 2)).toEqual([voice, voice]);
});
