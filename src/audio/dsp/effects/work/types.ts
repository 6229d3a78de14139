/** The part of an effect that runs in a worker: sums over samples, with no page and no audio nodes. */
import type { Channels } from '../../types';
import type { EffectValues } from '../types';

export interface Work {
  /** The run's own copies, which it may change and hand back. */
  ch: Float32Array[];
  sr: number;
  values: EffectValues;
}

export interface Done {
  /** Nothing when there was nothing to change. */
  ch: Channels | null;
  /** What was done, or why nothing was. */
  msg?: string;
}
