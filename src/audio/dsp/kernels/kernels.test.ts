/*
 * Runs the sound kernels and their basics on short synthetic signals whose right answer can be
 * worked out by hand: loudness, limiting, pauses, fades, de-essing and the gate. Tones, noise and
 * silence are made at one rate, sent through a kernel, and then measured by level, peak or length.
 * The measuring tools are checked here too, and later tests lean on them, so a fault in loudness
 * shows in several places.
 */
import { expect, test } from 'vitest';
import { mixToMono, peakOf, toChannels } from '../basics/channels';
import { fadeShape } from '../basics/fades';
import { kWeight, measureLufs } from '../basics/loudness';
import { level, levelAt, mixed, noise, tone } from '../basics/test-tones';
import { truePeakDb } from '../basics/true-peak';
import { deEss, noiseGate } from '../process/ess-and-gate';
import { limitPeaks, normalizeLoudness } from './limiter';
import { removeSilence } from './silence';

const RATE = 48_000;

// Each number is a channel of one sample. Two into one gives their mean, (2 + 4) / 2 = 3, and the
// 8 in the fourth of six channels adds nothing to a pair.
test.each([
  [1, [2], [2]],
  [1, [2, 4], [3]],
  [3, [2, 4], [2, 4, 0]],
  [2, [1, 2, 0, 8, 0, 0], [1, 2]],
  [2, [2], [2, 2]],
])('to %d channels from %j gives %j', (count, given, wanted) => {
  expect(
    toChannels(
      given.map((v) => Float32Array.of(v)),
      count,
    ).map(([v]) => v),
  ).toEqual(wanted);
});

test('loudness of a 997 Hz tone is its level, both channels together, whatever the length', () => {
  const left = tone(5, 997, RATE, 1);
  const silent = new Float32Array(left.length);
  // One full-scale sine in one channel is -3 LUFS by definition.
  expect(measureLufs([left, silent], RATE)).toBeCloseTo(-3, 0);
  // The same tone in both channels doubles the power, which is 3 dB more: -3 becomes 0.
  expect(measureLufs([left, left], RATE)).toBeCloseTo(0, 0);
  expect(measureLufs([left.subarray(0, 0.25 * RATE)], RATE)).toBeCloseTo(-3, 0);
  // Pauses don't count.
  const half = left.map((sample, i) => (i < 2.5 * RATE ? sample : 0));
  // Counting the silent half would halve the mean power and give about -6.
  expect(measureLufs([half], RATE)).toBeCloseTo(-3, 0);
  expect(measureLufs([silent], RATE)).toBe(Number.NEGATIVE_INFINITY);
  expect(level(kWeight(tone(1, 20, RATE), RATE), RATE / 2)).toBeLessThan(level(tone(1, 20, RATE)) - 10);
});

test('film sound is as loud as it is when two speakers play it', () => {
  const voice = tone(2, 997, RATE, 0.5);
  const silent = new Float32Array(voice.length);
  const film = [silent, silent, voice, silent, silent, silent];
  // The centre comes from both sides, at half its power each.
  expect(measureLufs(film, RATE)).toBeCloseTo(measureLufs([voice, silent], RATE), 1);
  // Half of full scale in one channel measures about -9, so this turns the film down by some 5 dB
  // and no peak needs holding.
  expect(measureLufs(normalizeLoudness(film, RATE, -14)!, RATE)).toBeCloseTo(-14, 0);
});

test('the limiter holds peaks at the ceiling and leaves the rest alone', () => {
  const quiet = [tone(1, 200, RATE, 0.3)];
  expect(limitPeaks(quiet, RATE, -1)).toEqual(quiet);
  const loud = tone(1, 200, RATE, 0.3).map((sample, i) => (i > 20_000 && i < 20_400 ? sample * 4 : sample));
  const [held] = limitPeaks([loud], RATE, -6);
  // The burst reaches 1.2 against a ceiling of 0.501, so the gain must fall to about 0.42; the
  // 1e-6 allows for rounding to 32-bit floats.
  expect(peakOf([held!])).toBeLessThanOrEqual(10 ** (-6 / 20) + 1e-6);
  expect(level(held!, 0, 19_000)).toBeCloseTo(level(loud, 0, 19_000), 5);
  // It has recovered half a second later.
  expect(level(held!, 44_000)).toBeCloseTo(level(loud, 44_000), 1);
});

test('peaks that only players come by are held as well', () => {
  // Its samples all lie 3 dB below its peaks.
  const wave = Float32Array.from({ length: RATE }, (_, i) => Math.sin((Math.PI / 2) * i + Math.PI / 4));
  expect(truePeakDb([wave])).toBeCloseTo(0, 1);
  expect(truePeakDb(limitPeaks([wave], RATE, -1, 1, 'between samples'))).toBeCloseTo(-1, 1);
  // Counted by samples alone the peak is 0.707, below the ceiling of 0.891, so the sound comes
  // back as it was.
  expect(limitPeaks([wave], RATE, -1)).toEqual([wave]);
});

