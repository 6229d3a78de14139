import { expect, test } from 'vitest';
import { closeLoop } from './loop';

const RATE = 44_100;

/** The largest step between two samples where the loop comes round, and how loud its last moments are. */
function jointOf(lead: number) {
  // The part holds half a period too much: cut as it is, it would jump from one slope to the other.
  const sound = Float32Array.from({ length: lead + 44_150 }, (_, i) =>
    Math.cos((2 * Math.PI * (i - lead)) / 100),
  );
  const [loop] = closeLoop([sound], RATE, lead);
  return { length: loop!.length, jump: Math.abs(loop!.at(-1)! - loop![0]!), start: Math.abs(loop![0]!) };
}

test('a part comes round without a click, and without a gap where something comes before it', () => {
  const inside = jointOf(4410);
  expect(inside.length).toBe(44_150);
  expect(inside.jump).toBeLessThan(0.01);
  expect(inside.start).toBe(1);
  // At the start of the song, both ends rest.
  expect(jointOf(0)).toEqual({ length: 44_150, jump: 0, start: 0 });
});
