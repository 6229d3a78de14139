/**
 * Rice codes: a number's high part as that many zeros, its low bits as they are. How many low bits fit best
 * differs along a block, so it is split into partitions with a parameter each.
 */
import type { BitWriter } from './bit-writer';

const MOST_SPLITS = 6;
/** Parameters take 4 bits, or 5 where the sound is too fine for that. */
const SMALL_PARAMETER = 14;
const LARGEST_PARAMETER = 30;

export interface RicePlan {
  /** The block is cut into 2 to this power. */
  splits: number;
  parameters: readonly number[];
  bits: number;
}

/** 1 / 2^k: sums may be too large for shifts, and powers take long. */
const SHARES = Float64Array.from({ length: LARGEST_PARAMETER + 1 }, (_, k) => 2 ** -k);

/** The bits that they take with a parameter. */
const costOf = (sum: number, count: number, k: number) => 4 + count * (k + 1) + Math.floor(sum * SHARES[k]!);

/** The best parameter for numbers of this sum: one of the powers of two around their mean. */
function riceFromSum(sum: number, count: number): number {
  const near = Math.min(LARGEST_PARAMETER - 1, Math.max(0, 31 - Math.clz32(sum / count)));
  let best = Math.max(0, near - 1);
  if (costOf(sum, count, near) < costOf(sum, count, best)) best = near;
  return costOf(sum, count, near + 1) < costOf(sum, count, best) ? near + 1 : best;
}

/** `codes` are the block's numbers, none below zero; the first `order` samples of the block have none. */
export function planResidual(codes: Int32Array, count: number, blockSize: number, order: number): RicePlan {
  let splits = 0;
  while (splits < MOST_SPLITS && blockSize % 2 ** (splits + 1) === 0 && blockSize / 2 ** (splits + 1) > order)
    splits++;
  const size = blockSize / 2 ** splits;
  let sums = new Array<number>(2 ** splits);
  for (let part = 0, i = 0; part < sums.length; part++) {
    const end = Math.min(count, (part + 1) * size - order);
    let sum = 0;
    for (; i < end; i++) sum += codes[i]!;
    sums[part] = sum;
  }

  let best: RicePlan | null = null;
  for (let p = splits; p >= 0; p--) {
    const partition = blockSize / 2 ** p;
    const parameters = new Array<number>(sums.length);
    let bits = 6;
    for (let part = 0; part < sums.length; part++) {
      const count = partition - (part === 0 ? order : 0);
      const parameter = count > 0 ? riceFromSum(sums[part]!, count) : 0;
      parameters[part] = parameter;
      bits += costOf(sums[part]!, count, parameter);
    }
    if (!best || bits < best.bits) best = { splits: p, parameters, bits };
    const pairs = new Array<number>(sums.length >> 1);
    for (let k = 0; k < pairs.length; k++) pairs[k] = sums[2 * k]! + sums[2 * k + 1]!;
    sums = pairs;
  }
  return best!;
}

export function writeResidual(
  out: BitWriter,
  codes: Int32Array,
  blockSize: number,
  order: number,
  plan: RicePlan,
) {
  const large = plan.parameters.some((parameter) => parameter > SMALL_PARAMETER);
  out.bits(large ? 1 : 0, 2);
  out.bits(plan.splits, 4);
  const size = blockSize / 2 ** plan.splits;
  let i = 0;
  for (const [part, k] of plan.parameters.entries()) {
    out.bits(k, large ? 5 : 4);
    const end = (part + 1) * size - order;
    out.codes(codes, i, end, k);
    i = end;
  }
}
