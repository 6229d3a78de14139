/*
 * Lays pieces of music under videos of many lengths and checks each seam. The items have to follow
 * each other without a gap, end with the video and keep the last bar of the piece for the very
 * end.
 */
import { expect, test } from 'vitest';
import { MUSIC } from '../library';
import type { MediaRecord } from '../video/core';
import { loopOfBars, musicUnder } from './library-sound';

test('music that is too short goes round without its ending, in step with its beat and its chords', () => {
  const media = { id: 1 } as unknown as MediaRecord;
  for (const entry of MUSIC) {
    if (!('bars' in entry)) continue;
    const bar = 240 / entry.bpm;
    // Where the next bar of the piece begins, seen from a moment just before it.
    const nextBar = (seconds: number) => Math.ceil(seconds / bar);
    // The second and third lengths lie just below and just above the whole piece, where one pass
    // stops being enough.
    for (const seconds of [5, entry.bars * bar - 0.1, entry.bars * bar + 0.1, 60, 95.5, 300]) {
      const items = musicUnder({ media, volume: 1, ...loopOfBars(entry) }, seconds);
      const told = `${entry.k}, ${seconds} s`;
      expect(items[0], told).toMatchObject({ start: 0, in: 0 });
      expect(items.at(-1)!.start + items.at(-1)!.out - items.at(-1)!.in, told).toBeCloseTo(seconds, 5);
      for (const [i, item] of items.slice(1).entries()) {
        const before = items[i]!;
        expect(item.start, told).toBeCloseTo(before.start + before.out - before.in, 5);
        expect(before.out, told).toBeLessThan((entry.bars - 1) * bar);
        const skipped = (before.out - item.in) / bar;
        // A jump back by whole groups of four bars keeps the chords in order.
        expect(skipped / 4, told).toBeCloseTo(Math.round(skipped / 4), 5);
        expect(nextBar(item.in), told).toBeGreaterThan(2);
      }
    }
  }
});
