/*
 * Synthetic drums, chords and melodies with known answers check the tempo, key and pitch
 * detection. Tempo runs in two steps, as the onset envelope and its frame rate feed the estimate,
 * with the bass envelope as an optional third input. Key and pitch are read straight from the
 * samples. Tolerances are set in terms of what is heard, such as drift over a song or cents.
 */
import { expect, test } from 'vitest';
import { fftKit } from '../basics/fft';
import { mixed, noise, tone } from '../basics/test-tones';
import { detectKey } from './key';
import { detectPitch } from './pitch';
import { trackPitch } from './pitch-track';
import { estimateTempo, onsetEnvelope } from './tempo';

const RATE = 44_100;

/** A drum on every beat and a quiet tick between, after a lead-in. */
function drums(bpm: number, first: number, seconds = 20): Float32Array {
  const song = new Float32Array(seconds * RATE);
  const thud = mixed(tone(0.08, 70, RATE, 0.8), noise(0.08, RATE, 0.1)).map(
    (sample, i) => sample * Math.exp(-i / 900),
  );
  const tick = noise(0.02, RATE, 0.01).map((sample, i) => sample * Math.exp(-i / 200));
  for (let beat = 0; ; beat += 0.5) {
    const at = Math.round((first + (beat * 60) / bpm) * RATE);
    // This is the loop's way out: it stops before a whole thud would run past the end, where `set`
    // would throw.
    if (at + thud.length > song.length) return song;
    song.set(beat % 1 === 0 ? thud : tick, at);
  }
}

test.each([
  [120, 0.25],
  [93.5, 0.1],
  [140, 0.3],
  [75, 0.5],
  [84.4, 0.2],
])('%d beats a minute from %d s on', (bpm, first) => {
  const { env, fps } = onsetEnvelope(drums(bpm, first), RATE, fftKit);
  const found = estimateTempo(env, fps)!;
  // After four minutes the grid still lies on the beat.
  expect(Math.abs(found.bpm / bpm - 1) * 240).toBeLessThan(0.05);
  const period = 60 / bpm;
  // The first frame that holds a beat begins a little before it.
  const off = (found.beat0 - first + 10 * period) % period;
  // The offset wraps around the beat, so a beat found 0.01 s early at 120 beats a minute gives
  // 0.49 of 0.5 s. Taking the shorter way round makes that 0.01 again.
  expect(Math.min(off, period - off)).toBeLessThan(0.04);
});

test('the beat is where the bass drum is, though hats are stronger between', () => {
  const song = new Float32Array(20 * RATE);
  // The kick swells over 900 samples, about 20 ms, while the hat starts at full strength. That
  // makes the hat's onset the sharper one.
  const kick = tone(0.12, 60, RATE, 0.5).map((sample, i) => sample * Math.min(1, i / 900));
  const hat = noise(0.05, RATE, 0.5).map((sample, i) => sample * Math.exp(-i / 400));
  for (let at = 0; at < 38; at++) {
    song.set(kick, at * 0.5 * RATE);
    song.set(hat, (at * 0.5 + 0.25) * RATE);
  }
  const { env, fps, bass } = onsetEnvelope(song, RATE, fftKit);
  // Kicks are 0.5 s apart, so this is 1 on a kick and -1 on a hat, a quarter second later. Without
  // the bass envelope the estimate is expected to land on the hats.
  const onBeat = (beat0: number) => Math.cos(4 * Math.PI * beat0);
  expect(onBeat(estimateTempo(env, fps)!.beat0)).toBeLessThan(-0.8);
  expect(onBeat(estimateTempo(env, fps, bass)!.beat0)).toBeGreaterThan(0.8);
});

test('less than four seconds tell no tempo', () => {
  const { env, fps } = onsetEnvelope(drums(120, 0, 3), RATE, fftKit);
  expect(estimateTempo(env, fps)).toBeNull();
});

const chord = (...midi: number[]) =>
  mixed(...midi.map((note) => tone(1, 440 * 2 ** ((note - 69) / 12), RATE, 0.2)));
const song = (...chords: Float32Array[]) => Float32Array.from(chords.flatMap((part) => [...part]));

// The first three songs play the tonic, fourth, fifth and tonic chords of their key. The last is
// silence: its likeness to each key is 0, and since a later key must be strictly better, C major,
// tried first, stays.
test.each([
  ['C major', '8B', song(chord(60, 64, 67), chord(65, 69, 72), chord(67, 71, 74), chord(60, 64, 67))],
  ['A minor', '8A', song(chord(57, 60, 64), chord(62, 65, 69), chord(64, 68, 71), chord(57, 60, 64))],
  ['E♭ major', '5B', song(chord(63, 67, 70), chord(68, 72, 75), chord(70, 74, 77), chord(63, 67, 70))],
  ['C major', '8B', new Float32Array(RATE)],
])('a song in %s (%s)', (name, camelot, sound) => {
  expect(detectKey(sound, RATE, fftKit)).toMatchObject({ name, camelot });
});

test.each([82.41, 110, 196, 441, 1318.5])('the tuner hears %d Hz', (frequency) => {
  const found = detectPitch(tone(4096 / RATE, frequency), RATE)!;
  // The error is in cents, 100 to a semitone, so the same limit suits low and high notes. Three
  // cents at 441 Hz are about 0.76 Hz.
  expect(Math.abs(1200 * Math.log2(found.freq / frequency))).toBeLessThan(3);
  expect(found.clarity).toBeGreaterThan(0.9);
});

test('the tuner hears the low string whose second partial is by far the loudest', () => {
  const string = mixed(tone(4096 / RATE, 82.41, RATE, 0.05), tone(4096 / RATE, 164.82, RATE, 0.4));
  // Zero digits allow an error below 0.5 Hz, so an answer an octave up, at 164.82 Hz, fails.
  expect(detectPitch(string, RATE)!.freq).toBeCloseTo(82.41, 0);
});

test('the tuner hears nothing in noise or near silence', () => {
  expect(detectPitch(noise(4096 / RATE), RATE)).toBeNull();
  expect(detectPitch(tone(4096 / RATE, 440, RATE, 0.005), RATE)).toBeNull();
});

test('a melody is followed frame by frame, with rests', () => {
  const melody = song(tone(0.5, 220), new Float32Array(0.5 * RATE), tone(0.5, 330));
  const { f0, hop } = trackPitch(melody, RATE);
  expect(hop).toBe(0.01);
  // At 10 ms a frame, these lie at 0.2, 0.7 and 1.2 s, well inside the first note, the rest and
  // the second note, away from the changes.
  for (const [frame, pitch] of [
    [20, 220],
    [70, 0],
    [120, 330],
  ] as const) {
    expect(Math.abs(f0[frame]! - pitch)).toBeLessThan(1);
  }
  expect(trackPitch(tone(0.05, 220), RATE).f0).toHaveLength(0);
});
