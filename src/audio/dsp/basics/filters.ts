/** Second-order filters and the level that a signal has from moment to moment. */

/** "hp" cuts below, "lp" above, "notch" one frequency; "peak" raises or lowers a band by the gain. */
export type FilterKind = 'hp' | 'lp' | 'notch' | 'peak';
export type Coefficients = readonly [b0: number, b1: number, b2: number, a1: number, a2: number];

export function biquadCoeffs(
  kind: FilterKind,
  frequency: number,
  q: number,
  rate: number,
  gain = 0,
): Coefficients {
  // At half the rate the formulas end in a division by zero.
  const angle = (2 * Math.PI * Math.min(frequency, rate / 2 - 10)) / rate;
  const cos = Math.cos(angle);
  const alpha = Math.sin(angle) / (2 * q);
  if (kind === 'peak') {
    const a = 10 ** (gain / 40);
    return over(1 + alpha / a, 1 + alpha * a, -2 * cos, 1 - alpha * a, -2 * cos, 1 - alpha / a);
  }
  const [side, middle] =
    kind === 'hp' ? [(1 + cos) / 2, -(1 + cos)] : kind === 'lp' ? [(1 - cos) / 2, 1 - cos] : [1, -2 * cos];
  return over(1 + alpha, side, middle, side, -2 * cos, 1 - alpha);
}

function over(a0: number, b0: number, b1: number, b2: number, a1: number, a2: number): Coefficients {
  return [b0 / a0, b1 / a0, b2 / a0, a1 / a0, a2 / a0];
}

/** The filtered channel, from silence on. */
export function biquad(
  x: Float32Array,
  b0: number,
  b1: number,
  b2: number,
  a1: number,
  a2: number,
): Float32Array {
  const out = new Float32Array(x.length);
  let x1 = 0;
  let x2 = 0;
  let y1 = 0;
  let y2 = 0;
  for (let i = 0; i < x.length; i++) {
    const now = x[i]!;
    const y = b0 * now + b1 * x1 + b2 * x2 - a1 * y1 - a2 * y2;
    x2 = x1;
    x1 = now;
    y2 = y1;
    y1 = y;
    out[i] = y;
  }
  return out;
}

export function filterBiquad(
  x: Float32Array,
  kind: FilterKind,
  frequency: number,
  q: number,
  rate: number,
  gain = 0,
): Float32Array {
  return biquad(x, ...biquadCoeffs(kind, frequency, q, rate, gain));
}

/** How far a smoothed value goes on in one sample towards its aim, for a time constant in seconds. */
export function holdOf(seconds: number, rate: number): number {
  return Math.exp(-1 / (rate * seconds));
}
