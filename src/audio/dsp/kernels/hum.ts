import { filterBiquad } from '../basics/filters';
import type { Channels } from '../types';

/** How much stronger than its surroundings the hum must be. */
const CLEAR = 6;
/** Mains never run at exactly their frequency: how far to look, and in which steps, in Hz. */
const OFF = 0.2;
const STEP = 0.02;

/** How much of a recording is listened to. */
export const HUM_SECONDS = 30;

/** What counts as the surroundings of each overtone, in Hz from it. */
const BESIDE = [-4.2, -4, -3.8, 3.8, 4, 4.2];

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

/** The hum and its first two overtones against what lies beside them. */
function clearness(x: Float32Array, mains: number, rate: number): number {
  let strongest = 0;
  for (let hum = mains - OFF; hum < mains + OFF + STEP / 2; hum += STEP) {
    let power = 0;
    for (let k = 1; k <= 3; k++) power += powerAt(x, k * hum, rate);
    strongest = Math.max(strongest, power);
  }
  let around = 0;
  for (let k = 1; k <= 3; k++) {
    for (const beside of BESIDE) around += powerAt(x, k * mains + beside, rate) / BESIDE.length;
  }
  return strongest / (around + 1e-12);
}

/** 50, 60, or 0 when there is none; judged by the first channel's first half minute. */
export function detectHum([first]: Channels, rate: number): 50 | 60 | 0 {
  const x = (first ?? new Float32Array(0)).subarray(0, HUM_SECONDS * rate);
  const at50 = clearness(x, 50, rate);
  const at60 = clearness(x, 60, rate);
  if (Math.max(at50, at60) <= CLEAR) return 0;
  return at60 > at50 ? 60 : 50;
}

/** Takes out the hum and its overtones. */
export function notchHum(ch: Channels, rate: number, hum: number, harmonics: number): Channels {
  return ch.map((channel) => {
    let clean = channel;
    for (let k = 1; k <= harmonics && k * hum <= rate / 2 - 50; k++) {
      clean = filterBiquad(clean, 'notch', k * hum, k === 1 ? 18 : 12 + 2 * k, rate);
    }
    return clean;
  });
}
