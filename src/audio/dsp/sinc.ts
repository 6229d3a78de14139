/** Reading sound between its samples, without the images and aliases that simple interpolation adds. */

/** Zero crossings on each side; more of them make the edge at half the rate steeper. */
const CROSSINGS = 64;
/** Table entries per crossing; what lies between them is read linearly. */
const STEPS = 512;
/** Window shape: about 100 dB between what passes and what doesn't. */
const BETA = 10;
/** What passes, as a part of half the lower rate. */
const PASS = 0.955;

let table: Float64Array | null = null;

function bessel(x: number): number {
  let sum = 1;
  let term = 1;
  for (let k = 1; term > 1e-12 * sum; k++) {
    term *= (x / (2 * k)) ** 2;
    sum += term;
  }
  return sum;
}

function makeTable(): Float64Array {
  const size = CROSSINGS * STEPS;
  const made = new Float64Array(size + 2);
  for (let i = 0; i < size; i++) {
    const x = i / STEPS;
    const sinc = x === 0 ? PASS : Math.sin(Math.PI * PASS * x) / (Math.PI * x);
    made[i] = (sinc * bessel(BETA * Math.sqrt(1 - (x / CROSSINGS) ** 2))) / bessel(BETA);
  }
  return made;
}

/** `length` samples read `step` samples apart, the first at the first one. */
export function sincResample(x: Float32Array, step: number, length: number): Float32Array {
  table ??= makeTable();
  const out = new Float32Array(length);
  // Read faster, the sound must lose what would not fit below half the new rate.
  const width = Math.max(1, step);
  const reach = CROSSINGS * width;
  for (let i = 0; i < length; i++) {
    const at = i * step;
    const first = Math.max(0, Math.ceil(at - reach));
    const last = Math.min(x.length - 1, Math.floor(at + reach));
    let sum = 0;
    for (let n = first; n <= last; n++) {
      const place = (Math.abs(at - n) / width) * STEPS;
      const entry = Math.floor(place);
      const low = table[entry]!;
      sum += x[n]! * (low + (place - entry) * (table[entry + 1]! - low));
    }
    out[i] = sum / width;
  }
  return out;
}
