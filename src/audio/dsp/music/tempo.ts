/** The tempo of a song and its first beat. */
import type { FftKit } from '../basics/fft';
import { biquad, biquadCoeffs } from '../basics/filters';

export interface OnsetEnvelope {
  /** How much new sound begins, frame by frame. */
  env: Float32Array;
  /** How much louder the kick drum and the bass get. */
  bass: Float32Array;
  /** Frames per second. */
  fps: number;
}

export interface TempoEstimate {
  /** Beats per minute, to a hundredth: a tenth would be a beat's sixth off after four minutes. */
  bpm: number;
  /** Seconds to the first beat. */
  beat0: number;
}

/** Longer songs keep their tempo: the first minutes tell it. */
export const LISTEN_SECONDS = 240;
const SIZE = 1024;
/** Frames whose mean counts as the usual level. */
const AROUND = 61;

export function onsetEnvelope(mono: Float32Array, sampleRate: number, kit: FftKit): OnsetEnvelope {
  const hop = Math.round(sampleRate / 100);
  const fft = kit.makeFFT(SIZE);
  const window = kit.hann(SIZE);
  const bins = Math.min(SIZE / 2, Math.round((9000 * SIZE) / sampleRate));
  // Drums tell the beat best, so the bass counts most.
  const weights = Float64Array.from({ length: bins }, (_, b) => {
    const frequency = (b * sampleRate) / SIZE;
    return frequency < 250 ? 3 : frequency < 2500 ? 1.2 : 0.35;
  });
  const length = Math.min(mono.length, LISTEN_SECONDS * sampleRate);
  const frames = Math.max(0, Math.floor((length - SIZE) / hop) + 1);
  const re = new Float64Array(SIZE);
  const im = new Float64Array(SIZE);
  const before = new Float64Array(bins);
  const flux = new Float64Array(frames);
  for (let frame = 0; frame < frames; frame++) {
    const start = frame * hop;
    for (let i = 0; i < SIZE; i++) re[i] = mono[start + i]! * window[i]!;
    im.fill(0);
    fft(re, im);
    let rise = 0;
    for (let b = 1; b < bins; b++) {
      const size = Math.log(1 + 100 * Math.hypot(re[b]!, im[b]!));
      if (size > before[b]!) rise += weights[b]! * (size - before[b]!);
      before[b] = size;
    }
    flux[frame] = rise;
  }

  const env = new Float32Array(frames);
  let sum = 0;
  for (let i = 0; i < frames; i++) {
    sum += flux[i]! - (i >= AROUND ? flux[i - AROUND]! : 0);
    env[i] = Math.max(0, flux[i]! - sum / Math.min(i + 1, AROUND));
  }
  return { env, bass: bassRises(mono.subarray(0, length), sampleRate, hop, frames), fps: sampleRate / hop };
}

/** In Hz: kick drums and the lowest notes of a bass. */
const LOW = 120;

function bassRises(x: Float32Array, sampleRate: number, hop: number, frames: number): Float32Array {
  // Both together fall by 24 dB an octave without a bump.
  const low = [0.541, 1.307].reduce((sound, q) => biquad(sound, ...biquadCoeffs('lp', LOW, q, sampleRate)), x);
  const rises = new Float32Array(frames);
  let before = 0;
  for (let frame = 0; frame < frames; frame++) {
    let energy = 0;
    for (let i = frame * hop; i < (frame + 2) * hop; i++) energy += low[i]! * low[i]!;
    rises[frame] = Math.max(0, energy - before);
    before = energy;
  }
  return rises;
}

/** Sum and count of the envelope at every beat of a grid. */
function onGrid(env: Float32Array, phase: number, period: number): [sum: number, count: number] {
  let sum = 0;
  let count = 0;
  for (let at = phase; Math.round(at) < env.length; at = phase + ++count * period) sum += env[Math.round(at)]!;
  return [sum, count];
}

const near = (bpm: number, usual: number, width: number) =>
  Math.exp(-0.5 * (Math.log2(bpm / usual) / width) ** 2);

/** How alike the envelope is to itself, moved by so many frames. */
function likeness(env: Float32Array, lag: number): number {
  let sum = 0;
  for (let i = 0; i + lag < env.length; i++) sum += env[i]! * env[i + lag]!;
  return sum / (env.length - lag);
}

