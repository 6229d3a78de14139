/** What a sound looks like at each moment: how loud its frequencies are, and its wave. */
import { type Channels, makeFFT, type PlanarAudio } from '../../audio/dsp';
import { clamp } from '../../shell';

export interface SpectrumFrame {
  /** From the lowest frequency to the highest, 0 to 1 each. */
  bars: Float32Array;
  wave: Float32Array;
  /** How loud the lowest frequencies are, about 0 to 1. */
  bass: number;
}

/** Gives what is heard at a time in seconds. It remembers how high the bars stood, so the times should follow each other. */
export type SpectrumReader = (time: number) => SpectrumFrame;

const SIZE = 2048;
const LOWEST_HZ = 40;
const HIGHEST_HZ = 14_000;
const WAVE_POINTS = 256;
/** A bar is empty at this level, and full so many dB above it. */
const QUIETEST_DB = -62;
const RANGE_DB = 56;
/** Of the way down, what a bar goes in a frame. */
const FALL = 0.16;

const fft = makeFFT(SIZE);
const window = Float64Array.from(
  { length: SIZE },
  (_, i) => 0.5 - 0.5 * Math.cos((2 * Math.PI * i) / (SIZE - 1)),
);

/** Mixes the channels around a moment; there is silence beyond the sound's ends. */
function listenAt(ch: Channels, from: number, into: Float64Array): void {
  into.fill(0);
  const end = Math.min(SIZE, (ch[0]?.length ?? 0) - from);
  for (const samples of ch) {
    for (let i = Math.max(0, -from); i < end; i++) into[i]! += samples[from + i]! / ch.length;
  }
}

export function spectrumOf({ ch, sr }: PlanarAudio, count: number): SpectrumReader {
  const highest = Math.min(HIGHEST_HZ, sr / 2 - 100);
  const binOf = (edge: number) => {
    const hz = LOWEST_HZ * (highest / LOWEST_HZ) ** (edge / count);
    return Math.max(1, Math.round((hz / sr) * SIZE));
  };
  const edges = Array.from({ length: count + 1 }, (_, edge) => binOf(edge));
  /** Higher tones are softer in all music. */
  const tilts = Array.from({ length: count }, (_, bar) => 3 * Math.log2((8 * bar) / count + 1));
  const bassBars = Math.max(2, count / 12);
  const bars = new Float32Array(count);
  const wave = new Float32Array(WAVE_POINTS);
  const heard = new Float64Array(SIZE);
  const re = new Float64Array(SIZE);
  const im = new Float64Array(SIZE);

  return (time) => {
    listenAt(ch, Math.round(time * sr) - SIZE / 2, heard);
    for (let i = 0; i < SIZE; i++) re[i] = heard[i]! * window[i]!;
    im.fill(0);
    fft(re, im);
    let bass = 0;
    for (let bar = 0; bar < count; bar++) {
      let most = 0;
      const end = Math.max(edges[bar]! + 1, edges[bar + 1]!);
      for (let bin = edges[bar]!; bin < end; bin++) most = Math.max(most, Math.hypot(re[bin]!, im[bin]!));
      const level = 20 * Math.log10(most / 512 + 1e-9) + tilts[bar]!;
      const x = clamp((level - QUIETEST_DB) / RANGE_DB, 0, 1);
      const now = x * x * (3 - 2 * x);
      const before = bars[bar]!;
      bars[bar] = now > before ? now : before + FALL * (now - before);
      if (bar < bassBars) bass += bars[bar]! / bassBars;
    }
    for (let i = 0; i < WAVE_POINTS; i++) wave[i] = heard[(i * SIZE) / WAVE_POINTS]!;
    return { bars, wave, bass };
  };
}

export const qtSpectrum = (mono: Float32Array, sr: number, count: number): SpectrumReader =>
  spectrumOf({ ch: [mono], sr }, count);
