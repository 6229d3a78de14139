/** The spectral tools, at any length and beside the page. */
import { buffersOf } from '../../../shell';
import { type CentreExtraction, centreReach } from '../kernels/centre';
import { binsOf, hopOf, type NoiseReduction, noiseFrame, noiseReach } from '../kernels/noise';
import { grainOf, stretchReach } from '../kernels/stretch';
import { excerpt } from '../kernels/window';
import type { Channels } from '../types';
import { giveBack } from '../work/memory';
import { runJob } from '../work/pool';
import { inWindows, newChannels, throughWindows, WINDOW, type WorkOptions } from '../work/windows';

/** What each tool takes and gives. */
export interface DspTools {
  /** Noise reduction. */
  nr: { params: NoiseReduction; result: Channels };
  /** The spectrum of a stretch of noise, for `nr`. */
  profile: { params: Record<string, never>; result: Float32Array };
  /** Faster above 1, the pitch kept. */
  stretch: { params: { rate: number }; result: Channels };
  /** The middle of a stereo recording, kept or taken out. */
  vocal: { params: CentreExtraction; result: Channels };
}

/** The channels given stay as they are. `signal` ends the work with the failure "cancel". */
export function dsp<K extends keyof DspTools>(
  op: K,
  ch: Channels,
  sr: number,
  p: DspTools[K]['params'],
  progress?: (fraction: number) => void,
  signal?: AbortSignal,
): Promise<DspTools[K]['result']> {
  // `TOOLS` is a constant further down, so this works only once the whole module has loaded; a
  // call during loading would throw.
  return TOOLS[op](ch, sr, p, { progress, signal });
}

/**
 * The mapped type ties every name to its own settings and result, so a new entry in `DspTools`
 * does not compile until a function stands here for it.
 */
const TOOLS: {
  [K in keyof DspTools]: (
    ch: Channels,
    sr: number,
    p: DspTools[K]['params'],
    options: WorkOptions,
  ) => Promise<DspTools[K]['result']>;
} = { nr: reduceNoise, profile: noiseProfile, stretch, vocal: extractCentre };

/**
 * Takes the first channel's length for all, so channels have to be equally long; no channels count
 * as 0 samples.
 */
const lengthOf = (ch: Channels) => ch[0]?.length ?? 0;

/** The mean power spectrum over frames that begin at these samples, in ascending order. */
async function meanSpectrum(
  ch: Channels,
  starts: readonly number[],
  size: number,
  options: WorkOptions,
): Promise<Float32Array> {
  const sum = new Float64Array(binsOf(size));
  const last = starts.at(-1) ?? 0;
  const byWindow: number[][] = [];
  // Every frame goes to the window it begins in. Windows without one stay holes in the array and
  // are skipped below, so a few quiet frames in a long sound cost only a few jobs.
  for (const start of starts) (byWindow[Math.floor(start / WINDOW)] ??= []).push(start);
  await inWindows(
    last + 1,
    async (from, to, signal) => {
      const frames = byWindow[from / WINDOW];
      if (!frames) return;
      // A frame that begins at the window's last sample still needs `size` samples, hence the
      // longer excerpt.
      const sound = excerpt(ch, from, to + size);
      const { value, spare } = await runJob(
        'powerSum',
        { sound, frames, size },
        { signal, transfer: buffersOf(sound.ch) },
      );
      giveBack(spare);
      for (let b = 0; b < sum.length; b++) sum[b] = sum[b]! + value[b]!;
    },
    options,
  );
  // The jobs answer sums, not means, so the division comes once, by the number of all frames.
  // Without any frame, the 1 keeps 0 / 0 from giving NaN.
  return Float32Array.from(sum, (power) => power / Math.max(1, starts.length));
}

function noiseProfile(ch: Channels, rate: number, _p: unknown, options: WorkOptions): Promise<Float32Array> {
  const size = noiseFrame(rate);
  // The frame at 0 counts even when the sound is shorter than it; later ones must fit in whole.
  const starts = [0];
  for (let at = hopOf(size); at + size <= lengthOf(ch); at += hopOf(size)) starts.push(at);
  return meanSpectrum(ch, starts, size, options);
}

