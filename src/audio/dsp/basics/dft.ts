/** The Fourier transform for lengths that are no power of two, by way of a longer one that is (Bluestein). */
import { makeFFT } from './fft';

/** Transforms both arrays in place, forwards only. */
export function bluesteinDft(size: number): (re: Float64Array, im: Float64Array) => void {
  const long = 2 ** Math.ceil(Math.log2(2 * size - 1));
  const fft = makeFFT(long);
  const cos = new Float64Array(size);
  const sin = new Float64Array(size);
  const kernelRe = new Float64Array(long);
  const kernelIm = new Float64Array(long);
  for (let n = 0; n < size; n++) {
    // Taken modulo a full turn first, the angle stays exact for any length.
    const angle = (Math.PI * ((n * n) % (2 * size))) / size;
    cos[n] = Math.cos(angle);
    sin[n] = Math.sin(angle);
    for (const at of n === 0 ? [0] : [n, long - n]) {
      kernelRe[at] = cos[n]!;
      kernelIm[at] = sin[n]!;
    }
  }
  fft(kernelRe, kernelIm);
  const re = new Float64Array(long);
  const im = new Float64Array(long);
  return (x, y) => {
    re.fill(0);
    im.fill(0);
    for (let n = 0; n < size; n++) {
      re[n] = x[n]! * cos[n]! + y[n]! * sin[n]!;
      im[n] = y[n]! * cos[n]! - x[n]! * sin[n]!;
    }
    fft(re, im);
    for (let k = 0; k < long; k++) {
      const r = re[k]! * kernelRe[k]! - im[k]! * kernelIm[k]!;
      im[k] = re[k]! * kernelIm[k]! + im[k]! * kernelRe[k]!;
      re[k] = r;
    }
    fft(re, im, true);
    for (let n = 0; n < size; n++) {
      x[n] = re[n]! * cos[n]! + im[n]! * sin[n]!;
      y[n] = im[n]! * cos[n]! - re[n]! * sin[n]!;
    }
  };
}
