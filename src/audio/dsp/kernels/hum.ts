/** The hum of the mains: found where it is alone, and cut out so narrowly that voices keep their notes. */
import { quantile } from '../../../shell';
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

/** What the mains ran at when these pieces were recorded, and whether it was more than a note of music. */
function exactHum(
  pieces: readonly Float32Array[],
  mains: number,
  rate: number,
): { hum: number; isAlone(): boolean } {
  const parts = pieces.map(faded);
  const power = (hum: number) =>
    parts.reduce((all, part) => HEARD.reduce((sum, k) => sum + powerAt(part, k * hum, rate), all), 0);
  let hum = mains;
  let strongest = 0;
  for (let near = mains - OFF; near < mains + OFF + STEP / 2; near += STEP) {
    const found = power(near);
    if (found > strongest) {
      strongest = found;
      hum = near;
    }
  }
  return { hum, isAlone: () => NOTES.every((off) => strongest > OVER_NOTES * power(mains + off)) };
}

/** 50, 60, or 0 when there is none; judged by the first channel's first half minute. */
export function detectHum(ch: Channels, rate: number): 50 | 60 | 0 {
  const x = (ch[0] ?? new Float32Array(0)).subarray(0, HUM_SECONDS * rate);
  const stretches = stretchesOf(x, rate);
  const at50 = clearness(stretches, 50, rate);
  const at60 = clearness(stretches, 60, rate);
  if (Math.max(at50, at60) <= CLEAR) return 0;
  const mains = at60 > at50 ? 60 : 50;
  return exactHum([x], mains, rate).isAlone() ? mains : 0;
}

/** Samples per second that are enough to hear the hum in, so that hours are listened to quickly. */
const LOW_RATE = 1000;

/** What the mains ran at over all of a channel: they wander, and the hum may begin late. */
function humOf(x: Float32Array, mains: number, rate: number): number {
  const step = Math.max(1, Math.floor(rate / LOW_RATE));
  const low = new Float32Array(Math.floor(x.length / step));
  for (let i = 0; i < low.length; i++) {
    let sum = 0;
    for (let k = i * step; k < (i + 1) * step; k++) sum += x[k]!;
    low[i] = sum / step;
  }
  const lowRate = rate / step;
  const size = Math.round(HUM_SECONDS * lowRate);
  const pieces = Array.from({ length: Math.ceil(low.length / size) }, (_, i) =>
    low.subarray(i * size, (i + 1) * size),
  );
  const { hum, isAlone } = exactHum(pieces, mains, lowRate);
  return isAlone() ? hum : mains;
}

/** The width of the first notch in Hz. Those of the overtones grow with them, as far as they wander. */
const WIDTH = 1.5;
/** So narrow a filter takes this many seconds until the hum is gone. */
const SETTLE_SECONDS = 1;

/** Takes out the hum and its overtones. */
export function notchHum(ch: Channels, rate: number, mains: number, harmonics: number): Channels {
  const notch = (x: Float32Array, hum: number) => {
    let clean = x;
    for (let k = 1; k <= harmonics && k * hum <= rate / 2 - 50; k++) {
      clean = biquad(clean, ...biquadCoeffs('notch', k * hum, hum / WIDTH, rate));
    }
    return clean;
  };
  const settle = Math.round(SETTLE_SECONDS * rate);
  return ch.map((channel) => {
    const hum = humOf(channel, mains, rate);
    const clean = notch(channel, hum);
    // The beginning is filtered from behind, so that the hum is gone there too.
    const start = notch(channel.slice(0, 2 * settle).reverse(), hum).reverse();
    const overlap = Math.min(settle, start.length);
    for (let i = 0; i < overlap; i++) {
      const share = i / overlap;
      clean[i] = share * clean[i]! + (1 - share) * start[i]!;
    }
    return clean;
  });
}
