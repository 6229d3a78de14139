/** The pitch of a moment, for the tuner. */

export interface PitchEstimate {
  /** Hz. */
  freq: number;
  /** How surely it is one note, 0 to 1. */
  clarity: number;
}

/** Null when the frame is too quiet or holds no clear note. */
export function detectPitch(frame: Float32Array, sampleRate: number): PitchEstimate | null {
  let energy = 0;
  for (let i = 0; i < frame.length; i++) energy += frame[i]! ** 2;
  if (Math.sqrt(energy / frame.length) < 0.008 || frame.length === 0) return null;

  // A note looks like itself one period later (the YIN method).
  const lags = Math.floor(frame.length / 2);
  const end = Math.min(lags - 1, Math.ceil(sampleRate / 36));
  const unlike = new Float64Array(lags).fill(1);
  let sum = 0;
  for (let lag = 1; lag <= end; lag++) {
    let difference = 0;
    for (let i = 0; i < lags; i++) difference += (frame[i]! - frame[i + lag]!) ** 2;
    sum += difference;
    unlike[lag] = (difference * lag) / (sum || 1);
  }

  for (let lag = Math.max(1, Math.floor(sampleRate / 1500)); lag < end; lag++) {
    if (unlike[lag]! >= 0.12) continue;
    while (lag + 1 < end && unlike[lag + 1]! < unlike[lag]!) lag++;
    const period = wholePeriod(unlike, lag, end);
    return { freq: sampleRate / (period + vertex(unlike, period)), clarity: 1 - unlike[period]! };
  }
  return null;
}

/** Less than this is no more than noise, which lies over every period. */
const NEARLY_SAME = 0.02;

/** A plucked low string's second overtone may outlast its tone: then only two of its periods are really alike. */
function wholePeriod(unlike: Float64Array, lag: number, end: number): number {
  const to = Math.ceil(2.08 * lag);
  if (unlike[lag]! <= NEARLY_SAME || to >= end) return lag;
  let twice = Math.floor(1.92 * lag);
  for (let other = twice; other <= to; other++) if (unlike[other]! < unlike[twice]!) twice = other;
  return unlike[twice]! < unlike[lag]! / 2 ? twice : lag;
}

/** How far the lowest point of the curve through three neighbours lies beside the middle one. */
export function vertex(values: Float64Array, at: number): number {
  const left = values[at - 1]!;
  const right = values[at + 1]!;
  const curve = left - 2 * values[at]! + right;
  return curve === 0 ? 0 : (0.5 * (left - right)) / curve;
}
