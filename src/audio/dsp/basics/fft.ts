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
  for (let quarter = levels % 2 === 0 ? 4 : 8; quarter < size; quarter *= 4) {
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
    if (size === 2) onlyTwo(re, im);
    else if (levels % 2 === 0) firstFour(re, im, size);
    else firstEight(re, im, size);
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

function onlyTwo(re: Float64Array, im: Float64Array): void {
  const [r, m] = [re[0]!, im[0]!];
  re[0] = r + re[1]!;
  im[0] = m + im[1]!;
  re[1] = r - re[1]!;
  im[1] = m - im[1]!;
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

function firstEight(re: Float64Array, im: Float64Array, size: number): void {
  firstFour(re, im, size);
  for (let i = 0; i < size; i += 8) {
    // The second four, turned by nothing, an eighth, a quarter and three eighths.
    const r1 = Math.SQRT1_2 * (re[i + 5]! + im[i + 5]!);
    const m1 = Math.SQRT1_2 * (im[i + 5]! - re[i + 5]!);
    const r3 = Math.SQRT1_2 * (im[i + 7]! - re[i + 7]!);
    const m3 = -Math.SQRT1_2 * (re[i + 7]! + im[i + 7]!);
    add(re, im, i, re[i + 4]!, im[i + 4]!);
    add(re, im, i + 1, r1, m1);
    add(re, im, i + 2, im[i + 6]!, -re[i + 6]!);
    add(re, im, i + 3, r3, m3);
  }
}

/** Sum and difference of a value and another, which takes the place four further on. */
function add(re: Float64Array, im: Float64Array, i: number, r: number, m: number): void {
  const ownR = re[i]!;
  const ownM = im[i]!;
  re[i] = ownR + r;
  im[i] = ownM + m;
  re[i + 4] = ownR - r;
  im[i + 4] = ownM - m;
}

/** Joins four finished parts of `quarter` samples each into one, all through the data. */
function combine(re: Float64Array, im: Float64Array, size: number, quarter: number, factors: Float64Array) {
  const whole = 4 * quarter;
  if (quarter <= 16) {
    // Few factors and many parts: each factor is read once for all of them.
    for (let k = 0; k < quarter; k++)
      for (let a = k; a < size; a += whole) join(re, im, a, quarter, factors, 6 * k);
  } else {
    for (let start = 0; start < size; start += whole) {
      for (let k = 0; k < quarter; k++) join(re, im, start + k, quarter, factors, 6 * k);
    }
  }
}

/** All is read before anything is written: the compiler can't know that the arrays are not one. */
function join(
  re: Float64Array,
  im: Float64Array,
  a: number,
  quarter: number,
  factors: Float64Array,
  f: number,
) {
  const b = a + quarter;
  const c = b + quarter;
  const d = c + quarter;
  const aR = re[a]!;
  const aI = im[a]!;
  const bR = re[b]!;
  const bI = im[b]!;
  const cR = re[c]!;
  const cI = im[c]!;
  const dR = re[d]!;
  const dI = im[d]!;
  const cos1 = factors[f]!;
  const sin1 = factors[f + 1]!;
  const cos2 = factors[f + 2]!;
  const sin2 = factors[f + 3]!;
  const cos3 = factors[f + 4]!;
  const sin3 = factors[f + 5]!;
  // In bit-reversed order the second part carries the doubled angle.
  const turnedBR = bR * cos2 - bI * sin2;
  const turnedBI = bR * sin2 + bI * cos2;
  const turnedCR = cR * cos1 - cI * sin1;
  const turnedCI = cR * sin1 + cI * cos1;
  const turnedDR = dR * cos3 - dI * sin3;
  const turnedDI = dR * sin3 + dI * cos3;
  const sumR = aR + turnedBR;
  const sumI = aI + turnedBI;
  const difR = aR - turnedBR;
  const difI = aI - turnedBI;
  const sumR2 = turnedCR + turnedDR;
  const sumI2 = turnedCI + turnedDI;
  const difR2 = turnedCR - turnedDR;
  const difI2 = turnedCI - turnedDI;
  re[a] = sumR + sumR2;
  im[a] = sumI + sumI2;
  re[b] = difR + difI2;
  im[b] = difI - difR2;
  re[c] = sumR - sumR2;
  im[c] = sumI - sumI2;
  re[d] = difR - difI2;
  im[d] = difI + difR2;
}
