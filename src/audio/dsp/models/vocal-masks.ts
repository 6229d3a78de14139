/** The vocals of a song by a model that gives, for every bin of both channels, how to turn and scale it. */
import { hann, makeFFT } from '../basics/fft';

export const VOCAL_RATE = 44_100;
/** Samples per run of the model, and from one run to the next. */
export const CHUNK = 484_659;
const STEP = 352_800;
const SIZE = 2048;
const BINS = SIZE / 2 + 1;
const HOP = 441;
const FRAMES = 1100;
/** Bins of both channels by turns, frames, real and imaginary. */
export const SPECTRA_SHAPE = [1, 2 * BINS, FRAMES, 2] as const;

type Stereo = readonly [Float32Array, Float32Array];
export type RunMasks = (spectra: Float32Array) => Promise<Float32Array>;

const fft = makeFFT(SIZE);
const window = hann(SIZE);

/** The sample that stands at a place before or behind the chunk: it goes on as if mirrored there. */
function mirrored(at: number): number {
  if (at < 0) return -at;
  return at < CHUNK ? at : 2 * CHUNK - 2 - at;
}

const place = (bin: number, channel: number, frame: number) => 2 * ((2 * bin + channel) * FRAMES + frame);

function analyse([left, right]: Stereo): Float32Array {
  const spectra = new Float32Array(2 * BINS * FRAMES * 2);
  const re = new Float64Array(SIZE);
  const im = new Float64Array(SIZE);
  for (let frame = 0; frame < FRAMES; frame++) {
    const start = frame * HOP - SIZE / 2;
    for (let i = 0; i < SIZE; i++) {
      const at = mirrored(start + i);
      re[i] = left[at]! * window[i]!;
      im[i] = right[at]! * window[i]!;
    }
    // Two real signals share one complex transform.
    fft(re, im);
    for (let bin = 0; bin < BINS; bin++) {
      const other = (SIZE - bin) % SIZE;
      const l = place(bin, 0, frame);
      const r = place(bin, 1, frame);
      spectra[l] = (re[bin]! + re[other]!) / 2;
      spectra[l + 1] = (im[bin]! - im[other]!) / 2;
      spectra[r] = (im[bin]! + im[other]!) / 2;
      spectra[r + 1] = (re[other]! - re[bin]!) / 2;
    }
  }
  return spectra;
}

function resynthesise(spectra: Float32Array, masks: Float32Array): [Float32Array, Float32Array] {
  const out: [Float32Array, Float32Array] = [new Float32Array(CHUNK), new Float32Array(CHUNK)];
  const weights = new Float32Array(CHUNK);
  const re = new Float64Array(SIZE);
  const im = new Float64Array(SIZE);
  const masked = (at: number) =>
    [
      spectra[at]! * masks[at]! - spectra[at + 1]! * masks[at + 1]!,
      spectra[at]! * masks[at + 1]! + spectra[at + 1]! * masks[at]!,
    ] as const;
  for (let frame = 0; frame < FRAMES; frame++) {
    for (let bin = 0; bin < BINS; bin++) {
      const [lr, li] = masked(place(bin, 0, frame));
      const [rr, ri] = masked(place(bin, 1, frame));
      const other = SIZE - bin;
      if (bin === 0 || other === bin) {
        // These two have no imaginary part in a real signal.
        re[bin] = lr;
        im[bin] = rr;
        continue;
      }
      re[bin] = lr - ri;
      im[bin] = li + rr;
      re[other] = lr + ri;
      im[other] = rr - li;
    }
    fft(re, im, true);
    const start = frame * HOP - SIZE / 2;
    for (let i = Math.max(0, -start); i < SIZE && start + i < CHUNK; i++) {
      const at = start + i;
      out[0][at] = out[0][at]! + re[i]! * window[i]!;
      out[1][at] = out[1][at]! + im[i]! * window[i]!;
      weights[at] = weights[at]! + window[i]! * window[i]!;
    }
  }
  for (const channel of out) {
    for (let i = 0; i < CHUNK; i++) channel[i] = channel[i]! / Math.max(1e-8, weights[i]!);
  }
  return out;
}

/** The vocals of both channels at 44.1 kHz. */
export async function vocalsByMasks(
  [left, right]: Stereo,
  run: RunMasks,
  progress: (fraction: number) => void = () => {},
): Promise<[Float32Array<ArrayBuffer>, Float32Array<ArrayBuffer>]> {
  const { length } = left;
  const sums = [new Float32Array(length), new Float32Array(length)] as const;
  const weights = new Float32Array(length);
  const chunks = Math.max(1, Math.ceil((length - CHUNK) / STEP) + 1);
  for (let chunk = 0; chunk < chunks; chunk++) {
    const start = chunk * STEP;
    const part = [left, right].map((channel) => {
      const padded = new Float32Array(CHUNK);
      padded.set(channel.subarray(start, start + CHUNK));
      return padded;
    }) as unknown as Stereo;
    const spectra = analyse(part);
    const vocals = resynthesise(spectra, await run(spectra));
    for (let i = 0; i < CHUNK && start + i < length; i++) {
      const outer = i < CHUNK / 2 ? chunk === 0 : chunk === chunks - 1;
      const weight = outer ? 1 : 0.54 - 0.46 * Math.cos((2 * Math.PI * (i + 0.5)) / CHUNK);
      const at = start + i;
      weights[at] = weights[at]! + weight;
      for (const [c, sum] of sums.entries()) sum[at] = sum[at]! + weight * vocals[c]![i]!;
    }
    progress((chunk + 1) / chunks);
  }
  for (const sum of sums) {
    for (let i = 0; i < length; i++) if (weights[i]! > 0) sum[i] = sum[i]! / weights[i]!;
  }
  return [sums[0], sums[1]];
}
