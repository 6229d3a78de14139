/**
 * Tempo without pitch: short pieces of the sound are laid closer together or further apart, each taken from where
 * it best continues the one before.
 */
import { mixToMono } from '../basics/channels';
import { hann, makeFFT, type Transform } from '../basics/fft';
import { borrow } from '../work/memory';
import type { Excerpt } from './window';

interface Grain {
  /** Samples per piece; each begins half a piece after the one before. */
  size: number;
  hop: number;
  /** How far from its aim a piece may be taken. */
  reach: number;
}

export function grainOf(rate: number): Grain {
  const size = Math.round(rate * 0.04);
  const even = size + (size % 2);
  return { size: even, hop: even / 2, reach: Math.round(rate * 0.012) };
}

/** Pieces first to last (exclusive) of the result. */
export interface StretchWindow {
  sound: Excerpt;
  first: number;
  last: number;
  /** The recording's length. */
  length: number;
  rate: number;
  tempo: number;
  /** Where the piece before the first was taken. */
  before: number;
}

/** The samples that `layGrains` must see. */
export function stretchReach(w: Omit<StretchWindow, 'sound'>): [from: number, to: number] {
  const grain = grainOf(w.rate);
  const from = aimOf(Math.max(0, w.first - 1), w, grain) - grain.reach;
  const to = aimOf(w.last - 1, w, grain) + grain.reach + grain.hop + grain.size;
  return [Math.max(0, Math.min(from, w.before)), Math.min(w.length, to)];
}

function aimOf(
  piece: number,
  { length, tempo }: Pick<StretchWindow, 'length' | 'tempo'>,
  { hop, size }: Grain,
): number {
  return Math.max(0, Math.min(length - size, Math.round(piece * hop * tempo)));
}

/**
 * Finds the place whose sound is most like what would follow. Every fourth sample is compared, at every second
 * place, which a transform does for all places at once.
 */
class Matcher {
  private readonly size: number;
  private readonly fft: Transform;
  private readonly re: Float64Array;
  private readonly im: Float64Array;
  private readonly wantedRe: Float64Array;
  private readonly wantedIm: Float64Array;

  constructor(private readonly grain: Grain) {
    const places = grain.reach / 2 + 2;
    this.size = 2 ** Math.ceil(Math.log2(grain.size / 4 + places + 1));
    this.fft = makeFFT(this.size);
    this.re = new Float64Array(this.size);
    this.im = new Float64Array(this.size);
    this.wantedRe = new Float64Array(this.size);
    this.wantedIm = new Float64Array(this.size);
  }

  /** Positions count within `x`. */
  best(x: Float32Array, next: number, from: number, to: number): number {
    const { size, re, im, wantedRe, wantedIm } = this;
    wantedIm.fill(0);
    let energy = 0;
    for (let i = 0; i < size; i++) {
      const sample = 4 * i < this.grain.size ? (x[next + 4 * i] ?? 0) : 0;
      wantedRe[i] = sample;
      energy += sample * sample;
      // Places 0, 4, 8 … lie in the real part, 2, 6, 10 … in the imaginary one.
      re[i] = x[from + 4 * i] ?? 0;
      im[i] = x[from + 4 * i + 2] ?? 0;
    }
    this.fft(wantedRe, wantedIm);
    this.fft(re, im);
    for (let i = 0; i < size; i++) {
      const r = re[i]!;
      re[i] = r * wantedRe[i]! + im[i]! * wantedIm[i]!;
      im[i] = im[i]! * wantedRe[i]! - r * wantedIm[i]!;
    }
    this.fft(re, im, true);
    // Of places that match equally well the first one counts; the transform's rounding must not decide.
    const margin = 1e-9 * energy;
    let best = from;
    let score = Number.NEGATIVE_INFINITY;
    for (let at = from; at <= to; at += 2) {
      const place = (at - from) >> 1;
      const found = (place & 1 ? im : re)[place >> 1]!;
      if (found > score + margin) {
        score = found;
        best = at;
      }
    }
    return best;
  }
}

/**
 * Gives (last - first) hops of finished sound and half a piece more, to be added to what the next window begins
 * with.
 */
export function layGrains(w: StretchWindow): { ch: Float32Array[]; before: number } {
  const grain = grainOf(w.rate);
  const { size, hop, reach } = grain;
  const { ch, start } = w.sound;
  const mono = mixToMono(ch);
  const matcher = new Matcher(grain);
  const window = hann(size);
  const out = ch.map(() => borrow((w.last - w.first + 1) * hop).fill(0));
  let { before } = w;
  for (let k = w.first; k < w.last; k++) {
    let at = aimOf(k, w, grain);
    if (k > 0) {
      const from = Math.max(0, at - reach);
      const to = Math.min(w.length - size, at + reach);
      if (from <= to) at = matcher.best(mono, before + hop - start, from - start, to - start) + start;
    }
    const end = Math.min(size, w.length - at);
    const to = (k - w.first) * hop;
    for (let c = 0; c < ch.length; c++) {
      const x = ch[c]!;
      const y = out[c]!;
      for (let i = 0; i < end; i++) {
        // Nothing comes before the first piece that could fade out as it fades in.
        y[to + i] = y[to + i]! + x[at - start + i]! * (k === 0 && i < hop ? 1 : window[i]!);
      }
    }
    before = at;
  }
  return { ch: out, before };
}
