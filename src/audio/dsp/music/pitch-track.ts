/** The melody of a voice or an instrument, frame by frame. */
import { vertex } from './pitch';

export interface PitchTrack {
  /** Hz per frame; 0 where nothing is sung. */
  f0: Float32Array;
  /** Seconds per frame. */
  hop: number;
}

const RATE = 16_000;
/** 32 ms. */
const WINDOW = 512;
/** Lags of 1000 Hz to 62 Hz. */
const SHORTEST = 16;
const LONGEST = 260;

function to16k(x: Float32Array, rate: number): Float32Array {
  const out = new Float32Array(Math.floor((x.length * RATE) / rate));
  const step = 1 - Math.exp((-2 * Math.PI * 3500) / rate);
  let smooth = 0;
  for (let i = 0, j = 0; i < x.length && j < out.length; i++) {
    smooth += step * (x[i]! - smooth);
    while (j < out.length && i >= (j * rate) / RATE) out[j++] = smooth;
  }
  return out;
}

/** `hop` is in seconds. */
export function trackPitch(x: Float32Array, rate: number, hop = 0.01): PitchTrack {
  const low = to16k(x, rate);
  const step = Math.round(RATE * hop);
  const frames = Math.max(0, Math.floor((low.length - WINDOW - LONGEST) / step));
  const f0 = new Float32Array(frames);
  const unlike = new Float64Array(LONGEST + 1);
  for (let frame = 0; frame < frames; frame++) f0[frame] = pitchAt(low, frame * step, unlike);
  return { f0: withoutSlips(f0), hop };
}

function pitchAt(x: Float32Array, start: number, unlike: Float64Array): number {
  let energy = 0;
  for (let i = start; i < start + WINDOW; i++) energy += x[i]! * x[i]!;
  if (energy / WINDOW < 1e-5) return 0;

  let sum = 0;
  unlike[0] = 1;
  for (let lag = 1; lag <= LONGEST; lag++) {
    let difference = 0;
    for (let i = start; i < start + WINDOW; i++) {
      const d = x[i]! - x[i + lag]!;
      difference += d * d;
    }
    sum += difference;
    unlike[lag] = (difference * lag) / (sum || 1);
  }
  for (let lag = SHORTEST; lag <= LONGEST; lag++) {
    if (unlike[lag]! >= 0.15) continue;
    while (lag < LONGEST && unlike[lag + 1]! < unlike[lag]!) lag++;
    return RATE / (lag + (lag < LONGEST ? vertex(unlike, lag) : 0));
  }
  return 0;
}

/** Single frames that jump an octave take the pitch of those around them. */
function withoutSlips(f0: Float32Array): Float32Array {
  return f0.map((pitch, i) => {
    if (pitch === 0 || i < 2 || i > f0.length - 3) return pitch;
    const voiced = f0.subarray(i - 2, i + 3).filter((value) => value > 0);
    return voiced.length >= 3 ? voiced.sort()[voiced.length >> 1]! : pitch;
  });
}
