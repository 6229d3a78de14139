/** Harsh S sounds, softened without dulling the rest. */
import { dbToGain } from '../../../shell';
import { biquadCoeffs, type Coefficients, holdOf } from '../basics/filters';

export interface DeEssing {
  /** Where the S sounds begin, in Hz. */
  freq: number;
  /** How far they may go down, in dB. */
  reduce: number;
}

/** The band may make up this part of the sound before it counts as harsh. */
const SHARE = 0.2;
const BLOCK = 1 << 16;
/** After so many samples nothing is left of what the filter has heard. */
const TAIL = 4096;

/**
 * The band of one channel, block by block. The filter runs over each block forwards and backwards: a band that
 * lags behind the sound could not be taken out of it, and would even add to it near the edge.
 */
class Band {
  readonly wave = new Float64Array(BLOCK + TAIL);
  private x1 = 0;
  private x2 = 0;
  private y1 = 0;
  private y2 = 0;

  constructor(private readonly coefficients: Coefficients) {}

  read(x: Float32Array, from: number, to: number): void {
    const [b0, b1, b2, a1, a2] = this.coefficients;
    const { wave } = this;
    const end = Math.min(x.length, to + TAIL) - from;
    let { x1, x2, y1, y2 } = this;
    for (let i = 0; i < end; i++) {
      if (i === to - from) Object.assign(this, { x1, x2, y1, y2 });
      const now = x[from + i]!;
      const y = b0 * now + b1 * x1 + b2 * x2 - a1 * y1 - a2 * y2;
      x2 = x1;
      x1 = now;
      y2 = y1;
      y1 = y;
      wave[i] = y;
    }
    x1 = x2 = y1 = y2 = 0;
    for (let i = end - 1; i >= 0; i--) {
      const now = wave[i]!;
      const y = b0 * now + b1 * x1 + b2 * x2 - a1 * y1 - a2 * y2;
      x2 = x1;
      x1 = now;
      y2 = y1;
      y1 = y;
      wave[i] = y;
    }
  }
}

/** Works in place. Answers whether it found anything to soften, judged by every 64th sample. */
export function softenEss(
  ch: readonly Float32Array[],
  rate: number,
  p: DeEssing,
  progress?: (fraction: number) => void,
): boolean {
  const length = ch[0]?.length ?? 0;
  const up = holdOf(0.0005, rate);
  const down = holdOf(0.03, rate);
  const fall = holdOf(0.001, rate);
  const rise = holdOf(0.02, rate);
  const floor = dbToGain(-p.reduce);
  const quiet = dbToGain(-50);
  const bands = ch.map(() => new Band(biquadCoeffs('hp', p.freq, Math.SQRT1_2, rate)));
  const bandLevels = new Float64Array(ch.length);
  const fullLevels = new Float64Array(ch.length);
  let gain = 1;
  let found = false;
  for (let from = 0; from < length; from += BLOCK) {
    const to = Math.min(length, from + BLOCK);
    for (const [c, band] of bands.entries()) band.read(ch[c]!, from, to);
    for (let i = from; i < to; i++) {
      let harsh = 0;
      let full = 0;
      for (let c = 0; c < ch.length; c++) {
        const bandSize = Math.abs(bands[c]!.wave[i - from]!);
        const fullSize = Math.abs(ch[c]![i]!);
        const bandLevel = bandLevels[c]!;
        const fullLevel = fullLevels[c]!;
        bandLevels[c] = bandSize + (bandSize > bandLevel ? up : down) * (bandLevel - bandSize);
        fullLevels[c] = fullSize + (fullSize > fullLevel ? up : down) * (fullLevel - fullSize);
        harsh = Math.max(harsh, bandLevels[c]!);
        full = Math.max(full, fullLevels[c]!);
      }
      const share = full > 1e-9 ? harsh / full : 0;
      const wanted = harsh > quiet && share > SHARE ? Math.max(floor, SHARE / share) : 1;
      gain = wanted + (wanted < gain ? fall : rise) * (gain - wanted);
      for (let c = 0; c < ch.length; c++) ch[c]![i] = ch[c]![i]! + bands[c]!.wave[i - from]! * (gain - 1);
      if (i % 64 === 0 && gain < 0.9) found = true;
    }
    progress?.(to / length);
  }
  return found;
}
