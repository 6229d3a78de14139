/*
 * Checks on made-up tones that hum is told from voices, notes and silence, and that it is cut out
 * without harm to what lies beside it. Sounds are mixed from sines whose frequencies are known, so
 * the level left can be measured directly. The mains run a little off 50 Hz, so a notch at exactly
 * 50 would not do.
 */
import { expect, test } from 'vitest';
import { level, levelAt, mixed, tone } from '../basics/test-tones';
import { detectHum, notchHum } from './hum';

const RATE = 8000;

const hum = (seconds: number, mains: number) =>
  mixed(tone(seconds, mains, RATE, 0.01), tone(seconds, 2 * mains, RATE, 0.006));

/** Words of a deep voice, half a second each, with a rest after every third. */
const voice = (seconds: number, pitch: number) =>
  mixed(...[1, 2, 3, 4].map((k) => tone(seconds, k * pitch, RATE, 0.2 / k))).map((sample, i) =>
    Math.floor((2 * i) / RATE) % 4 === 3 ? 0 : sample * Math.sin((2 * Math.PI * i) / RATE) ** 2,
  );

test.each([
  ['a voice that speaks at the hum’s overtone', voice(12, 100), 0],
  ['such a voice over hum', mixed(voice(12, 100), hum(12, 50.05)), 50],
  ['hum alone', hum(3, 60), 60],
  ['a bass note that never ends', tone(12, 51.9, RATE, 0.2), 0],
  ['silence', new Float32Array(RATE), 0],
  ['nothing', new Float32Array(0), 0],
])('in %s', (_, sound, found) => {
  expect(detectHum([sound], RATE)).toBe(found);
});

test('hum goes that begins late, on the other microphone, while the mains wander', () => {
  const seconds = 70;
  // Hum fills only the last 25 of 70 seconds; the silent pieces before it give 0 / 0 in exactHum,
  // which is not above CLEAR, and drop out.
  const steady = hum(seconds, 50.06).fill(0, 0, 45 * RATE);
  // Turns are summed up, so the frequency can drift between 49.98 and 50.08 Hz without a jump in
  // phase.
  let turns = 0;
  const wandering = steady.map((_, i) => {
    turns += (50.03 + 0.05 * Math.sin(i / RATE / 10)) / RATE;
    return [1, 2, 6].reduce((sum, k) => sum + 0.01 * Math.sin(2 * Math.PI * k * turns), 0);
  });
  const [, late, even] = notchHum([voice(seconds, 110), steady, wandering], RATE, 50, 6);
  expect(level(late!, 60 * RATE, 70 * RATE)).toBeLessThan(-100);
  for (const from of [10, 40, 60]) {
    expect(level(even!, from * RATE, (from + 5) * RATE), `at ${from} s`).toBeLessThan(-55);
  }
});

test('hum goes from the first moment on, and the voice beside it stays', () => {
  const seconds = 6;
  const mains = 50.06;
  const [gone] = notchHum([hum(seconds, mains)], RATE, 50, 6);
  // The first half second comes mostly from the part filtered backwards; by 2.5 s only the forward
  // filter counts.
  for (const from of [0, 2.5]) {
    expect(level(gone!, from * RATE, (from + 0.5) * RATE), `at ${from} s`).toBeLessThan(-60);
  }
  // 303 Hz lies 2.64 Hz above the sixth overtone, 300.36, outside a notch 1.5 Hz wide.
  const notes = [106, 303];
  const given = mixed(hum(seconds, mains), ...notes.map((note) => tone(seconds, note, RATE, 0.2)));
  const [kept] = notchHum([given], RATE, 50, 6);
  for (const note of notes) expect(levelAt(kept!, note, RATE)).toBeCloseTo(levelAt(given, note, RATE), 0);
});
