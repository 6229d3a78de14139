/** Guessing each sample from those before it, so that only small differences need to be stored. */

/** Samples that a guess may look back. */
const MOST_ORDER = 8;
/** What a difference may be at most, for its code to fit 32 bits. */
const LIMIT = 2 ** 29;

/** Differences as numbers from 0 up: 0, -1, 1, -2, 2 … become 0, 1, 2, 3, 4. */
const codeOf = (difference: number) => (difference << 1) ^ (difference >> 31);

/** The guess is a straight line or a curve through the last samples. Answers how many codes there are. */
export function flacResidual(x: Int32Array, length: number, order: number, out: Int32Array): number {
  switch (order) {
    case 0:
      for (let i = 0; i < length; i++) out[i] = codeOf(x[i]!);
      break;
    case 1:
      for (let i = 1; i < length; i++) out[i - 1] = codeOf(x[i]! - x[i - 1]!);
      break;
    case 2:
      for (let i = 2; i < length; i++) out[i - 2] = codeOf(x[i]! - 2 * x[i - 1]! + x[i - 2]!);
      break;
    case 3:
      for (let i = 3; i < length; i++) out[i - 3] = codeOf(x[i]! - 3 * (x[i - 1]! - x[i - 2]!) - x[i - 3]!);
      break;
    default:
      for (let i = 4; i < length; i++) {
        out[i - 4] = codeOf(x[i]! - 4 * (x[i - 1]! + x[i - 3]!) + 6 * x[i - 2]! + x[i - 4]!);
      }
  }
  return Math.max(0, length - order);
}

/** The order of those guesses that leaves the least, and the mean size of what it leaves. */
export function bestCurve(x: Int32Array, length: number): { order: number; mean: number } {
  const sums = [0, 0, 0, 0, 0];
  let [sum0, sum1, sum2, sum3, sum4] = [0, 0, 0, 0, 0];
  if (length <= 4) return { order: 0, mean: 0 };
  let a = x[3]!;
  let b = a - x[2]!;
  let c = b - (x[2]! - x[1]!);
  let d = c - (x[2]! - 2 * x[1]! + x[0]!);
  for (let i = 4; i < length; i++) {
    const now = x[i]!;
    const first = now - a;
    const second = first - b;
    const third = second - c;
    sum0 += Math.abs(now);
    sum1 += Math.abs(first);
    sum2 += Math.abs(second);
    sum3 += Math.abs(third);
    sum4 += Math.abs(third - d);
    a = now;
    b = first;
    c = second;
    d = third;
  }
  sums.splice(0, 5, sum0, sum1, sum2, sum3, sum4);
  const order = sums.indexOf(Math.min(...sums));
  return { order, mean: sums[order]! / (length - 4) };
}

/** A guess made for one block: a weighted sum of the samples before. */
export interface Weights {
  order: number;
  /** Whole numbers; the newest sample's comes first. */
  values: Float64Array;
  /** The sum is divided by 2 to this power. */
  shift: number;
  /** Bits of each weight. */
  precision: number;
  /** What the block will take with them, roughly. */
  bits: number;
}

const windows = new Map<number, Float64Array>();

/** Fades a block's ends in and out over a quarter of it each. */
function windowOf(length: number): Float64Array {
  let window = windows.get(length);
  if (!window) {
    const edge = Math.max(1, Math.floor(length / 4));
    window = Float64Array.from({ length }, (_, i) => {
      const inside = Math.min(i, length - 1 - i);
      return inside >= edge ? 1 : 0.5 - 0.5 * Math.cos((Math.PI * inside) / edge);
    });
    // Only the last block of a recording has a length of its own.
    if (windows.size > 4) windows.clear();
    windows.set(length, window);
  }
  return window;
}

/** How alike the block is to itself, moved by 0 to 8 samples. */
export function likeness(x: Int32Array, length: number): Float64Array {
  const window = windowOf(length);
  let [s0, s1, s2, s3, s4, s5, s6, s7, s8] = [0, 0, 0, 0, 0, 0, 0, 0, 0];
  let [p1, p2, p3, p4, p5, p6, p7, p8] = [0, 0, 0, 0, 0, 0, 0, 0];
  for (let i = 0; i < length; i++) {
    const now = x[i]! * window[i]!;
    s0 += now * now;
    s1 += now * p1;
    s2 += now * p2;
    s3 += now * p3;
    s4 += now * p4;
    s5 += now * p5;
    s6 += now * p6;
    s7 += now * p7;
    s8 += now * p8;
    p8 = p7;
    p7 = p6;
    p6 = p5;
    p5 = p4;
    p4 = p3;
    p3 = p2;
    p2 = p1;
    p1 = now;
  }
  return Float64Array.of(s0, s1, s2, s3, s4, s5, s6, s7, s8);
}

