/** The spectral tools, off the page's thread. */
import { yieldToEventLoop } from '../../shell';
import { type CentreExtraction, vocal } from './kernels/centre';
import { type NoiseReduction, nr, profile } from './kernels/noise';
import { stretch } from './kernels/stretch';
import type { Channels } from './types';

export type Progress = (fraction: number) => void;

/** What each tool takes and gives. */
export interface DspTools {
  /** Noise reduction. */
  nr: { params: NoiseReduction; result: Channels };
  /** The spectrum of a stretch of noise, for `nr`. */
  profile: { params: Record<string, never>; result: Float32Array };
  /** Faster above 1, the pitch kept. */
  stretch: { params: { rate: number }; result: Channels };
  /** The middle of a stereo recording, kept or removed. */
  vocal: { params: CentreExtraction; result: Channels };
}

/** The channels given stay as they are. `signal` ends the work with the failure "cancel". */
export async function dsp<K extends keyof DspTools>(
  op: K,
  ch: Channels,
  sr: number,
  p: DspTools[K]['params'],
  progress?: Progress,
  signal?: AbortSignal,
): Promise<DspTools[K]['result']> {
  await yieldToEventLoop();
  signal?.throwIfAborted();
  const run: { [T in keyof DspTools]: (p: DspTools[T]['params']) => DspTools[T]['result'] } = {
    nr: (given) => nr(ch, sr, given, progress),
    profile: () => profile(ch),
    stretch: (given) => stretch(ch, sr, given.rate, progress),
    vocal: (given) => vocal(ch, sr, given, progress),
  };
  return run[op](p);
}
