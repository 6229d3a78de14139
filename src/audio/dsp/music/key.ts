/** The key that a song is in. */
import type { FftKit } from '../basics/fft';
import { LISTEN_SECONDS } from './tempo';

export const NOTE_NAMES = ['C', 'C♯', 'D', 'E♭', 'E', 'F', 'F♯', 'G', 'A♭', 'A', 'B♭', 'B'] as const;

/** DJs' names for the keys, from C up: neighbours on their wheel mix well. */
export const CAMELOT_MAJOR = [
  '8B',
  '3B',
  '10B',
  '5B',
  '12B',
  '7B',
  '2B',
  '9B',
  '4B',
  '11B',
  '6B',
  '1B',
] as const;
export const CAMELOT_MINOR = [
  '5A',
  '12A',
  '7A',
  '2A',
  '9A',
  '4A',
  '11A',
  '6A',
  '1A',
  '8A',
  '3A',
  '10A',
] as const;

export interface KeyEstimate {
  /** 0 is C, 11 is B. */
  tonic: number;
  mode: 'major' | 'minor';
  /** "F♯ minor" */
  name: string;
  camelot: string;
}

/** How well each note fits a key, from its tonic up, as listeners rated them (Krumhansl and Kessler). */
const MAJOR = [6.35, 2.23, 3.48, 2.33, 4.38, 4.09, 2.52, 5.19, 2.39, 3.66, 2.29, 2.88];
const MINOR = [6.33, 2.68, 3.52, 5.38, 2.6, 3.53, 2.54, 4.75, 3.98, 2.69, 3.34, 3.17];

const SIZE = 8192;
const HOP = 4096;

/** How much of the song sounds on each of the twelve notes. */
function chromaOf(mono: Float32Array, sampleRate: number, kit: FftKit): Float64Array {
  const fft = kit.makeFFT(SIZE);
  const window = kit.hann(SIZE);
  const bins: { bin: number; note: number; weight: number }[] = [];
  for (let bin = 1; bin < SIZE / 2; bin++) {
    const frequency = (bin * sampleRate) / SIZE;
    if (frequency < 55 || frequency > 2100) continue;
    const pitch = 69 + 12 * Math.log2(frequency / 440);
    const nearest = Math.round(pitch);
    const weight = Math.max(0, 1 - 2 * Math.abs(pitch - nearest));
    if (weight > 0) bins.push({ bin, note: nearest % 12, weight });
  }
  const chroma = new Float64Array(12);
  const frame = new Float64Array(12);
  const re = new Float64Array(SIZE);
  const im = new Float64Array(SIZE);
  const length = Math.min(mono.length, LISTEN_SECONDS * sampleRate);
  for (let start = 0; start + SIZE <= length; start += HOP) {
    for (let i = 0; i < SIZE; i++) re[i] = mono[start + i]! * window[i]!;
    im.fill(0);
    fft(re, im);
    frame.fill(0);
    let total = 0;
    for (const { bin, note, weight } of bins) {
      const size = weight * Math.hypot(re[bin]!, im[bin]!);
      frame[note] = frame[note]! + size;
      total += size;
    }
    // Loud parts must not outvote quiet ones.
    if (total > 1e-6) for (let note = 0; note < 12; note++) chroma[note] = chroma[note]! + frame[note]! / total;
  }
  return chroma;
}

/** Pearson's correlation of the notes, counted from the tonic, with a key's profile. */
function likeness(chroma: Float64Array, tonic: number, profile: readonly number[]): number {
  const meanC = chroma.reduce((sum, value) => sum + value, 0) / 12;
  const meanP = profile.reduce((sum, value) => sum + value, 0) / 12;
  let both = 0;
  let ownC = 0;
  let ownP = 0;
  for (let i = 0; i < 12; i++) {
    const c = chroma[(i + tonic) % 12]! - meanC;
    const p = profile[i]! - meanP;
    both += c * p;
    ownC += c * c;
    ownP += p * p;
  }
  return both / (Math.sqrt(ownC * ownP) || 1e-12);
}

/** The key that fits twelve notes best, given how much each sounds; `favour` is added to a key's likeness, which is 1 at most. */
export function keyOf(
  chroma: Float64Array,
  favour: (tonic: number, mode: KeyEstimate['mode']) => number = () => 0,
): KeyEstimate {
  let best: { tonic: number; mode: KeyEstimate['mode']; like: number } | null = null;
  for (let tonic = 0; tonic < 12; tonic++) {
    for (const mode of ['major', 'minor'] as const) {
      const found = likeness(chroma, tonic, mode === 'major' ? MAJOR : MINOR) + favour(tonic, mode);
      if (!best || found > best.like) best = { tonic, mode, like: found };
    }
  }
  const { tonic, mode } = best!;
  return {
    tonic,
    mode,
    name: `${NOTE_NAMES[tonic]} ${mode}`,
    camelot: (mode === 'major' ? CAMELOT_MAJOR : CAMELOT_MINOR)[tonic]!,
  };
}

/** Silence counts as C major. */
export function detectKey(mono: Float32Array, sampleRate: number, kit: FftKit): KeyEstimate {
  return keyOf(chromaOf(mono, sampleRate, kit));
}
