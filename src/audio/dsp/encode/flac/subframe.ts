/** One channel of a block, written in whichever way takes the fewest bits. */
import type { BitWriter } from './bit-writer';
import { bestCurve, flacResidual, type Weights, weightedResidual } from './prediction';
import { planResidual, type RicePlan, writeResidual } from './rice';

/** Kinds of subframe, as they stand in its first byte. */
const CONSTANT = 0x00;
const VERBATIM = 0x01;
const CURVE = 0x08;
const WEIGHTED = 0x20;

/** Weights take room themselves, so a curve may be as good although its differences are larger by this much. */
const CURVE_MARGIN = 1.2;

/** Made once for a file: fresh arrays for each block would take longer than filling them. */
export class SubframeWriter {
  private codes = [new Int32Array(0), new Int32Array(0)] as const;

  constructor(blockSize: number) {
    this.codes = [new Int32Array(blockSize), new Int32Array(blockSize)];
  }

  /**
   * `unused` zeros were taken off the end of each sample, which now has `bits`. `weights` are those that suit the
   * block, if there are any.
   */
  write(
    out: BitWriter,
    x: Int32Array,
    length: number,
    bits: number,
    unused: number,
    weights: Weights | null,
  ): void {
    if (isConstant(x, length)) {
      out.bits(CONSTANT << 1, 8);
      out.bits(x[0]! << unused, bits + unused);
      return;
    }
    const head = (kind: number) => {
      out.bits((kind << 1) | (unused > 0 ? 1 : 0), 8);
      if (unused > 0) out.unary(unused - 1);
    };
    const first = (count: number) => {
      for (let i = 0; i < count; i++) out.bits(x[i]!, bits);
    };

    const [curveCodes, weightedCodes] = this.codes;
    let weighted: RicePlan | null = null;
    let weightedBits = length * bits;
    if (weights && weightedResidual(x, length, weights, weightedCodes)) {
      weighted = planResidual(weightedCodes, length - weights.order, length, weights.order);
      weightedBits = weighted.bits + 9 + weights.order * (bits + weights.precision);
    }
    let order = 0;
    let curve: RicePlan | null = null;
    let curveBits = Number.POSITIVE_INFINITY;
    if (!weighted || curveMayDo(x, length >> 3, weightedCodes)) {
      order = bestCurve(x, length).order;
      curve = planResidual(curveCodes, flacResidual(x, length, order, curveCodes), length, order);
      curveBits = curve.bits + order * bits;
    }
    if (weightedBits >= Math.min(curveBits, length * bits)) weighted = null;

    if (weights && weighted) {
      head(WEIGHTED | (weights.order - 1));
      first(weights.order);
      out.bits(weights.precision - 1, 4);
      out.bits(weights.shift, 5);
      for (let j = 0; j < weights.order; j++) out.bits(weights.values[j]!, weights.precision);
      writeResidual(out, weightedCodes, length, weights.order, weighted);
    } else if (curve && curveBits < length * bits) {
      head(CURVE | order);
      first(order);
      writeResidual(out, curveCodes, length, order, curve);
    } else {
      head(VERBATIM);
      first(length);
    }
  }
}

/** Whether a curve is worth trying, by what it leaves of the block's beginning beside what weights left there. */
function curveMayDo(x: Int32Array, length: number, weightedCodes: Int32Array): boolean {
  let sum = 0;
  for (let i = 0; i < length; i++) sum += weightedCodes[i]!;
  // A difference makes a code twice its size.
  return 2 * bestCurve(x, length).mean * length < CURVE_MARGIN * sum + length;
}

function isConstant(x: Int32Array, length: number): boolean {
  for (let i = 1; i < length; i++) if (x[i] !== x[0]) return false;
  return true;
}
