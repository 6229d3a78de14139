/** The Fourier transform that everything spectral here uses. */

/** Transforms both arrays in place; the inverse gives back what the forward one was given. */
export type Transform = (re: Float64Array, im: Float64Array, inverse?: boolean) => void;

export interface FftKit {
  makeFFT(size: number): Transform;
  hann(size: number): Float64Array;
}

/** The periodic Hann window: shifted by half or a quarter of its length, its copies add up evenly. */
export function hann(size: number): Float64Array {
  return Float64Array.from({ length: size }, (_, i) => 0.5 - 0.5 * Math.cos((2 * Math.PI * i) / size));
}

const made = new Map<number, Transform>();

/** A transform for `size` samples, a power of two. */
export function makeFFT(size: number): Transform {
  let transform = made.get(size);
  if (!transform) {
    transform = prepare(size);
    made.set(size, transform);
  }
  return transform;
}

/**
 * The transform goes through the data two levels at a time, and each pass reads its factors in a row, which is what
 * makes it fast on large sizes.
 */
function prepare(size: number): Transform {
  const levels = Math.round(Math.log2(size));
  if (2 ** levels !== size) throw new RangeError(`A transform needs a power of two, not ${size}.`);
  const swaps = bitReversal(levels);
  const passes: { quarter: number; factors: Float64Array }[] = [];
  for (let quarter = levels % 2 === 0 ? 4 : 2; quarter < size; quarter *= 4) {
    passes.push({ quarter, factors: factorsOf(quarter) });
  }

  const forward = (re: Float64Array, im: Float64Array) => {
    for (let s = 0; s < swaps.length; s += 2) {
      const i = swaps[s]!;
      const j = swaps[s + 1]!;
      const r = re[i]!;
      re[i] = re[j]!;
      re[j] = r;
      const m = im[i]!;
      im[i] = im[j]!;
      im[j] = m;
    }
    if (levels % 2 === 0) firstFour(re, im, size);
    else firstTwo(re, im, size);
    for (const { quarter, factors } of passes) combine(re, im, size, quarter, factors);
  };

  return (re, im, inverse = false) => {
    if (!inverse) {
      forward(re, im);
      return;
    }
    // With its parts exchanged, the forward transform runs backwards.
    forward(im, re);
    const scale = 1 / size;
    for (let i = 0; i < size; i++) {
      re[i] = re[i]! * scale;
      im[i] = im[i]! * scale;
    }
  };
}

export const fftKit: FftKit = { makeFFT, hann };

/** Pairs of positions to exchange so that a transform may work from the smallest parts up. */
function bitReversal(levels: number): Uint32Array {
  const size = 2 ** levels;
  const swaps: number[] = [];
  const reversed = new Uint32Array(size);
  for (let i = 1; i < size; i++) {
    reversed[i] = (reversed[i >> 1]! >> 1) | (i & 1 ? size >> 1 : 0);
    if (reversed[i]! > i) swaps.push(i, reversed[i]!);
  }
  return Uint32Array.from(swaps);
}

/** Cosine and negative sine of one, two and three times each angle of a pass, side by side. */
function factorsOf(quarter: number): Float64Array {
  const factors = new Float64Array(6 * quarter);
  for (let k = 0; k < quarter; k++) {
    const angle = (2 * Math.PI * k) / (4 * quarter);
    for (let times = 1; times <= 3; times++) {
      factors[6 * k + 2 * times - 2] = Math.cos(times * angle);
      factors[6 * k + 2 * times - 1] = -Math.sin(times * angle);
    }
  }
  return factors;
}

function firstTwo(re: Float64Array, im: Float64Array, size: number): void {
  for (let i = 0; i < size; i += 2) {
    const r = re[i + 1]!;
    const m = im[i + 1]!;
    re[i + 1] = re[i]! - r;
    im[i + 1] = im[i]! - m;
    re[i] = re[i]! + r;
    im[i] = im[i]! + m;
  }
}

function firstFour(re: Float64Array, im: Float64Array, size: number): void {
  if (size < 4) return;
  for (let i = 0; i < size; i += 4) {
    const sumR = re[i]! + re[i + 1]!;
    const sumI = im[i]! + im[i + 1]!;
    const difR = re[i]! - re[i + 1]!;
    const difI = im[i]! - im[i + 1]!;
    const sumR2 = re[i + 2]! + re[i + 3]!;
    const sumI2 = im[i + 2]! + im[i + 3]!;
    const difR2 = re[i + 2]! - re[i + 3]!;
    const difI2 = im[i + 2]! - im[i + 3]!;
    re[i] = sumR + sumR2;
    im[i] = sumI + sumI2;
    re[i + 1] = difR + difI2;
    im[i + 1] = difI - difR2;
    re[i + 2] = sumR - sumR2;
    im[i + 2] = sumI - sumI2;
    re[i + 3] = difR - difI2;
    im[i + 3] = difI + difR2;
  }
}

/** Joins four finished parts of `quarter` samples each into one, all through the data. */
function combine(re: Float64Array, im: Float64Array, size: number, quarter: number, factors: Float64Array) {
  for (let start = 0; start < size; start += 4 * quarter) {
    for (let k = 0, f = 0; k < quarter; k++, f += 6) {
      const a = start + k;
      const b = a + quarter;
      const c = b + quarter;
      const d = c + quarter;
      // In bit-reversed order the second part carries the doubled angle.
      const bR = re[b]! * factors[f + 2]! - im[b]! * factors[f + 3]!;
      const bI = re[b]! * factors[f + 3]! + im[b]! * factors[f + 2]!;
      const cR = re[c]! * factors[f]! - im[c]! * factors[f + 1]!;
      const cI = re[c]! * factors[f + 1]! + im[c]! * factors[f]!;
      const dR = re[d]! * factors[f + 4]! - im[d]! * factors[f + 5]!;
      const dI = re[d]! * factors[f + 5]! + im[d]! * factors[f + 4]!;
      const sumR = re[a]! + bR;
      const sumI = im[a]! + bI;
      const difR = re[a]! - bR;
      const difI = im[a]! - bI;
      const sumR2 = cR + dR;
      const sumI2 = cI + dI;
      const difR2 = cR - dR;
      const difI2 = cI - dI;
      re[a] = sumR + sumR2;
      im[a] = sumI + sumI2;
      re[b] = difR + difI2;
      im[b] = difI - difR2;
      re[c] = sumR - sumR2;
      im[c] = sumI - sumI2;
      re[d] = difR - difI2;
      im[d] = difI + difR2;
    }
  }
}
