/** Functions that listen to whole recordings, by the name under which they can be run beside the page. */
import { fftKit } from '../fft';
import { measureLufs } from '../loudness';
import { detectKey } from '../music/key';
import { trackPitch } from '../music/pitch-track';
import { estimateTempo, onsetEnvelope } from '../music/tempo';

export const library = {
  measureLufs,
  trackPitch,
  /** Tempo and first beat; null when there is too little to tell. */
  estimateTempo(mono: Float32Array, sampleRate: number) {
    const { env, fps } = onsetEnvelope(mono, sampleRate, fftKit);
    return estimateTempo(env, fps);
  },
  detectKey: (mono: Float32Array, sampleRate: number) => detectKey(mono, sampleRate, fftKit),
};

export type Library = typeof library;
