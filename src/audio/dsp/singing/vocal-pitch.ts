/** The melody of a voice, close enough to move it, and whether music sounds with it. */
import { vertex } from '../music/pitch';

export interface VocalPitch {
  /** Hz per frame; 0 where nobody sings. */
  f0: Float32Array;
  /** Seconds per frame. */
  hop: number;
  /** How sure each frame's pitch is, up to 1. */
  conf: Float32Array;
}

const RATE = 16_000;
const WINDOW = 512;
const LONGEST = 300;
const SHORTEST = 15;
const HOP = 160;

function to16k(x: Float32Array, rate: number): Float32Array {
  const out = new Float32Array(Math.floor((x.length * RATE) / rate));
  const step = 1 - Math.exp((-2 * Math.PI * 3500) / rate);
  let first = 0;
  let second = 0;
  for (let i = 0, j = 0; i < x.length && j < out.length; i++) {
    first += step * (x[i]! - first);
    second += step * (first - second);
    while (j < out.length && i >= (j * rate) / RATE) out[j++] = second;
  }
  return out;
}

/** The lag at which the sound is most like itself (YIN), or 0; `unlike` is filled for each lag. */
function bestLag(x: Float32Array, start: number, unlike: Float64Array): number {
  let sum = 0;
  unlike[0] = 1;
  for (let lag = 1; lag <= LONGEST; lag++) {
    let difference = 0;
    for (let i = start; i < start + WINDOW; i += 2) {
      const d = x[i]! - x[i + lag]!;
      difference += d * d;
    }
    sum += difference;
    unlike[lag] = (difference * lag) / (sum || 1);
  }
  for (let lag = SHORTEST; lag <= LONGEST; lag++) {
    if (unlike[lag]! >= 0.2) continue;
    while (lag < LONGEST && unlike[lag + 1]! < unlike[lag]!) lag++;
    return lag;
  }
  let best = 0;
  for (let lag = SHORTEST; lag <= LONGEST; lag++) {
    if (unlike[lag]! < (best ? unlike[best]! : 0.35)) best = lag;
  }
  return best;
}

const median = (values: Float32Array) => values.sort()[values.length >> 1]!;

/** Frames that jumped an octave away from those around them come back. */
function withoutOctaveJumps(f0: Float32Array): Float32Array {
  return f0.map((pitch, i) => {
    if (pitch === 0) return 0;
    const around = f0.slice(Math.max(0, i - 6), i + 7).filter((other) => other > 0);
    if (around.length < 4) return pitch;
    const aim = median(around);
    const far = (other: number) => Math.abs(Math.log2(other / aim));
    return [2 * pitch, pitch / 2].find((other) => far(pitch) - far(other) > 0.6) ?? pitch;
  });
}

function smooth(f0: Float32Array): Float32Array {
  const steady = f0.map((pitch, i) => {
    if (pitch === 0 || i < 2 || i > f0.length - 3) return pitch;
    const around = f0.slice(i - 2, i + 3).filter((other) => other > 0);
    return around.length >= 3 ? median(around) : 0;
  });
  return steady.map((pitch, i) => {
    const alone = i > 0 && i < steady.length - 1 && steady[i - 1] === 0 && steady[i + 1] === 0;
    return alone ? 0 : pitch;
  });
}

export function trackVocalPitch(mono: Float32Array, rate: number): VocalPitch {
  const x = to16k(mono, rate);
  const frames = Math.max(0, Math.floor((x.length - WINDOW - LONGEST) / HOP));
  const f0 = new Float32Array(frames);
  const conf = new Float32Array(frames);
  let peak = 0;
  for (let i = 0; i < x.length; i++) peak = Math.max(peak, Math.abs(x[i]!));
  const floor = Math.max(1e-6, (0.012 * peak) ** 2);
  const unlike = new Float64Array(LONGEST + 1);
  for (let frame = 0; frame < frames; frame++) {
    const start = frame * HOP;
    let energy = 0;
    for (let i = start; i < start + WINDOW; i += 2) energy += x[i]! * x[i]!;
    if (energy / (WINDOW / 2) < floor) continue;
    const lag = bestLag(x, start, unlike);
    if (lag === 0) continue;
    f0[frame] = RATE / (lag + (lag < LONGEST ? vertex(unlike, lag) : 0));
    conf[frame] = 1 - unlike[lag]!;
  }
  return { f0: smooth(withoutOctaveJumps(f0)), hop: HOP / RATE, conf };
}

/** Whether a voice sounds with music: then much is loud without a clear pitch, or pitches are less sure. */
export function looksLikeSong({ f0, hop, conf }: VocalPitch, mono: Float32Array, rate: number): boolean {
  const size = Math.round(rate * hop);
  let reference = 0;
  for (let i = 0; i < mono.length; i += 64) reference = Math.max(reference, Math.abs(mono[i]!));
  let loud = 0;
  let sung = 0;
  for (const [frame, pitch] of f0.entries()) {
    let peak = 0;
    const end = Math.min(mono.length, (frame + 1) * size);
    for (let i = frame * size; i < end; i += 4) peak = Math.max(peak, Math.abs(mono[i]!));
    if (peak <= 0.08 * reference) continue;
    loud++;
    if (pitch > 0) sung++;
  }
  if (loud > 50 && sung < 0.55 * loud) return true;
  const sure = conf.filter((value, frame) => value > 0 && f0[frame]! > 0);
  return sure.length >= 30 && median(sure) < 0.93;
}
