/*
 * Runs made-up sounds through the mixer, joins the stretches it yields into one array and compares
 * single samples with values worked out beforehand. The sources return a ramp or a constant, so a
 * wrong offset or gain shows as a wrong number.
 */
import { expect, test } from 'vitest';
import { mixed, type Sounding } from './film-sound';

const RATE = 48_000;
const FADE = 1.2 * RATE;

/** Each sample tells its own place. */
const ramp = (length: number) => Float32Array.from({ length }, (_, i) => i / length);

function sounding(length: number, given: Partial<Sounding>): Sounding {
  const whole = ramp(length);
  const read = async (from: number, to: number) => [whole.slice(from, to), whole.slice(from, to)] as const;
  return { from: 0, to: Infinity, start: 0, gain: 1, length, read, ...given };
}

async function heard(soundings: Sounding[], total: number): Promise<Float32Array> {
  const all = new Float32Array(total);
  let at = 0;
  for await (const [left] of mixed(soundings, total)) {
    all.set(left, at);
    at += left.length;
  }
  expect(at).toBe(total);
  return all;
}

test('sounds begin, repeat and end at their very sample, whatever the stretches', async () => {
  const total = 13 * RATE;
  // Stretches are 240,000 samples long: this sound begins in the first, ends at 432,017 inside the
  // second and repeats every 100,003, in step with neither. The fade, from 566,400 on, meets only
  // silence.
  const [length, start, from, to] = [100_003, 70_000, 31_234, 9 * RATE + 17];
  const sound = await heard([sounding(length, { start, from, to, gain: 0.5 })], total);
  const wanted = (i: number) =>
    i < from || i >= to ? 0 : Math.fround(((start + i - from) % length) / length) * 0.5;
  expect(sound.findIndex((sample, i) => sample !== wanted(i))).toBe(-1);
});

test('what is too loud together is cut off, and the end fades away', async () => {
  const total = 3 * RATE;
  const loud = (): Sounding => ({
    ...sounding(total, {}),
    read: async (from, to) => [new Float32Array(to - from).fill(0.8), new Float32Array(to - from).fill(0.8)],
  });
  const sound = await heard([loud(), loud()], total);
  expect(sound[total - FADE - 1]).toBe(1);
  // A quarter of the fade is left here: 1.6 × 0.25 = 0.4. Cutting off before fading would give
  // 0.25.
  expect(sound[total - 1 - FADE / 4]).toBeCloseTo(0.4, 3);
  expect(sound.at(-1)).toBe(0);
});
