/** A little plucked tune over soft noise, for people who have no recording at hand. The same on every run. */
import { repeatableRandom } from '../../shell';
import type { PlanarAudio } from '../dsp';

const RATE = 44_100;
const SECONDS = 12;
const NOTE_SECONDS = 1.7;
/**
 * In samples: 40 at this rate are about 0.9 ms.
 */
const ATTACK = 40;

const NOTES = {
  E4: 329.63,
  G4: 392,
  A4: 440,
  B4: 493.88,
  C5: 523.25,
  D5: 587.33,
  E5: 659.25,
  G5: 783.99,
} as const;

/** When, which note, and where between left (-1) and right (1). */
const TUNE: readonly (readonly [at: number, note: keyof typeof NOTES, pan: number])[] = [
  [0.25, 'E4', -0.4],
  [0.65, 'G4', -0.2],
  [1.05, 'B4', 0],
  [1.45, 'E5', 0.3],
  [2.05, 'D5', 0.2],
  [2.45, 'B4', 0],
  [2.85, 'G4', -0.2],
  [3.25, 'A4', -0.1],
  [5.6, 'C5', 0.2],
  [6, 'E5', 0.35],
  [6.4, 'G5', 0.4],
  [6.8, 'E5', 0.2],
  [7.4, 'D5', 0],
  [7.8, 'B4', -0.2],
  [8.3, 'G4', -0.35],
  [10.1, 'E4', -0.5],
  [10.12, 'G4', -0.15],
  [10.14, 'B4', 0.15],
  [10.16, 'E5', 0.5],
];

/** A string: noise that runs in a loop and loses its edges there. */
function pluck(noise: () => number, frequency: number, length: number): Float64Array {
  // The loop's length sets the pitch, in whole samples: E4 gives 44100 / 329.63 = 133.8, so 134,
  // which sounds at about 329.1 Hz.
  const period = Math.max(2, Math.round(RATE / frequency));
  const string = Float64Array.from({ length: period }, noise);
  const sound = new Float64Array(length);
  for (let step = 0; step < length; step++) {
    const at = step % period;
    const value = string[at]!;
    // The ramp keeps the note from starting with a click. It shapes only the output; the string
    // keeps its full value.
    sound[step] = value * Math.min(1, step / ATTACK);
    // The mean with the next value is read one period later, so high tones fade faster than low
    // ones. The factor just below 1 makes the whole note die away.
    string[at] = 0.5 * (value + string[(at + 1) % period]!) * 0.9965;
  }
  return sound;
}

export function makeExampleClip(): PlanarAudio {
  const length = SECONDS * RATE;
  const left = new Float32Array(length);
  const right = new Float32Array(length);
  // The hiss and all notes draw from this one sequence, so a change in the order or number of
  // draws alters everything after it.
  const chance = repeatableRandom(12_345);
  const noise = () => chance() * 2 - 1;
  let soft = 0;
  for (let i = 0; i < length; i++) {
    const hiss = noise();
    // A slow running mean of the hiss, which leaves a deep rumble to mix in.
    soft = 0.985 * soft + 0.015 * hiss;
    left[i] = hiss * 0.0019 + soft * 0.012;
    right[i] = left[i]! * 0.85 + noise() * 0.0009;
  }
  for (const [at, note, pan] of TUNE) {
    const start = Math.round(at * RATE);
    // A note ends with the clip at the latest. It must start before the clip's end, since a
    // negative length would throw.
    const sound = pluck(noise, NOTES[note], Math.min(Math.round(RATE * NOTE_SECONDS), length - start));
    // Panning only lowers the far side: 0.5 gives 0.15 left and 0.3 right, and 0 gives 0.3 on
    // both.
    const toLeft = 0.3 * (1 - Math.max(0, pan));
    const toRight = 0.3 * (1 + Math.min(0, pan));
    for (const [i, value] of sound.entries()) {
      // Added to what is there, because notes last 1.7 s and overlap.
      left[start + i] = left[start + i]! + value * toLeft;
      right[start + i] = right[start + i]! + value * toRight;
    }
  }
  return { ch: [left, right], sr: RATE };
}
