/** What ears make of a single note: how far it is off its pitch, and how loud it is. For recording, and to test that. */
import { kWeight, lufsOf } from '../src/audio/dsp/basics/loudness';
import { midiToHz } from '../src/audio/dsp/synth/voice-parts';

/** Partials that are this much softer than the strongest one (20 dB) say nothing of the pitch. */
const FAINT = 0.01;
/** What falls by so many dB in half a second is over soon. */
const SHORT = 12;

/** One partial, over a second: how far it is off in cents, and its energy. */
function partial(
  x: Float32Array,
  rate: number,
  pitch: number,
  number: number,
  begin: number,
): { cents: number; energy: number } {
  const first = midiToHz(pitch);
  const frequency = number * first;
  // Beside a tone of the right pitch, the partial's phase turns as far as it is off.
  const length = Math.min(x.length, Math.round(1.2 * rate));
  const re = new Float64Array(length);
  const im = new Float64Array(length);
  for (let i = 0; i < length; i++) {
    const angle = (2 * Math.PI * frequency * i) / rate;
    re[i] = x[i]! * Math.cos(angle);
    im[i] = -x[i]! * Math.sin(angle);
  }
  // So long that the neighbours cancel out.
  const size = Math.round(rate * Math.max(4 / first, 0.03));
  const window = Float64Array.from({ length: size }, (_, i) => 1 - Math.cos((2 * Math.PI * (i + 0.5)) / size));
  const around = (part: Float64Array, from: number) => {
    let sum = 0;
    for (let i = 0; i < size; i++) sum += window[i]! * part[from + i]!;
    return sum;
  };
  const later = Math.max(1, Math.round(rate / (2 * frequency)));
  let [cos, sin, energy] = [0, 0, 0];
  for (let at = Math.round(begin * rate); at < length - size - later; at += Math.round(0.01 * rate)) {
    const [a, b, c, d] = [around(re, at), around(im, at), around(re, at + later), around(im, at + later)];
    cos += a * c + b * d;
    sin += a * d - b * c;
    energy += a * a + b * b;
  }
  const turned = (Math.atan2(sin, cos) * rate) / later / (2 * Math.PI);
  return { cents: 1200 * Math.log2(1 + turned / frequency), energy };
}

/** From there on a wrong note lies outside of what is looked at around the right one: C6. */
const HIGH = 84;
const AROUND = [0, -0.25, 0.25, -0.5, 0.5, -0.75, 0.75, -1, 1];

/** The loudness in the first and in the second half second after the note began, in LUFS. */
export function heardLevels(x: Float32Array, rate: number): [first: number, second: number] {
  const weighted = kWeight(x, rate);
  const half = (from: number) => {
    const part = weighted.subarray(from * rate, (from + 0.5) * rate);
    return lufsOf(part.reduce((sum, value) => sum + value * value, 0) / (rate / 2) + 1e-12);
  };
  return [half(0), half(0.5)];
}

/**
 * How far a note is off, in cents. Strings that were struck or plucked, which die away, have upper partials that are
 * sharp: with them, the note would seem higher than it is. All others are told better by more of them.
 */
export function heardDetuning(x: Float32Array, rate: number, pitch: number): number {
  const [first, second] = heardLevels(x, rate);
  const isStruck = second < first - 2;
  // A string's pitch settles after it was plucked, if it sounds that long.
  const begin = isStruck && second > first - SHORT ? 0.25 : 0.05;
  const partialsAt = (semitones: number) =>
    [1, 2, 3, 4].map((number) => {
      const { cents, energy } = partial(x, rate, pitch + semitones, number, begin);
      return { cents: cents + 100 * semitones, energy };
    });
  const partials = (pitch < HIGH ? [0] : AROUND)
    .map(partialsAt)
    .reduce((best, one) => (one[0]!.energy > 2 * best[0]!.energy ? one : best));
  const strongest = Math.max(...partials.map(({ energy }) => energy));
  const heard = partials.filter(({ energy }) => energy > FAINT * strongest).slice(0, isStruck ? 2 : 4);
  return heard.reduce((sum, { cents }) => sum + cents, 0) / heard.length;
}
