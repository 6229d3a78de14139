/**
 * Speech without its noise: a model tells, for every 10 ms, how much of each band to keep, and how the bins of the
 * voice follow from the frames around them.
 */
import { bluesteinDft } from '../basics/dft';

export const DFN_RATE = 48_000;
const FRAME = 960;
const HOP = 480;
const BINS = 481;
const BANDS = 32;
/** The lowest bins, where the voice lies. */
const VOICE = 96;
const TAPS = 5;
/** How fast the running means follow, per frame. */
const FOLLOW = 0.01;

export interface DeepFilterTables {
  /** How much each bin adds to each band. */
  fwd: Float32Array;
  /** How much of each band's gain each bin takes. */
  inv: Float32Array;
  win: Float32Array;
}

/** The tables as they lie in their file. */
export function deepFilterTables(file: Uint8Array<ArrayBuffer>): DeepFilterTables {
  const values = new Float32Array(file.buffer, file.byteOffset, 2 * BINS * BANDS + FRAME);
  return {
    fwd: values.subarray(0, BINS * BANDS),
    inv: values.subarray(BINS * BANDS, 2 * BINS * BANDS),
    win: values.subarray(2 * BINS * BANDS),
  };
}

export interface DeepFilterOutput {
  /** Per frame and band. */
  mask: Float32Array;
  /** Per tap, frame and bin: real and imaginary. */
  coefs: Float32Array;
}

export type RunDeepFilter = (
  features: { bands: Float32Array; voice: Float32Array },
  frames: number,
) => Promise<DeepFilterOutput>;

const dft = bluesteinDft(FRAME);

interface Spectra {
  frames: number;
  /** Bins 0 to 480 of each frame. */
  re: Float32Array;
  im: Float32Array;
}

function analyse(x: Float32Array, win: Float32Array): Spectra {
  const frames = Math.ceil((x.length + FRAME) / HOP);
  const re = new Float32Array(frames * BINS);
  const im = new Float32Array(frames * BINS);
  const frameRe = new Float64Array(FRAME);
  const frameIm = new Float64Array(FRAME);
  for (let frame = 0; frame < frames; frame++) {
    const start = frame * HOP - HOP;
    for (let i = 0; i < FRAME; i++) frameRe[i] = (x[start + i] ?? 0) * win[i]!;
    frameIm.fill(0);
    dft(frameRe, frameIm);
    for (let bin = 0; bin < BINS; bin++) {
      re[frame * BINS + bin] = frameRe[bin]! / FRAME;
      im[frame * BINS + bin] = frameIm[bin]! / FRAME;
    }
  }
  return { frames, re, im };
}

/** Each band's level, against what it has been so far. */
function bandFeatures({ frames, re, im }: Spectra, fwd: Float32Array): Float32Array {
  const features = new Float32Array(frames * BANDS);
  const mean = Float64Array.from({ length: BANDS }, (_, band) => -60 - (30 * band) / (BANDS - 1));
  const energy = new Float64Array(BANDS);
  for (let frame = 0; frame < frames; frame++) {
    energy.fill(0);
    for (let bin = 0; bin < BINS; bin++) {
      const at = frame * BINS + bin;
      const power = re[at]! * re[at]! + im[at]! * im[at]!;
      for (let band = 0; band < BANDS; band++) {
        const weight = fwd[bin * BANDS + band]!;
        if (weight !== 0) energy[band] = energy[band]! + power * weight;
      }
    }
    for (let band = 0; band < BANDS; band++) {
      const level = 10 * Math.log10(energy[band]! + 1e-10);
      mean[band] = FOLLOW * level + (1 - FOLLOW) * mean[band]!;
      features[frame * BANDS + band] = (level - mean[band]!) / 40;
    }
  }
  return features;
}

/** The voice's bins, each against its size so far: all real parts, then all imaginary ones. */
function voiceFeatures({ frames, re, im }: Spectra): Float32Array {
  const features = new Float32Array(2 * frames * VOICE);
  const mean = Float64Array.from({ length: VOICE }, (_, bin) => 0.001 - (0.0009 * bin) / (VOICE - 1));
  for (let frame = 0; frame < frames; frame++) {
    for (let bin = 0; bin < VOICE; bin++) {
      const at = frame * BINS + bin;
      mean[bin] = FOLLOW * Math.hypot(re[at]!, im[at]!) + (1 - FOLLOW) * mean[bin]!;
      const size = Math.sqrt(mean[bin]!);
      features[frame * VOICE + bin] = re[at]! / size;
      features[(frames + frame) * VOICE + bin] = im[at]! / size;
    }
  }
  return features;
}

/** Cleans one stretch of one channel at 48 kHz. */
export async function deepFilter(
  x: Float32Array,
  tables: DeepFilterTables,
  run: RunDeepFilter,
): Promise<Float32Array<ArrayBuffer>> {
  const spectra = analyse(x, tables.win);
  const { frames, re, im } = spectra;
  const { mask, coefs } = await run(
    { bands: bandFeatures(spectra, tables.fwd), voice: voiceFeatures(spectra) },
    frames,
  );
  const { inv, win } = tables;
  const out = new Float32Array(x.length);
  const frameRe = new Float64Array(FRAME);
  const frameIm = new Float64Array(FRAME);
  const rest = new Float64Array(HOP);
  for (let frame = 0; frame < frames; frame++) {
    for (let bin = 0; bin < BINS; bin++) {
      const at = frame * BINS + bin;
      let r = 0;
      let i = 0;
      if (bin < VOICE) {
        for (let tap = 0; tap < TAPS; tap++) {
          const other = frame + tap - 2;
          if (other < 0 || other >= frames) continue;
          const c = 2 * ((tap * frames + frame) * VOICE + bin);
          const xr = re[other * BINS + bin]!;
          const xi = im[other * BINS + bin]!;
          r += coefs[c]! * xr - coefs[c + 1]! * xi;
          i += coefs[c]! * xi + coefs[c + 1]! * xr;
        }
      } else {
        let gain = 0;
        for (let band = 0; band < BANDS; band++) gain += mask[frame * BANDS + band]! * inv[band * BINS + bin]!;
        r = re[at]! * gain;
        i = im[at]! * gain;
      }
      // With its parts' sign turned, the forward transform runs backwards.
      const edge = bin === 0 || bin === BINS - 1;
      frameRe[bin] = r;
      frameIm[bin] = edge ? 0 : -i;
      if (!edge) {
        frameRe[FRAME - bin] = r;
        frameIm[FRAME - bin] = i;
      }
    }
    dft(frameRe, frameIm);
    const start = frame * HOP - HOP;
    for (let n = 0; n < HOP; n++) {
      const at = start + n;
      if (at >= 0 && at < out.length) out[at] = frameRe[n]! * win[n]! + rest[n]!;
      rest[n] = frameRe[HOP + n]! * win[HOP + n]!;
    }
  }
  return out;
}