/**
 * Finds the noise in the sound itself: one pass measures the energy of each hop, a job picks the
 * quiet frames from these, and a second pass averages their spectra. No progress is reported from
 * here.
 */
async function quietProfile(ch: Channels, rate: number, signal?: AbortSignal): Promise<Float32Array> {
  const length = lengthOf(ch);
  const size = noiseFrame(rate);
  const hop = hopOf(size);
  const energies = new Float64Array(Math.ceil(length / hop));
  await inWindows(
    length,
    async (from, to, stop) => {
      const sound = excerpt(ch, from, to);
      const { value, spare } = await runJob(
        'hopEnergies',
        { sound, hop },
        { signal: stop, transfer: buffersOf(sound.ch) },
      );
      giveBack(spare);
      // `set` drops fractions from its offset, so a window must begin on a whole hop, or its
      // energies would land in the wrong place.
      energies.set(value, from / hop);
    },
    { signal },
  );
  const starts = await runJob('quietFrames', { energies, length, size }, { signal });
  return meanSpectrum(ch, starts, size, { signal });
}

async function reduceNoise(
  ch: Channels,
  rate: number,
  p: NoiseReduction,
  options: WorkOptions,
): Promise<Channels> {
  const length = lengthOf(ch);
  const noise = p.profile ?? (await quietProfile(ch, rate, options.signal));
  const { reduce, sens } = p;
  return throughWindows(
    ch,
    length,
    {
      reach: (from, to) => noiseReach(from, to, length, rate),
      run: (sound, from, to, how) =>
        runJob('gateNoise', { sound, from, to, length, rate, reduce, sens, noise }, how),
    },
    options,
  );
}

async function extractCentre(ch: Channels, rate: number, p: CentreExtraction, options: WorkOptions) {
  if (ch.length < 2) throw new Error('The middle can only be found in stereo.');
  return throughWindows(
    ch.slice(0, 2),
    lengthOf(ch),
    {
      reach: centreReach,
      run: (sound, from, to, how) => runJob('takeCentre', { sound, from, to, rate, p }, how),
    },
    options,
  );
}

/** Each piece continues the one before it, so the windows go one after another. */
async function stretch(
  ch: Channels,
  rate: number,
  { rate: tempo }: { rate: number },
  { progress, signal }: WorkOptions,
): Promise<Channels> {
  const length = lengthOf(ch);
  const { hop } = grainOf(rate);
  const outLength = Math.max(1, Math.round(length / tempo));
  const pieces = Math.ceil(outLength / hop);
  // The input of a window is about its output times the tempo. At tempo 2 a window lays WINDOW / 2
  // samples and reads about WINDOW; below 1 the output sets the limit instead.
  const step = Math.max(1, Math.floor(WINDOW / (hop * Math.max(1, tempo))));
  const out = await newChannels(ch.length, outLength);
  let before = 0;
  for (let first = 0; first < pieces; first += step) {
    const window = { first, last: Math.min(pieces, first + step), length, rate, tempo, before };
    const sound = excerpt(ch, ...stretchReach(window));
    const laid = await runJob('layGrains', { ...window, sound }, { signal, transfer: buffersOf(sound.ch) });
    before = laid.before;
    const at = first * hop;
    for (const [c, part] of laid.ch.entries()) {
      const whole = out[c]!;
      // The end of the last window fades out where this one fades in.
      for (let i = 0; i < hop && at + i < outLength; i++) part[i] = part[i]! + whole[at + i]!;
      // This must follow the adding above, as it writes over the tail that the window before left
      // here. It leaves its own tail too, cut at `outLength`, since `set` throws on samples beyond
      // the end.
      whole.set(part.subarray(0, outLength - at), at);
    }
    giveBack(laid.ch);
    progress?.(window.last / pieces);
  }
  return out;
}
