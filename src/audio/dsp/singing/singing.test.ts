/*
 * Tests pitch tools on made-up input whose right answers are known beforehand. Segmenting,
 * retuning and key finding get pitch curves in Hz per frame, while tracking and shifting get a
 * synthetic voice as samples. Shifted sound is measured by the tracker again, so that test relies
 * on both.
 */
import { describe, expect, it } from 'vitest';
import { noise, tone } from '../basics/test-tones';
import { segmentNotes } from './notes';
import { psolaShift } from './psola';
import { retuneCurve, SCALE_STEPS } from './retune';
import { keyOfNotes } from './sung-key';
import { looksLikeSong, trackVocalPitch } from './vocal-pitch';

const RATE = 44_100;
const hz = (midi: number) => 440 * 2 ** ((midi - 69) / 12);
const sung = (midi: number, frames: number) => Array<number>(frames).fill(hz(midi));
const rest = (frames: number) => Array<number>(frames).fill(0);

/** A voice: a buzz with many overtones, softened upwards. */
function voice(seconds: number, pitch: (t: number) => number): Float32Array {
  // Summed step by step, so the wave stays unbroken where the pitch changes.
  let phase = 0;
  return Float32Array.from({ length: Math.round(seconds * RATE) }, (_, i) => {
    phase += (2 * Math.PI * pitch(i / RATE)) / RATE;
    let sum = 0;
    for (let k = 1; k <= 12; k++) sum += Math.sin(k * phase) / k ** 1.3;
    return 0.25 * sum;
  });
}

/**
 * Median of the pitched frames, or 0 without any. The filter copies, so the sort leaves the
 * tracked curve alone.
 */
const heard = (x: Float32Array) => {
  const pitches = trackVocalPitch(x, RATE).f0.filter((pitch) => pitch > 0);
  return pitches.sort()[pitches.length >> 1] ?? 0;
};

describe('sung notes', () => {
  it('splits where the pitch stays elsewhere, and joins what is too short', () => {
    const { notes } = segmentNotes([
      ...sung(60, 50),
      ...sung(64, 50),
      ...rest(20),
      ...sung(67.3, 30),
      ...rest(5),
      ...sung(50, 4),
    ]);
    // The last four frames, at 50, are too short to become a note.
    expect(notes.map(({ t }) => t)).toEqual([60, 64, 67]);
    expect(notes[2]!.c).toBeCloseTo(67.3, 5);
    expect(Math.abs(notes[1]!.k0 - 50)).toBeLessThan(12);
  });

  it('moves each note to the scale, at once or gliding', () => {
    const f0 = [...sung(60.4, 100), ...rest(10), ...sung(61.2, 100)];
    const how = { speed: 0, keep: 0, str: 100 };
    const hard = retuneCurve(f0, 0.01, 0, SCALE_STEPS.major, how);
    // 60.4 falls to 60; 61.2 rises to 62, since C major lacks 61 and 60 is farther away.
    expect(hard.shift[50]).toBeCloseTo(-0.4, 5);
    expect(hard.shift[150]).toBeCloseTo(0.8, 5);
    expect(hard).toMatchObject({ notes: 2, changed: 1 });
    // Mean size of the shifts in cents: (0.4 + 0.8) / 2 = 0.6 semitones.
    expect(hard.avg).toBeCloseTo(60, 5);
    const soft = retuneCurve(f0, 0.01, 0, SCALE_STEPS.major, { ...how, speed: 200 });
    expect(Math.abs(soft.shift[2]!)).toBeLessThan(0.1);
    expect(soft.shift[99]).toBeCloseTo(-0.4, 1);
  });
});

describe('the key of a melody', () => {
  it.each([
    ['F major', 'Happy birthday', '60 60 62 60 65 64 60 60 62 60 67 65 60 60 72 69 65 64 62 70 70 69 65 67 65'],
    ['C major', 'Jingle bells', '64 64 64 64 64 64 64 67 60 62 64 65 65 65 65 65 64 64 64 64 62 62 64 62 67'],
    ['A minor', 'God rest ye', '57 57 64 64 62 60 59 57 55 57 59 60 62 64 57 57 64 64 62 60 59 57 55 57'],
  ])('has every note that is sung: %s, %s', (name, _, melody) => {
    // Nobody sings quite in tune.
    const f0 = melody
      .split(' ')
      .flatMap((note, i) => [...sung(Number(note) + 0.3 * (-1) ** i, 40), ...rest(5)]);
    // Offsets of 0.3 still round to the right note. In the first melody C major lacks only 70,
    // sung 2 times in 25, so its scale earns about 2 × 23 / 25 = 1.84 against F major's full 2.
    expect(keyOfNotes(segmentNotes(f0).notes).name).toBe(name);
  });
});

describe('a voice', () => {
  it('has its pitch heard, alone or with music', () => {
    const alone = voice(1.5, () => 220);
    expect(heard(alone)).toBeCloseTo(220, 0);
    // About 150 frames, enough to pass the minimum counts in looksLikeSong.
    expect(looksLikeSong(trackVocalPitch(alone, RATE), alone, RATE)).toBe(false);
    const drums = noise(1.5, RATE, 0.6);
    const song = alone.map((value, i) => value + drums[i]!);
    expect(looksLikeSong(trackVocalPitch(song, RATE), song, RATE)).toBe(true);
  });

  it('is moved in pitch, and in nothing else', () => {
    const x = voice(1.5, () => 200);
    const { f0, hop } = trackVocalPitch(x, RATE);
    const second = tone(1.5, 100);
    const [moved, other] = psolaShift([x, second], RATE, x, { f0, hop, shift: f0.map(() => 3) });
    expect(moved).toHaveLength(x.length);
    expect(other).toHaveLength(x.length);
    // Three semitones above 200 Hz is about 237.8 Hz; a precision of -0.5 allows some 1.6 Hz
    // either way.
    expect(heard(moved!)).toBeCloseTo(200 * 2 ** (3 / 12), -0.5);
    const [same] = psolaShift([x], RATE, x, { f0, hop, shift: f0.map(() => 0) });
    const off = same!.subarray(5000, 60_000).map((value, i) => Math.abs(value - x[5000 + i]!));
    expect(Math.max(...off)).toBeLessThan(0.06);
  });
});
