/** Silence between words: what stays quiet is turned down. */
import { clamp, dbToGain } from '../../../shell';
import { holdOf } from '../basics/filters';

export interface Gating {
  /** The level in dB above which sound counts, or "auto". */
  thr: number | 'auto';
  /** How far the rest goes down, in dB. */
  reduce: number;
  /** Milliseconds for which it stays open after the last sound. */
  hold: number;
}

export interface GateOutcome {
  /** dB */
  threshold: number;
  /** Samples in which the gate was closed. */
  closed: number;
}

/** Between the noise and the speech of this recording. */
function thresholdOf(ch: readonly Float32Array[], rate: number): number {
  const block = Math.round(rate * 0.01);
  const levels = new Float64Array(Math.floor((ch[0]?.length ?? 0) / block));
  for (let k = 0; k < levels.length; k++) {
    // Whoever speaks may stand on one side.
    let loudest = 0;
    for (const x of ch) {
      let energy = 0;
      for (let i = k * block; i < (k + 1) * block; i++) energy += x[i]! * x[i]!;
      loudest = Math.max(loudest, energy);
    }
    levels[k] = 10 * Math.log10(loudest / block + 1e-12);
  }
  levels.sort();
  const noise = levels[Math.floor(levels.length * 0.1)] ?? -80;
  const speech = levels[Math.floor(levels.length * 0.9)] ?? -20;
  return clamp(Math.max(noise + 10, speech - 30), -70, -25);
}

/** Works in place. */
export function closeGate(
  ch: readonly Float32Array[],
  rate: number,
  p: Gating,
  progress?: (fraction: number) => void,
): GateOutcome {
  const length = ch[0]?.length ?? 0;
  const threshold = p.thr === 'auto' ? thresholdOf(ch, rate) : p.thr;
  const openAt = dbToGain(threshold);
  // A little lower, so that a level near the threshold doesn't make it flutter.
  const closeAt = dbToGain(threshold - 4);
  const hold = Math.round((rate * p.hold) / 1000);
  const ahead = Math.round(rate * 0.005);
  const up = holdOf(0.0005, rate);
  const down = holdOf(0.012, rate);
  const rise = holdOf(0.002, rate);
  const fall = holdOf(0.03, rate);
  const floor = dbToGain(-p.reduce);

  const levels = new Float64Array(ch.length);
  // The detector runs ahead of the sound, so that the start of a word is not cut.
  const states = new Uint8Array(ahead + 1);
  let open = false;
  let left = 0;
  let opened = Number.NEGATIVE_INFINITY;
  let gain = 1;
  let closed = 0;
  for (let read = 0; read < length + ahead; read++) {
    if (read < length) {
      let level = 0;
      for (let c = 0; c < ch.length; c++) {
        const size = Math.abs(ch[c]![read]!);
        levels[c] = size + (size > levels[c]! ? up : down) * (levels[c]! - size);
        if (levels[c]! > level) level = levels[c]!;
      }
      if (level > openAt) {
        if (!open) opened = read;
        open = true;
        left = hold;
      } else if (level < closeAt && open) {
        if (left > 0) left--;
        else open = false;
      }
      states[read % states.length] = open ? 1 : 0;
    }
    const i = read - ahead;
    if (i < 0) continue;
    const isOpen = states[i % states.length] === 1 || opened > i;
    if (!isOpen) closed++;
    const wanted = isOpen ? 1 : floor;
    gain = wanted + (wanted > gain ? rise : fall) * (gain - wanted);
    for (let c = 0; c < ch.length; c++) ch[c]![i] = ch[c]![i]! * gain;
    if (i % 1_000_000 === 0) progress?.(i / length);
  }
  return { threshold, closed };
}
