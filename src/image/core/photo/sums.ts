/** The sliders of a photo as the numbers that its pixels are worked out with, here and on the graphics card. */
import { type ColourMatrix, hueRotation } from '../../../shell';
import type { PhotoAdjust } from '../types';
import { levelTable } from './levels';

export interface AdjustSums {
  /** Exposure; then what is added to red, green and blue. */
  readonly gain: number;
  readonly add: readonly [r: number, g: number, b: number];
  /** How much lighter the lightest and the darkest places become. */
  readonly high: number;
  readonly low: number;
  readonly contrast: number;
  readonly hue: ColourMatrix | null;
  readonly saturation: number;
  readonly vibrance: number;
  readonly gray: number;
  readonly sepia: number;
  readonly invert: number;
  readonly vignette: number;
  readonly grain: number;
  readonly sharpen: number;
  /** Levels and curve, applied to the finished bytes. */
  readonly table: Uint8ClampedArray | null;
}

const share = (percent: number | undefined) => (percent || 0) / 100;

export function adjustSums(adj: PhotoAdjust): AdjustSums {
  const bright = share(adj.bri) * 0.35;
  const warm = share(adj.temp) * 0.12;
  const tint = share(adj.tint) * 0.1;
  return {
    gain: 2 ** ((adj.exp || 0) / 50),
    add: [bright + warm - tint / 2, bright + tint, bright - warm - tint / 2],
    high: share(adj.hi) * 0.35,
    low: share(adj.sh) * 0.35,
    contrast: 1 + share(adj.con),
    hue: adj.hue ? hueRotation(adj.hue) : null,
    saturation: 1 + share(adj.sat),
    vibrance: share(adj.vib) * 1.2,
    gray: share(adj.gray),
    sepia: share(adj.sepia),
    invert: share(adj.inv),
    vignette: share(adj.vig) * 1.4,
    grain: share(adj.grain) * 0.18,
    sharpen: share(adj.sharp) * 1.2,
    table: levelTable(adj),
  };
}