/** The same for the mean of two channels, which follows from theirs and from that of their difference. */
export function likenessOfMean(left: Float64Array, right: Float64Array, side: Float64Array): Float64Array {
  return left.map((value, lag) => (2 * (value + right[lag]!) - side[lag]!) / 4);
}

/** The weights that leave the least of a block of this likeness; null when there is nothing to guess. */
export function fitWeights(like: Float64Array, length: number, bits: number): Weights | null {
  if (!(like[0]! > 0)) return null;
  const precision = bits <= 17 ? 12 : 15;

  // Levinson and Durbin's way: each order's weights follow from those of the one below.
  let error = like[0]!;
  const weights = new Float64Array(MOST_ORDER);
  let best: Float64Array | null = null;
  let bestBits = Number.POSITIVE_INFINITY;
  for (let order = 1; order <= Math.min(MOST_ORDER, length - 1); order++) {
    let rest = like[order]!;
    for (let j = 1; j < order; j++) rest -= weights[j - 1]! * like[order - j]!;
    const reflection = rest / error;
    for (let j = 0; j < (order - 1) >> 1; j++) {
      const low = weights[j]!;
      const high = weights[order - 2 - j]!;
      weights[j] = low - reflection * high;
      weights[order - 2 - j] = high - reflection * low;
    }
    if ((order - 1) % 2 === 1) weights[(order - 1) >> 1]! *= 1 - reflection;
    weights[order - 1] = reflection;
    error *= 1 - reflection * reflection;
    const perSample = error > 0 ? Math.max(0, 0.5 * Math.log2((0.5 * error) / length)) : 0;
    const total = perSample * (length - order) + order * (bits + precision);
    if (total < bestBits) {
      bestBits = total;
      best = weights.slice(0, order);
    }
    if (!(error > 0)) break;
  }
  return best && quantise(best, precision, bestBits);
}

function quantise(exact: Float64Array, precision: number, bits: number): Weights | null {
  const largest = exact.reduce((most, weight) => Math.max(most, Math.abs(weight)), 0);
  if (!(largest > 0) || !Number.isFinite(largest)) return null;
  const most = 2 ** (precision - 1) - 1;
  const shift = Math.min(15, precision - 2 - Math.floor(Math.log2(largest)));
  if (shift < 0) return null;
  const values = new Float64Array(MOST_ORDER);
  // What rounding takes from one weight goes to the next.
  let carried = 0;
  for (const [j, weight] of exact.entries()) {
    carried += weight * 2 ** shift;
    values[j] = Math.max(-most - 1, Math.min(most, Math.round(carried)));
    carried -= values[j]!;
  }
  return { order: exact.length, values, shift, precision, bits };
}

/** False when a difference is too large for a code. */
export function weightedResidual(x: Int32Array, length: number, weights: Weights, out: Int32Array): boolean {
  const { order, values, shift } = weights;
  const scale = 2 ** -shift;
  const [w1, w2, w3, w4, w5, w6, w7, w8] = values as unknown as number[];
  const back = (n: number) => (order >= n ? x[order - n]! : 0);
  let [p1, p2, p3, p4, p5, p6, p7, p8] = [
    back(1),
    back(2),
    back(3),
    back(4),
    back(5),
    back(6),
    back(7),
    back(8),
  ];
  for (let i = order; i < length; i++) {
    const guess = w1! * p1 + w2! * p2 + w3! * p3 + w4! * p4 + (w5! * p5 + w6! * p6 + w7! * p7 + w8! * p8);
    const now = x[i]!;
    const difference = now - Math.floor(guess * scale);
    if (difference > LIMIT || difference < -LIMIT) return false;
    out[i - order] = codeOf(difference);
    p8 = p7;
    p7 = p6;
    p6 = p5;
    p5 = p4;
    p4 = p3;
    p3 = p2;
    p2 = p1;
    p1 = now;
  }
  return true;
}
