/*
 * Builds the sample edit from bare media records, with nothing fetched, and checks its timing,
 * muting and titles.
 */
import { expect, test } from 'vitest';
import { sampleEdit } from './sample-edit';
import { v1Starts, vDuration } from './time';
import type { MediaRecord } from './types';

test('the sample edit fades its clips into each other and its music out with them', () => {
  const file = (kind: 'video' | 'audio', duration: number, i: number): Partial<MediaRecord> => ({
    id: i + 100,
    kind,
    duration,
  });
  const files = [...[6.2, 5.7, 6.1].map((length, i) => file('video', length, i)), file('audio', 70, 3)];
  const edit = sampleEdit(files as MediaRecord[]);
  // The lengths add up to 18, less two cross-fades of 0.6.
  expect(vDuration(edit)).toBeCloseTo(16.8);
  // Each clip starts 0.6 before the last one ends: 6.2 - 0.6 = 5.6.
  expect(v1Starts(edit).map((start) => Number(start.toFixed(2)))).toEqual([0, 5.6, 10.7]);
  expect(edit.v1.every(({ mute }) => mute)).toBe(true);
  expect(edit.audio[0]).toMatchObject({ mediaId: 103, out: expect.closeTo(16.8) });
  // The closing title starts at 16.8 - 2.6 = 14.2.
  expect(edit.texts.map(({ text, start }) => [text, Number(start.toFixed(1))])).toEqual([
    ['A day in the meadow', 0.3],
    ['Made in Velmoran', 14.2],
  ]);
});
