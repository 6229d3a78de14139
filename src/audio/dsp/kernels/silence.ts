/** Pauses, found and shortened. */
import { dbToGain } from '../../../shell';
import type { Channels, SampleRange } from '../types';

export interface PauseRemoval {
  /** Quieter than this (dB) counts as silence. */
  thr: number;
  /** Only pauses of at least this many seconds. */
  min: number;
  /** What stays of a pause inside the sound, in seconds. */
  keep: number;
}

/** Runs of 10 ms blocks in which no channel reaches the threshold. */
function silentRuns(ch: Channels, rate: number, threshold: number): SampleRange[] {
  const length = ch[0]?.length ?? 0;
  const block = Math.max(1, Math.round(rate * 0.01));
  const runs: SampleRange[] = [];
  let began = -1;
  for (let at = 0; at < length; at += block) {
    const end = Math.min(length, at + block);
    const silent = ch.every((channel) => {
      for (let i = at; i < end; i++) if (Math.abs(channel[i]!) >= threshold) return false;
      return true;
    });
    if (silent && began < 0) began = at;
    if (!silent && began >= 0) {
      runs.push({ a: began, b: at });
      began = -1;
    }
  }
  if (began >= 0) runs.push({ a: began, b: length });
  return runs;
}

export interface WithoutPauses {
  ch: Channels;
  /** In samples. */
  removed: number;
  /** What stayed of the sound. */
  kept: readonly SampleRange[];
}

/** Long pauses shrink to what is kept of them; silence at the start and the end goes altogether. */
export function removeSilence(ch: Channels, rate: number, p: PauseRemoval): WithoutPauses {
  const length = ch[0]?.length ?? 0;
  const keep = Math.round(p.keep * rate);
  const kept: SampleRange[] = [];
  let from = 0;
  for (const { a, b } of silentRuns(ch, rate, dbToGain(p.thr))) {
    if (b - a < Math.round(p.min * rate)) continue;
    const before = a === 0 ? 0 : Math.floor(keep / 2);
    const after = b === length ? 0 : keep - Math.floor(keep / 2);
    if (b - after <= a + before) continue;
    if (a + before > from) kept.push({ a: from, b: a + before });
    from = b - after;
  }
  if (from < length) kept.push({ a: from, b: length });
  const total = kept.reduce((sum, { a, b }) => sum + b - a, 0);
  // The cuts must not click.
  const ramp = Math.min(64, Math.floor(rate * 0.0015));

  const joined = ch.map((channel) => {
    const out = new Float32Array(Math.max(1, total));
    let at = 0;
    for (const [i, { a, b }] of kept.entries()) {
      out.set(channel.subarray(a, b), at);
      const end = at + b - a;
      for (let k = 0; k < Math.min(ramp, b - a); k++) {
        if (i > 0) out[at + k] = out[at + k]! * (k / ramp);
        if (i < kept.length - 1) out[end - 1 - k] = out[end - 1 - k]! * (k / ramp);
      }
      at = end;
    }
    return out;
  });
  return { ch: joined, removed: length - total, kept };
}
