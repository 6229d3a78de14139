/** The pitch of each short stretch of a sound, as the lag at which it is most like itself (YIN). */
import { vertex } from './pitch';

/** More says nothing about pitch and takes longer. */
export const PITCH_RATE = 16_000;
/** 32 ms. */
const WINDOW = 512;

/** How closely it listens. Lags and steps are in samples at `PITCH_RATE`. */
export interface PitchSettings {
  /** From one frame to the next. */
  step: number;
  /** Lags of the highest and the lowest pitch. */
  shortest: number;
  longest: number;
  /** Every so many samples are compared. */
  stride: number;
  /** Overtones are dampened once or twice. */
  dampened: 1 | 2;
  /** The first lag after which the sound differs from itself by less than this is its pitch. */
  clear: number;
  /** Where there is none, the best one below this counts; 0 for never. */
  vague: number;
  /** Frames of less power are silent. */
  silence(x: Float32Array): number;
}

function lowered(x: Float32Array, rate: number, dampened: 1 | 2): Float32Array {
  const out = new Float32Array(Math.floor((x.length * PITCH_RATE) / rate));
  const step = 1 - Math.exp((-2 * Math.PI * 3500) / rate);
  let first = 0;
  let second = 0;
  for (let i = 0, j = 0; i < x.length && j < out.length; i++) {
    first += step * (x[i]! - first);
    second += step * (first - second);
    while (j < out.length && i >= (j * rate) / PITCH_RATE) out[j++] = dampened === 1 ? first : second;
  }
  return out;
}

/** 0 when no lag will do; `unlike` is filled for each lag. */
function bestLag(x: Float32Array, start: number, unlike: Float64Array, settings: PitchSettings): number {
  const { shortest, longest, stride, clear, vague } = settings;
  let sum = 0;
  unlike[0] = 1;
  for (let lag = 1; lag <= longest; lag++) {
    let difference = 0;
    for (let i = start; i < start + WINDOW; i += stride) {
      const d = x[i]! - x[i + lag]!;
      difference += d * d;
    }
    sum += difference;
    unlike[lag] = (difference * lag) / (sum || 1);
  }
  for (let lag = shortest; lag <= longest; lag++) {
    if (unlike[lag]! >= clear) continue;
    while (lag < longest && unlike[lag + 1]! < unlike[lag]!) lag++;
    return lag;
  }
  let best = 0;
  for (let lag = shortest; lag <= longest; lag++) if (unlike[lag]! < (best ? unlike[best]! : vague)) best = lag;
  return best;
}

/** Hz per frame, 0 where there is no pitch, and how sure each is, up to 1. */
export function framePitches(
  sound: Float32Array,
  rate: number,
  settings: PitchSettings,
): { f0: Float32Array; conf: Float32Array } {
  const { step, longest, stride } = settings;
  const x = lowered(sound, rate, settings.dampened);
  const frames = Math.max(0, Math.floor((x.length - WINDOW - longest) / step));
  const f0 = new Float32Array(frames);
  const conf = new Float32Array(frames);
  const silence = settings.silence(x);
  const unlike = new Float64Array(longest + 1);
  for (let frame = 0; frame < frames; frame++) {
    const start = frame * step;
    let energy = 0;
    for (let i = start; i < start + WINDOW; i += stride) energy += x[i]! * x[i]!;
    if (energy / (WINDOW / stride) < silence) continue;
    const lag = bestLag(x, start, unlike, settings);
    if (lag === 0) continue;
    f0[frame] = PITCH_RATE / (lag + (lag < longest ? vertex(unlike, lag) : 0));
    conf[frame] = 1 - unlike[lag]!;
  }
  return { f0, conf };
}
