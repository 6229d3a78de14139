/** Where a song is sung, and what to do with the parts that are only music. */
import { median, quantile } from '../../../shell';
import type { SampleRange } from '../types';

const median9 = (scores: Float64Array) =>
  scores.map((_, i) => median(scores.subarray(Math.max(0, i - 4), i + 5)));

/** Runs of the same value, as [from, to). */
function runsOf(activity: Uint8Array, value: 0 | 1): [from: number, to: number][] {
  const runs: [number, number][] = [];
  for (let i = 0; i < activity.length; i++) {
    if (activity[i] !== value) continue;
    const from = i;
    while (i < activity.length && activity[i] === value) i++;
    runs.push([from, i]);
  }
  return runs;
}

/** 1 per frame that is sung, from the energies of the vocals and of what is left of the song. */
export function detectVocalActivity(vocals: Float64Array, leftover: Float64Array, hopS: number): Uint8Array {
  const loud = vocals.filter((energy) => energy > 0);
  const reference = loud.length > 0 ? quantile(loud, 0.95) : 1;
  const decibels = (a: number, b: number) => 10 * Math.log10((a + 1e-12) / (b + 1e-12));
  const scores = median9(
    vocals.map((energy, i) => Math.min(decibels(energy, reference) + 30, decibels(energy, leftover[i]!) + 17)),
  );
  const sung = new Uint8Array(scores.length);
  let active: 0 | 1 = 0;
  for (const [i, score] of scores.entries()) {
    if (score > 2) active = 1;
    else if (score < -2) active = 0;
    sung[i] = active;
  }
  const activity = new Uint8Array(sung.length);
  for (const [from, to] of runsOf(sung, 1)) {
    if (to - from < Math.round(0.08 / hopS)) continue;
    activity.fill(1, Math.max(0, from - Math.round(0.06 / hopS)), to - 1 + Math.round(0.25 / hopS));
  }
  return activity;
}

export type GapMode = 'keep' | 'shorten' | 'remove';

/** The shortest gap that is touched, and what stays of it, in seconds. */
const GAPS = { shorten: [0.9, 0.45], remove: [0.35, 0.12] } as const;
const FADE_SECONDS = 0.012;

export interface Trimmed {
  ch: Float32Array<ArrayBuffer>[];
  /** In samples. */
  removed: number;
  /** What stayed of the sound; nothing tells that all did. */
  kept?: readonly SampleRange[];
}

export function trimVocalGaps(
  ch: Float32Array<ArrayBuffer>[],
  rate: number,
  activity: Uint8Array,
  hopS: number,
  mode: GapMode,
): Trimmed {
  const length = ch[0]?.length ?? 0;
  const untouched = { ch, removed: 0 };
  if (mode === 'keep') return untouched;
  const [shortest, stays] = GAPS[mode];
  const frame = Math.round(hopS * rate);
  const half = Math.round((stays * rate) / 2);
  const kept: SampleRange[] = [];
  let from = 0;
  for (const [first, last] of runsOf(activity, 0)) {
    if ((last - first) * hopS < shortest) continue;
    // Before the first and after the last phrase, nothing stays.
    const rest = first === 0 || last === activity.length ? 0 : half;
    const cutFrom = first * frame + rest;
    const cutTo = last === activity.length ? length : last * frame - rest;
    if (cutTo <= cutFrom) continue;
    if (cutFrom > from) kept.push({ a: from, b: Math.min(length, cutFrom) });
    from = cutTo;
  }
  if (from < length) kept.push({ a: from, b: length });
  const total = kept.reduce((sum, { a, b }) => sum + b - a, 0);
  if (total === 0 || total === length) return untouched;
  const fade = Math.round(rate * FADE_SECONDS);
  const joined = ch.map((channel) => {
    const out = new Float32Array(total);
    let at = 0;
    for (const [index, { a, b }] of kept.entries()) {
      const part = out.subarray(at, at + b - a);
      part.set(channel.subarray(a, b));
      const steps = Math.min(fade, part.length);
      for (let i = 0; i < steps; i++) {
        const end = part.length - 1 - i;
        if (index > 0) part[i] = (part[i]! * i) / steps;
        if (index < kept.length - 1) part[end] = (part[end]! * i) / steps;
      }
      at += part.length;
    }
    return out;
  });
  return { ch: joined, removed: length - total, kept };
}
