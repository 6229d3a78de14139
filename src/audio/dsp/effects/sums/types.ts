/** The part of an effect that runs in a worker: sums over samples, with no page and no audio nodes. */
import type { Channels, SampleRange } from '../../types';
import type { EffectValues } from '../types';

/** Copies of a sound, which the work may change and hand back. */
export interface Work {
  ch: Float32Array[];
  sr: number;
  values: EffectValues;
}

export interface Done {
  /** Nothing when there was nothing to change. */
  ch: Channels | null;
  /** What was done, or why nothing was. */
  msg?: string;
  /** As in `EffectJob`. */
  kept?: readonly SampleRange[];
}

/** A passage of a sound, to be changed in place. */
export interface Passage {
  ch: readonly Float32Array[];
  sr: number;
  values: EffectValues;
  /** The place of the first sample in the whole sound, and the sound's length. */
  start: number;
  length: number;
}
