/*
 * Checks the sums that keep clips in step with given times. The first test turns spots into clip
 * lengths, builds a main track from them with the same transitions, and compares where the real
 * timeline starts each clip with the running total of the spots. The second compares the stretch
 * taken from a film, and its speed, with worked results.
 */
import { expect, test } from 'vitest';
import { emptyDocument, mainTrackEnd, normItem, v1Starts } from '../video/core';
import { clipLengths, partThatFills, type Spot } from './lay-clips';

const cross = (dur: number) => ({ type: 'cross', dur });

test.each<[name: string, spots: Spot[]]>([
  ['one alone', [{ dur: 3, tr: cross(0.8) }]],
  ['transitions between equal spots', Array.from({ length: 8 }, () => ({ dur: 4, tr: cross(0.8) }))],
  ['spots shorter than their transitions', [0.3, 0.2, 2, 0.1, 0.4].map((dur) => ({ dur, tr: cross(0.8) }))],
  ['a long spot before a very short one', [{ dur: 5, tr: cross(1) }, { dur: 0.2 }, { dur: 3 }]],
])('clips start with their spots and end with the last: %s', (_, spots) => {
  // For spots of 5, 0.2 and 3 s, the transition of 1 s may take only half of the 0.2 s clip, so
  // the lengths are 5.1, 0.2 and 3.
  const lengths = clipLengths(spots);
  const project = {
    ...emptyDocument(),
    v1: spots.map(({ tr }, id) => normItem({ id, in: 0, out: lengths[id]!, ...(tr && { tr }) }, 'v1')),
  };
  const times = spots.map((_, i) => spots.slice(0, i).reduce((sum, { dur }) => sum + dur, 0));
  v1Starts(project).forEach((start, i) => {
    expect(start).toBeCloseTo(times[i]!, 6);
  });
  expect(mainTrackEnd(project)).toBeCloseTo(times.at(-1)! + spots.at(-1)!.dur, 6);
});

// In the last case 0.5 s of film at the slowest speed of 0.3 lasts about 1.67 s, so the 3 s aren't
// filled.
test.each([
  { film: 10, seconds: 3, options: { from: 4 }, part: { in: 4, out: 7, speed: 1 } },
  { film: 10, seconds: 3, options: { from: 9 }, part: { in: 7, out: 10, speed: 1 } },
  { film: 10, seconds: 3, options: { speed: 2 }, part: { in: 0, out: 6, speed: 2 } },
  { film: 2, seconds: 3, options: {}, part: { in: 0, out: 1.98, speed: 0.66 } },
  { film: 0.5, seconds: 3, options: {}, part: { in: 0, out: 0.5, speed: 0.3 } },
])('$seconds s from a film of $film s', ({ film, seconds, options, part }) => {
  const found = partThatFills(film, seconds, options);
  for (const [key, value] of Object.entries(part))
    expect(found[key as keyof typeof part]).toBeCloseTo(value, 6);
});
