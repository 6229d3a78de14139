/** The melody of a voice or an instrument, frame by frame. */
import { framePitches, PITCH_RATE } from './pitch-frames';

export interface PitchTrack {
  /** Hz per frame; 0 where nothing is sung. */
  f0: Float32Array;
  /** Seconds per frame. */
  hop: number;
}

/** 1000 Hz to 62 Hz. */
const LAGS = { shortest: 16, longest: 260 };

/** `hop` is in seconds. */
export function trackPitch(x: Float32Array, rate: number, hop = 0.01): PitchTrack {
  const { f0 } = framePitches(x, rate, {
    ...LAGS,
    step: Math.round(PITCH_RATE * hop),
    stride: 1,
    dampened: 1,
    clear: 0.15,
    vague: 0,
    silence: () => 1e-5,
  });
  return { f0: withoutSlips(f0), hop };
}

/** Single frames that jump an octave take the pitch of those around them. */
function withoutSlips(f0: Float32Array): Float32Array {
  return f0.map((pitch, i) => {
    if (pitch === 0 || i < 2 || i > f0.length - 3) return pitch;
    const voiced = f0.subarray(i - 2, i + 3).filter((value) => value > 0);
    return voiced.length >= 3 ? voiced.sort()[voiced.length >> 1]! : pitch;
  });
}
