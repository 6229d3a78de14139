/*
 * Changes a box of 2 to 8 kHz in sounds made of tones at 500 and 4000 Hz, of which only the higher
 * lies in the box, and measures the levels afterwards. The range in the answer and its unchanged
 * ends are checked as well.
 */
import { expect, test } from 'vitest';
import { levelAt, mixed, tone } from '../basics/test-tones';
import { WINDOW } from '../work/windows';
import { changeSpectralBox } from './spectral-box';

const RATE = 44_100;
const SECONDS = 14;

/** A box from 2 to 8 kHz that reaches over the place where two windows of the work meet. */
const time = { a: 2 * RATE, b: WINDOW + 4 * RATE };
const low = tone(SECONDS, 500);
/**
 * Half the other tone's amplitude, so -12 dB against -6 dB: "remove" and "keep" take 60 dB off,
 * "down" takes 12.
 */
const high = tone(SECONDS, 4000, RATE, 0.25);

test.each([
  ['remove', -6, -72],
  ['down', -6, -24],
  ['keep', -66, -12],
] as const)(
  '"%s" changes the band in that time, in both channels, and nothing else',
  async (mode, at500, at4000) => {
    const given = [mixed(low, high), high];
    const { range, ch } = await changeSpectralBox(given, RATE, { mode, time, band: { lo: 2000, hi: 8000 } });
    expect(range).toEqual({ a: time.a - 2048, b: time.b + 2048 });
    // The answer begins at `range.a`, not at 0, so times are moved back by it.
    const second = (s: number) => [s * RATE - range.a, (s + 1) * RATE - range.a] as const;
    for (const s of [3, Math.floor(WINDOW / RATE), 8]) {
      expect(levelAt(ch[0]!, 500, RATE, ...second(s))).toBeCloseTo(at500, 0);
      expect(levelAt(ch[0]!, 4000, RATE, ...second(s))).toBeCloseTo(at4000, 0);
      expect(levelAt(ch[1]!, 4000, RATE, ...second(s))).toBeCloseTo(at4000, 0);
    }
    for (const i of [0, 400, ch[0]!.length - 1]) expect(ch[0]![i]).toBeCloseTo(given[0]![range.a + i]!, 5);
  },
);

test('a box at the very start of a short clip stays within it', async () => {
  const { range, ch } = await changeSpectralBox([tone(0.05, 4000)], RATE, {
    mode: 'remove',
    time: { a: 0, b: 2205 },
    band: { lo: 2000, hi: 8000 },
  });
  // 0.05 s are 2205 samples, so the fades find no room on either side.
  expect(range).toEqual({ a: 0, b: 2205 });
  expect(levelAt(ch[0]!, 4000, RATE, 800, 1400)).toBeLessThan(-40);
});
