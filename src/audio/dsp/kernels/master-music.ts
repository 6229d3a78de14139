/** The last step of music that was put together from single voices: as records sound, also on a phone. */
import { toStereo } from '../basics/channels';
import { filterBiquad } from '../basics/filters';
import { kWeight } from '../basics/loudness';
import type { Channels } from '../types';
import { limitPeaks, normalizeLoudness } from './limiter';

/** Speakers of phones play hardly anything below, in Hz. */
const PHONE_FROM = 400;
/** What music may lose on them, in LU. Records lose 2 to 5. */
const MOST_LOST = 5;
/** What gives way to that lies below, in Hz; so much of it stays at the least. */
const BASS_TO = 800;
const LEAST_BASS = 0.04;

/** How loud the sides are against the middle, in dB. On records that is -9 to -18. */
const SIDES = -14;
/** They get what the middle was so many seconds before, without its bass, in Hz. */
const SIDES_LATER = 0.0117;
const SIDES_FROM = 300;

const LOUDNESS = -17;
/** As players make them, in dB. */
const HIGHEST_PEAK = -1;

const energy = (a: Float32Array, b = a) => a.reduce((sum, value, i) => sum + value * b[i]!, 0);

/** How much of the bass may stay, from 1 down, for a small speaker to play enough of the music. */
function bassThatFits(ch: Channels, bass: Channels, rate: number): number {
  const measures = (hear: (x: Float32Array) => Float32Array) => {
    const [all, low] = [ch, bass].map((sound) => sound.map((x) => kWeight(hear(x), rate)));
    const sums = all!.map((x, c) => [energy(x), energy(x, low![c]), energy(low![c]!)] as const);
    // With less of the bass, which was a part of it.
    return (less: number) => sums.reduce((sum, [a, b, c]) => sum + a - 2 * less * b + less * less * c, 0);
  };
  const whole = measures((x) => x);
  const onPhone = measures((x) => filterBiquad(x, 'hp', PHONE_FROM, Math.SQRT1_2, rate));
  let kept = 1;
  while (kept > LEAST_BASS && 10 * Math.log10(whole(1 - kept) / onPhone(1 - kept)) > MOST_LOST) kept *= 0.95;
  return kept;
}

/** Wider, where it is narrow. Both sides together are what they were, so nothing is lost in mono. */
function widen([left, right]: readonly [Float32Array, Float32Array], rate: number): Channels {
  const middle = left.map((x, i) => (x + right[i]!) / 2);
  const side = left.map((x, i) => (x - right[i]!) / 2);
  const missing = 10 ** (SIDES / 10) * energy(middle) - energy(side);
  if (missing <= 0) return [left, right];
  const room = filterBiquad(middle, 'hp', SIDES_FROM, Math.SQRT1_2, rate);
  const later = Math.round(SIDES_LATER * rate);
  const level = Math.sqrt(missing / Math.max(1e-9, energy(room)));
  const added = room.map((_, i) => (i < later ? 0 : level * room[i - later]!));
  return [left.map((x, i) => x + added[i]!), right.map((x, i) => x - added[i]!)];
}

/** Lets a small speaker play enough of the music, gives it width, and makes it as loud as all other. */
export function masterMusic(ch: Channels, rate: number): Channels {
  const bass = ch.map((x) => filterBiquad(x, 'lp', BASS_TO, 0.5, rate));
  const less = 1 - bassThatFits(ch, bass, rate);
  const clear = ch.map((x, c) => x.map((value, i) => value - less * bass[c]![i]!));
  const wide = widen(toStereo(clear) as [Float32Array, Float32Array], rate);
  const even = normalizeLoudness(wide, rate, LOUDNESS) ?? wide;
  return limitPeaks(even, rate, HIGHEST_PEAK, 1, 'between samples');
}
