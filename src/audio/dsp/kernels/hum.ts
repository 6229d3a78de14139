/** The hum of the mains: found where it is alone, and cut out so narrowly that voices keep their notes. */
import { median, quantile } from '../../../shell';
import { biquad, biquadCoeffs } from '../basics/filters';
import type { Channels } from '../types';

/** How much stronger than its surroundings the hum must be. */
const CLEAR = 6;
/** What counts as the surroundings of each overtone, in Hz from it. */
const BESIDE = 4;
/** The overtones that are listened for, the hum itself included. */
const HEARD = [1, 2, 3];

/** How much of a recording is listened to, and the stretches of it that are compared. */
export const HUM_SECONDS = 30;
const STRETCH_SECONDS = 0.5;
/** No fraction of a beat, or each stretch might hold the same drum. */
const STEP_SECONDS = 0.13;
/** Hum is always there, voices and notes come and go: the quietest tenth of the stretches tells them apart. */
const QUIETEST = 0.1;

/** The power of one frequency (Goertzel). */
function powerAt(x: Float32Array, frequency: number, rate: number): number {
  const coefficient = 2 * Math.cos((2 * Math.PI * frequency) / rate);
  let s1 = 0;
  let s2 = 0;
  for (let i = 0; i < x.length; i++) {
    const s = x[i]! + coefficient * s1 - s2;
    s2 = s1;
    s1 = s;
  }
  return s1 * s1 + s2 * s2 - coefficient * s1 * s2;
}

/** Faded at both ends, so that loud frequencies don't spread over their neighbours. */
function faded(x: Float32Array): Float32Array {
  return x.map((value, i) => value * (0.5 - 0.5 * Math.cos((2 * Math.PI * (i + 0.5)) / x.length)));
}

function stretchesOf(x: Float32Array, rate: number): Float32Array[] {
  const size = Math.min(x.length, Math.round(STRETCH_SECONDS * rate));
  const step = Math.max(1, Math.round(STEP_SECONDS * rate));
  const count = size > 0 ? Math.floor((x.length - size) / step) + 1 : 0;
  return (
    Array.from({ length: count }, (_, k) => x.subarray(k * step, k * step + size))
      // Digital silence has no hum, though the rest of the recording may.
      .filter((stretch) => stretch.some((value) => Math.abs(value) > 1e-5))
      .map(faded)
  );
}

/** The hum and its first two overtones against what lies beside them. */
function clearness(stretches: readonly Float32Array[], mains: number, rate: number): number {
  /** So much is there even when it is quietest. */
  const lasting = (off: number) =>
    HEARD.reduce((sum, k) => {
      const powers = stretches.map((stretch) => powerAt(stretch, k * mains + off, rate));
      return sum + (quantile(powers, QUIETEST) || 0);
    }, 0);
  return lasting(0) / ((lasting(BESIDE) + lasting(-BESIDE)) / 2 + 1e-12);
}

/** Mains never run at exactly their frequency: how far to look, and in which steps, in Hz. */
const OFF = 0.2;
const STEP = 0.02;
/** Bass notes this near may last as long as hum does. */
const NOTES = [1, 1.25, 1.5, 1.75, 2, 2.25, 2.5].flatMap((off) => [-off, off]);
/** How strong the hum must be against the strongest of them. */
const OVER_NOTES = 0.6;

/** What the mains ran at when this was recorded, and how much stronger they are than any note of music beside them. */
function exactHum(x: Float32Array, mains: number, rate: number): { hum: number; overNotes: number } {
  const part = faded(x);
  const power = (hum: number) => HEARD.reduce((sum, k) => sum + powerAt(part, k * hum, rate), 0);
  const steps = Math.round((2 * OFF) / STEP);
  const powers = Array.from({ length: steps + 1 }, (_, i) => power(mains - OFF + i * STEP));
  const strongest = Math.max(...powers);
  const at = powers.indexOf(strongest);
  const [before = strongest, after = strongest] = [powers[at - 1], powers[at + 1]];
  // It lies between two steps, on the side that is stronger.
  const beside = (after - before) / (2 * (2 * strongest - before - after));
  return {
    hum: mains - OFF + (at + beside) * STEP,
    overNotes: strongest / Math.max(...NOTES.map((off) => power(mains + off))),
  };
}