test.each([-14, -23, -8])('a quiet recording is brought to %d LUFS', (target) => {
  const bursts = noise(6, RATE, 0.05).map((sample, i) => (i % RATE < 2000 ? sample * 6 : sample));
  const louder = normalizeLoudness([bursts, bursts], RATE, target)!;
  // The tolerance is the limiter's own NEAR: its rounds stop as soon as they are that close.
  expect(Math.abs(measureLufs(louder, RATE) - target)).toBeLessThanOrEqual(0.2);
  expect(peakOf(louder)).toBeLessThanOrEqual(10 ** (-1 / 20) + 1e-6);
  expect(normalizeLoudness([new Float32Array(RATE)], RATE, target)).toBeNull();
});

test('pauses shrink to what is kept of them, and at both ends to half of that', () => {
  const sound = new Float32Array(5 * RATE);
  sound.fill(0.5, 1 * RATE, 2 * RATE);
  sound.fill(0.5, 3.5 * RATE, 4 * RATE);
  const p = { thr: -40, min: 0.5, keep: 0.2 };
  const { ch, removed } = removeSilence([sound, sound], RATE, p);
  // What stays is 0.1 + 1 + 0.2 + 0.5 + 0.1 = 1.9 s: both sounds whole, the pause cut to 0.2 and
  // each end to half of that.
  expect(ch[1]).toHaveLength(1.9 * RATE);
  expect(removed).toBe(3.1 * RATE);
  expect(ch[0]!.indexOf(0.5)).toBe(0.1 * RATE);
  expect(ch[0]!.lastIndexOf(0.5)).toBe(1.8 * RATE - 1);

  const nothing = removeSilence([new Float32Array(RATE)], RATE, p);
  // Silence throughout leaves one sample, not an empty channel, yet all of it counts as removed.
  expect(nothing).toMatchObject({ ch: [new Float32Array(1)], removed: RATE });
});

test.each([
  ['linear', 0.5],
  ['exp', 0.1192],
  ['smooth', 0.5],
])('a %s fade stands at %d half way', (curve, middle) => {
  expect([0, 1].map((place) => fadeShape(place, curve))).toEqual([0, 1]);
  expect(fadeShape(0.5, curve)).toBeCloseTo(middle, 3);
});

test('the de-esser lowers only the harsh band, and says when there is none', async () => {
  const voice = tone(2, 300, RATE, 0.1);
  const ess = tone(2, 9000, RATE, 0.4).map((sample, i) => (i > RATE ? sample : 0));
  const job: { msg?: string } = {};
  const [soft] = await deEss([mixed(voice, ess)], RATE, { freq: 5500, reduce: 12 }, undefined, job);
  expect(job.msg).toBeUndefined();
  const part = [1.5 * RATE, 1.9 * RATE] as const;
  // By the sums in softenEss, a size near 0.5 allows the band 0.2 × 0.5 = 0.1, roughly a quarter
  // of what it has. The filter passes a little less than the whole tone, so 8 dB is asked for and
  // not the full 12.
  expect(levelAt(soft!, 9000, RATE, ...part)).toBeLessThan(levelAt(ess, 9000, RATE, ...part) - 8);
  expect(levelAt(soft!, 300, RATE, ...part)).toBeCloseTo(-20, 0);

  await deEss([voice], RATE, { freq: 5500, reduce: 12 }, undefined, job);
  expect(job.msg).toBe('No harsh S sounds found');
});

test('the gate closes between words, opens before the next one, and says so', async () => {
  const hiss = noise(4, RATE, 0.002);
  const words = tone(4, 500, RATE, 0.5).map((sample, i) => (i < RATE || i >= 3 * RATE ? sample : 0));
  const job: { msg?: string } = {};
  // Whoever speaks stands on the right.
  const [, gated] = await noiseGate(
    [new Float32Array(hiss.length), mixed(hiss, words)],
    RATE,
    { thr: 'auto', reduce: 40, hold: 100 },
    undefined,
    job,
  );
  expect(level(gated!, 1.5 * RATE, 2.9 * RATE)).toBeLessThan(level(hiss) - 35);
  // The first milliseconds of a word are whole.
  expect(level(gated!, 3 * RATE, 3 * RATE + 480)).toBeCloseTo(level(words, 3 * RATE, 3 * RATE + 480), 0);
  // Of the pause of 2 s, the hold takes 0.1, the detector's fall some hundredths, and the 5 ms it
  // runs ahead a little more.
  expect(job.msg).toMatch(/^Gate at −\d+ dB, quiet for 0:01\.8\d\d$/);

  // The tone crosses the threshold within the 5 ms the detector runs ahead, so not even its first
  // samples count as closed.
  await noiseGate([tone(1, 500, RATE)], RATE, { thr: -40, reduce: 40, hold: 100 }, undefined, job);
  expect(job.msg).toBe('Nothing quiet enough to close the gate');
});

test('the mix of one channel is the channel itself', () => {
  const only = noise(0.01);
  // The very same array is expected, not a copy, so writing into such a mix would change the
  // channel.
  expect(mixToMono([only])).toBe(only);
});
