/** Functions that listen to whole recordings, by the name under which they can be run beside the page. */
import { mixToMono } from '../basics/channels';
import { fftKit } from '../basics/fft';
import { loudnessBlocks, loudnessSteps, measureLufs } from '../basics/loudness';
import { truePeakDb } from '../basics/true-peak';
import { detectHum, notchHum } from '../kernels/hum';
import { limitPeaks } from '../kernels/limiter';
import { masterMusic } from '../kernels/master-music';
import { detectKey } from '../music/key';
import { trackPitch } from '../music/pitch-track';
import { estimateTempo, onsetEnvelope } from '../music/tempo';
import { looksLikeSong, trackVocalPitch } from '../singing/vocal-pitch';
import type { Channels } from '../types';

export const library = {
  measureLufs,
  loudnessBlocks,
  /** For joining the measures of a long sound's parts. */
  measurePart: (ch: Channels, rate: number) => ({ steps: loudnessSteps(ch, rate), peak: truePeakDb(ch) }),
  limitPeaks,
  masterMusic,
  mixToMono,
  detectHum,
  notchHum,
  trackPitch,
  /** Tempo and first beat; null when there is too little to tell. */
  estimateTempo(mono: Float32Array, sampleRate: number) {
    const { env, fps, bass } = onsetEnvelope(mono, sampleRate, fftKit);
    return estimateTempo(env, fps, bass);
  },
  /** The melody, and whether it is sung to music. */
  hearSinging(ch: Channels, sampleRate: number) {
    const mono = mixToMono(ch);
    const melody = trackVocalPitch(mono, sampleRate);
    return { ...melody, song: looksLikeSong(melody, mono, sampleRate) };
  },
  detectKey: (mono: Float32Array, sampleRate: number) => detectKey(mono, sampleRate, fftKit),
};

export type Library = typeof library;