/** A grid made of one beat's length, off by part of a frame, would soon leave the music: many tell it better. */
const BEATS = 16;
/** In frames. */
const FINEST = 0.004;

/** The length of a beat in frames, given the frame nearest to it: the sound comes again after each of many beats. */
function exactBeat(env: Float32Array, near: number): number {
  const known = new Map<number, number>();
  const alike = (lag: number) => {
    if (!known.has(lag)) known.set(lag, likeness(env, lag));
    return known.get(lag)!;
  };
  const beats = Math.min(BEATS, Math.floor(env.length / 2 / near));
  let exact = near;
  let most = Number.NEGATIVE_INFINITY;
  for (let beat = near - 1; beat <= near + 1; beat += FINEST) {
    let sum = 0;
    for (let k = 1; k <= beats; k++) {
      const lag = Math.floor(k * beat);
      const past = k * beat - lag;
      sum += (1 - past) * alike(lag) + past * alike(lag + 1);
    }
    if (sum > most) {
      most = sum;
      exact = beat;
    }
  }
  return exact;
}

/** A bass takes its time to get loud: so many frames around a beat belong to it. */
const BASS_BEFORE = 3;
const BASS_AFTER = 8;
/** Bright sounds may be stronger between the beats. Where the bass gets louder by so many times as much is the beat. */
const BASS_WINS = 1.4;

function isBassAt(bass: Float32Array, here: number, there: number, period: number): boolean {
  const near = bass.map((_, i) =>
    bass.subarray(Math.max(0, i - BASS_BEFORE), i + BASS_AFTER + 1).reduce((sum, rise) => sum + rise, 0),
  );
  return onGrid(near, here, period)[0] > BASS_WINS * onGrid(near, there, period)[0];
}

/** Null when there is too little to tell. */
export function estimateTempo(env: Float32Array, fps: number, bass?: Float32Array): TempoEstimate | null {
  if (env.length < 4 * fps) return null;
  const shortest = Math.floor((fps * 60) / 210);
  const longest = Math.ceil((fps * 60) / 55);
  const alike = Float64Array.from({ length: Math.min(2 * longest, env.length - 1) + 1 }, (_, lag) =>
    lag > 0 ? likeness(env, lag) : 0,
  );

  let best = shortest;
  let bestScore = Number.NEGATIVE_INFINITY;
  for (let lag = shortest; lag <= longest; lag++) {
    const score =
      ((alike[lag] ?? 0) + 0.5 * (alike[2 * lag] ?? 0) + 0.25 * (alike[Math.round(lag / 2)] ?? 0)) *
      near((60 * fps) / lag, 118, 0.85);
    if (score > bestScore) {
      bestScore = score;
      best = lag;
    }
  }
  let bpm = (60 * fps) / exactBeat(env, best);
  while (bpm < 70) bpm *= 2;
  while (bpm > 180) bpm /= 2;

  // Beats fall between frames.
  const beats = env.map((value, i) => value + ((env[i - 1] ?? 0) + (env[i + 1] ?? 0)) / 2);

  // People may feel the same song at half or twice the tempo: the beats of the right one meet the most onsets.
  let chosen = bpm;
  let chosenScore = Number.NEGATIVE_INFINITY;
  for (const candidate of [bpm, 2 * bpm, bpm / 2]) {
    if (candidate < 60 || candidate > 200) continue;
    const period = (60 / candidate) * fps;
    let comb = 0;
    for (let phase = 0; phase < period; phase++) {
      const [sum, count] = onGrid(beats, phase, period);
      comb = Math.max(comb, sum / Math.max(1, count));
    }
    const score = comb * near(candidate, 115, 1);
    if (score > chosenScore) {
      chosenScore = score;
      chosen = candidate;
    }
  }

  const period = (60 / chosen) * fps;
  let first = 0;
  let most = Number.NEGATIVE_INFINITY;
  for (let phase = 0; phase <= period - 1; phase++) {
    const [sum] = onGrid(beats, phase, period);
    if (sum > most) {
      most = sum;
      first = phase;
    }
  }
  const between = (first + period / 2) % period;
  if (bass && isBassAt(bass, between, first, period)) first = between;
  return { bpm: Math.round(chosen * 100) / 100, beat0: first / fps };
}
