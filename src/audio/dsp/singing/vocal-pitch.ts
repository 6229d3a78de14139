/** The melody of a voice, close enough to move it, and whether music sounds with it. */
import { median } from '../../../shell';
import { framePitches, PITCH_RATE, type PitchSettings } from '../music/pitch-frames';

export interface VocalPitch {
  /** Hz per frame; 0 where nobody sings. */
  f0: Float32Array;
  /** Seconds per frame. */
  hop: number;
  /** How sure each frame's pitch is, up to 1. */
  conf: Float32Array;
}

/** 10 ms. */
const STEP = 160;

/** Singers go lower and higher than most melodies, and breath and music lie over their voice. */
const VOICE: PitchSettings = {
  step: STEP,
  shortest: 15,
  longest: 300,
  stride: 2,
  dampened: 2,
  clear: 0.2,
  vague: 0.35,
  silence(x) {
    let peak = 0;
    for (let i = 0; i < x.length; i++) peak = Math.max(peak, Math.abs(x[i]!));
    return Math.max(1e-6, (0.012 * peak) ** 2);
  },
};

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
  const { f0, conf } = framePitches(mono, rate, VOICE);
  return { f0: smooth(withoutOctaveJumps(f0)), hop: STEP / PITCH_RATE, conf };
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
