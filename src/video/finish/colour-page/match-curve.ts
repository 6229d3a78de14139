/** Makes curves that give one clip the colours of another: what is rare or frequent there becomes so here. */
import { clamp, luma } from '../../../shell';
import type { CurvePoint } from '../../core';

/** Pixels of each level, 0 to 255. */
export type Histogram = Uint32Array;
export type ClipHistograms = Record<'r' | 'g' | 'b' | 'm', Histogram>;

export function countPixels({ r, g, b, m }: ClipHistograms, data: Uint8ClampedArray): void {
  for (let i = 0; i < data.length; i += 4) {
    const [red, green, blue] = [data[i]!, data[i + 1]!, data[i + 2]!];
    r[red]!++;
    g[green]!++;
    b[blue]!++;
    m[Math.round(luma(red, green, blue))]!++;
  }
}

/** For each level, the part of all pixels that is no brighter. */
function shares(histogram: Histogram): number[] {
  const total = histogram.reduce((sum, count) => sum + count, 0) || 1;
  let sum = 0;
  return Array.from(histogram, (count) => (sum += count) / total);
}

const LEVELS = [0, 16, 40, 72, 112, 152, 192, 224, 255];
/** A level takes the mean of so many on either side: single ones jump. */
const AROUND = 6;
/** Two points at one height would swallow what lies between them. */
const LEAST_RISE = 0.002;

/** The curve from one clip's levels to those of the other; at strength 0 it is straight. */
export function histCurve(own: Histogram, other: Histogram, strength: number): CurvePoint[] {
  const [from, to] = [shares(own), shares(other)];
  let level = 0;
  const map = from.map((share) => {
    while (level < 255 && to[level]! < share) level++;
    return level;
  });
  let before = Number.NEGATIVE_INFINITY;
  return LEVELS.map((x) => {
    let sum = 0;
    for (let k = x - AROUND; k <= x + AROUND; k++) sum += map[clamp(k, 0, 255)]!;
    const wanted = ((1 - strength) * x + (strength * sum) / (2 * AROUND + 1)) / 255;
    before = Math.max(clamp(wanted, 0, 1), before + LEAST_RISE);
    return [x / 255, Math.min(1, before)];
  });
}
