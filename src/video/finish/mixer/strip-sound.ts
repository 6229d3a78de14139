/** What a strip's settings mean for its sound: the same numbers for playing and for files. */
import { biquadNode, capped } from '../../../audio/dsp';
import { clamp, dbToGain } from '../../../shell';
import type { VideoMixTrack } from './types';

/** A mono sound in the middle would lose 3 dB in the panner, so that strips take both channels. */
export const STEREO = { channelCount: 2, channelCountMode: 'explicit' } as const;

export const BANDS = {
  lo: (context: BaseAudioContext, gain: number) => biquadNode(context, 'lowshelf', 120, { gain }),
  mid: (context: BaseAudioContext, gain: number) => biquadNode(context, 'peaking', 1500, { gain, Q: 0.9 }),
  hi: (context: BaseAudioContext, gain: number) =>
    biquadNode(context, 'highshelf', capped(7000, context.sampleRate), { gain }),
} as const;
export type Band = keyof typeof BANDS;
export const BAND_KEYS = Object.keys(BANDS) as Band[];

/** A compressor's settings, as its node takes them. */
interface Compression {
  threshold: number;
  ratio: number;
  knee: number;
  attack: number;
  release: number;
}

/** Changes nothing, though it delays as much as any. */
const NO_COMPRESSION: Compression = { threshold: 0, ratio: 1, knee: 0, attack: 0.006, release: 0.18 };

/** Compression by one knob from 0 to 1. */
export function compressionOf(amount: number): Compression {
  const r = clamp(amount, 0, 1);
  return r > 0 ? { ...NO_COMPRESSION, threshold: -10 - 22 * r, ratio: 2 + 4 * r, knee: 8 } : NO_COMPRESSION;
}

/** What compression takes away, given back: up to 7 dB. */
export const makeupOf = (amount: number) => dbToGain(7 * clamp(amount, 0, 1));

/** Whether a strip changes its sound at all, apart from its bus. */
export function isStripFlat({ vol, pan, lo, mid, hi, comp, av, ap }: VideoMixTrack): boolean {
  return !(vol || pan || lo || mid || hi || comp || av?.length || ap?.length);
}