/** 50, 60, or 0 when there is none; judged by the first channel's first half minute. */
export function detectHum(ch: Channels, rate: number): 50 | 60 | 0 {
  const x = (ch[0] ?? new Float32Array(0)).subarray(0, HUM_SECONDS * rate);
  const stretches = stretchesOf(x, rate);
  const at50 = clearness(stretches, 50, rate);
  const at60 = clearness(stretches, 60, rate);
  if (Math.max(at50, at60) <= CLEAR) return 0;
  const mains = at60 > at50 ? 60 : 50;
  return exactHum(x, mains, rate).overNotes > OVER_NOTES ? mains : 0;
}

/** Samples per second that are enough to hear the hum in, so that hours are listened to quickly. */
const LOW_RATE = 1000;
/** The mains hardly change within so many seconds. */
const PIECE_SECONDS = 10;
/** In a few of these pieces, something else may be taken for them. */
const MOST = 0.8;
/** Words are longer, and so are the pauses between them. */
const MOMENT_SECONDS = 0.2;

/** Equally loud at any moment, so that the words don't drown the hum in the pauses between them. */
function evened(x: Float32Array, rate: number): Float32Array {
  const size = Math.round(MOMENT_SECONDS * rate);
  const even = new Float32Array(x.length);
  for (let from = 0; from < x.length; from += size) {
    const moment = x.subarray(from, from + size);
    const loudness = Math.sqrt(moment.reduce((sum, value) => sum + value * value, 0) / moment.length);
    for (let i = 0; i < moment.length; i++) even[from + i] = moment[i]! / (loudness + 1e-6);
  }
  return even;
}

/** In Hz. */
interface Mains {
  /** What they ran at over all of a channel. */
  hum: number;
  /** How far they have wandered from that. */
  off: number;
}

/** The hum may begin late, and can't be heard everywhere. */
function mainsOf(x: Float32Array, mains: number, rate: number): Mains {
  const step = Math.max(1, Math.floor(rate / LOW_RATE));
  const low = new Float32Array(Math.floor(x.length / step));
  for (let i = 0; i < low.length; i++) {
    let sum = 0;
    for (let k = i * step; k < (i + 1) * step; k++) sum += x[k]!;
    low[i] = sum / step;
  }
  const lowRate = rate / step;
  const even = evened(low, lowRate);
  const size = Math.round(PIECE_SECONDS * lowRate);
  const found = Array.from({ length: Math.max(1, Math.floor(low.length / size)) }, (_, i) =>
    exactHum(even.subarray(i * size, (i + 1) * size), mains, lowRate),
  ).flatMap(({ hum, overNotes }) => (overNotes > CLEAR ? [hum] : []));
  const hum = median(found) || mains;
  const offs = found.map((one) => Math.abs(one - hum));
  return { hum, off: quantile(offs, MOST) || 0 };
}

/** The width of a notch in Hz, for mains that don't wander. */
const WIDTH = 1.5;
/** Of hum that is as far off as they wander, a tenth is left by a notch so many times wider. */
const REACH = 20;
/** So narrow a filter takes this many seconds until the hum is gone. */
const SETTLE_SECONDS = 1;

/** Takes out the hum and its overtones. */
export function notchHum(ch: Channels, rate: number, mains: number, harmonics: number): Channels {
  const notch = (x: Float32Array, { hum, off }: Mains) => {
    let clean = x;
    for (let k = 1; k <= harmonics && k * hum <= rate / 2 - 50; k++) {
      const width = Math.max(WIDTH, REACH * k * off);
      clean = biquad(clean, ...biquadCoeffs('notch', k * hum, (k * hum) / width, rate));
    }
    return clean;
  };
  const settle = Math.round(SETTLE_SECONDS * rate);
  return ch.map((channel) => {
    const found = mainsOf(channel, mains, rate);
    const clean = notch(channel, found);
    // The beginning is filtered from behind, so that the hum is gone there too.
    const start = notch(channel.slice(0, 2 * settle).reverse(), found).reverse();
    const overlap = Math.min(settle, start.length);
    for (let i = 0; i < overlap; i++) {
      const share = i / overlap;
      clean[i] = share * clean[i]! + (1 - share) * start[i]!;
    }
    return clean;
  });
}
