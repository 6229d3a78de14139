/*
 * Sends tones and noise through each of the spectral tools and measures the levels of single
 * frequencies in what comes back. Tones have an amplitude of 0.5 unless told otherwise, so an
 * untouched one reads about -6 dB. Long sounds make the work cross from one window into the next,
 * and very short ones fill less than a frame. The last check stops the work while it runs.
 */
import { expect, test } from 'vitest';
import { mixToMono } from '../basics/channels';
import { level, levelAt, mixed, noise, tone } from '../basics/test-tones';
import { WINDOW } from '../work/windows';
import { dsp } from './spectral';

const RATE = 44_100;
/** Comparing arrays of this size sample by sample in the assertion would take a minute. */
const same = (a: Float32Array, b: Float32Array) =>
  a.length === b.length && a.every((sample, i) => sample === b[i]);

test('noise reduction takes the noise away and leaves the tone, across windows and in both channels', async () => {
  const seconds = 28;
  const hiss = noise(seconds, RATE, 0.02);
  // The two tones take turns every two seconds: the first sounds from 0 to 2 s, the second from 2
  // to 4 s. So at 2, 22 and 26 s below, the first channel pauses while the second sounds.
  const voice = tone(seconds, 440).map((sample, i) => (i % (4 * RATE) < 2 * RATE ? sample : 0));
  const other = tone(seconds, 1000).map((sample, i) => (i % (4 * RATE) < 2 * RATE ? 0 : sample));
  const given = [mixed(voice, hiss), mixed(other, hiss)];
  const kept = given.map((channel) => channel.slice());
  const cleaned = await dsp('nr', given, RATE, { reduce: 24, sens: 3 });
  expect(given.every((channel, c) => same(channel, kept[c]!))).toBe(true);

  // Half a second away from each change, so that no fade is measured.
  const second = (s: number) => [(s + 0.5) * RATE, (s + 1.5) * RATE] as const;
  for (const s of [2, 22, 26]) {
    expect(level(cleaned[0]!, ...second(s)), `pause at ${s} s`).toBeLessThan(level(hiss) - 20);
    expect(levelAt(cleaned[1]!, 1000, RATE, ...second(s)), `tone at ${s} s`).toBeCloseTo(-6, 0);
  }
  // Where two windows meet there must be no step.
  const seam = cleaned[0]!.subarray(WINDOW - 50, WINDOW + 50);
  const steps = seam.slice(1).map((sample, i) => Math.abs(sample - seam[i]!));
  // A sine of 440 Hz and amplitude 0.5 moves by at most 0.5 · 2π · 440 / 44100 ≈ 0.031 per sample;
  // with the allowance the limit is about 0.040.
  expect(Math.max(...steps)).toBeLessThan(0.5 * 2 * Math.PI * (440 / RATE) * 1.2 + 0.002);
});

test.each([8000, 16_000, 48_000])('at %d Hz, noise reduction leaves clean words whole', async (rate) => {
  // Five multiples of 150 Hz in bursts: the negative half of the slow sine is cut to 0, so 0.2 s
  // of sound and 0.2 s of pause alternate.
  const words = mixed(...[1, 2, 3, 5, 8].map((k) => tone(6, 150 * k, rate, 0.2 / k))).map(
    (sample, i) => sample * Math.max(0, Math.sin((2 * Math.PI * 2.5 * i) / rate)) ** 0.3,
  );
  const given = mixed(words, noise(6, rate, 0.0003));
  const [cleaned] = await dsp('nr', [given], rate, { reduce: 18, sens: 2.5 });
  // Adding the negated input leaves just what was taken away or changed.
  expect(
    level(
      mixed(
        cleaned!,
        given.map((sample) => -sample),
      ),
    ),
  ).toBeLessThan(level(given) - 25);
});

test('a learned noise spectrum has 1025 values, also from less than a frame', async () => {
  const spectrum = await dsp('profile', [noise(2)], RATE, {});
  expect(spectrum).toHaveLength(1025);
  const short = await dsp('profile', [noise(0.01)], RATE, {});
  expect(short).toHaveLength(1025);
  expect(short.every((power) => power >= 0 && Number.isFinite(power))).toBe(true);
});

test.each([
  [2, 0.5],
  [0.5, 2],
  [1, 1],
  [1.37, 1 / 1.37],
])('at tempo %d the sound lasts %d times as long and keeps its pitch and level', async (rate, factor) => {
  const x = tone(16, 523.25);
  const [y] = await dsp('stretch', [x], RATE, { rate });
  expect(y).toHaveLength(Math.round(x.length * factor));
  // Also where two windows of the work meet.
  for (let at = RATE; at + RATE < y!.length; at += 5 * RATE) {
    expect(levelAt(y!, 523.25, RATE, at, at + RATE)).toBeCloseTo(-6, 0);
  }
});

test('stretching works on less than one piece of sound', async () => {
  const [y] = await dsp('stretch', [tone(0.01, 440)], RATE, { rate: 0.5 });
  // 441 samples at half the tempo.
  expect(y).toHaveLength(882);
});

test('the middle of a stereo recording can be kept or taken out', async () => {
  const seconds = 26;
  const voice = tone(seconds, 800);
  const left = tone(seconds, 3000);
  const right = tone(seconds, 5000);
  const song = [mixed(voice, left), mixed(voice, right)];
  const p = { thr: 0.3, pow: 1, lo: 100, hi: 12_000 };
  const part = [20 * RATE, 25 * RATE] as const;

  const [only, other] = await dsp('vocal', song, RATE, { ...p, keep: 'vocals' });
  expect(same(only!, other!)).toBe(true);
  expect(levelAt(only!, 800, RATE, ...part)).toBeCloseTo(-6, 0);
  expect(levelAt(only!, 3000, RATE, ...part)).toBeLessThan(-40);

  const rest = await dsp('vocal', song, RATE, { ...p, keep: 'inst' });
  expect(levelAt(rest[0]!, 800, RATE, ...part)).toBeLessThan(-40);
  expect(levelAt(rest[0]!, 3000, RATE, ...part)).toBeCloseTo(-6, 0);
  expect(levelAt(rest[1]!, 5000, RATE, ...part)).toBeCloseTo(-6, 0);
  expect(mixToMono(rest)).toHaveLength(voice.length);
});

test('giving work up ends it', async () => {
  const stop = new AbortController();
  // The first report of progress aborts, so the gating is under way by then; measuring the noise
  // before it reports none.
  const work = dsp('nr', [noise(60)], RATE, { reduce: 12, sens: 2 }, () => stop.abort(), stop.signal);
  await expect(work).rejects.toThrow();
});
