/** Filters that work out each pixel from those around it. They change the pixels that they are given. */
import { lumaAt, type Pixels } from '../../core';
import { imGuided } from './guided';
import { pixelValues } from './pixel-values';

type Rgb = readonly [number, number, number];

/** A filter's settings, complete and within their limits. */
export interface FilterSettings {
  readonly kind: string;
  /** 0 to 1. */
  readonly amount: number;
  /** Degrees. */
  readonly angle: number;
  /** The line in focus, as a fraction of the height. */
  readonly focus: number;
  readonly dark: Rgb;
  readonly light: Rgb;
  /** The longer side of the whole picture, of which there may be only some rows here. */
  readonly longest: number;
}

export interface PixelFilter {
  /** How many rows above and below a pixel it looks at. */
  reach?(settings: FilterSettings): number;
  /**
   * Works in place on `data`. A filter that reads neighbours has to copy what it needs before it
   * writes.
   */
  apply(pixels: Pixels, settings: FilterSettings): void;
}

/** Mixes a grey into each pixel that has neighbours on all sides; `grey` gets the luma and a pixel's place in it. */
function mixGrey(
  { data, width, height }: Pixels,
  amount: number,
  grey: (luma: Float32Array, i: number) => number,
): void {
  // The luma of the whole picture is taken before the first write. Otherwise a pixel would see
  // neighbours above and to the left that are already changed.
  const luma = pixelValues(width * height, (i) => lumaAt(data, 4 * i));
  // The outermost rows and columns lack a neighbour and keep their colours, so a picture less than
  // three pixels wide or high stays as it is.
  for (let y = 1; y < height - 1; y++) {
    for (let i = y * width + 1; i < (y + 1) * width - 1; i++) {
      const own = grey(luma, i) * amount;
      for (let c = 4 * i; c < 4 * i + 3; c++) data[c] = data[c]! * (1 - amount) + own;
    }
  }
}

const BINS = 20;

/** Each pixel gets the mean colour of the most frequent brightness around it. */
function paintInOil({ data, width, height }: Pixels, radius: number): void {
  const bins = new Uint8Array(width * height);
  // Three sums in one number, which hold as many pixels as a window has.
  const colours = new Float64Array(width * height);
  for (let i = 0, at = 0; i < bins.length; i++, at += 4) {
    const [r, g, b] = [data[at]!, data[at + 1]!, data[at + 2]!];
    // The brightest pixel gives 255 * 20 / 256 = 19.9 and so lands in bin 19, the last one; no
    // index can reach `BINS`.
    bins[i] = Math.trunc((((r + g + b) / 3) * BINS) / 256);
    // Each colour has 16 bits of its own. The largest radius, 6, makes a window of 169 pixels,
    // whose sum is at most 169 * 255 = 43095 and so never spills into the next colour. The whole
    // stays below 2 ** 48, which a double holds exactly. A larger radius needs this checked again:
    // 257 pixels are the limit.
    colours[i] = r + g * 2 ** 16 + b * 2 ** 32;
  }
  const counts = new Int32Array(BINS);
  const sums = new Float64Array(BINS);
  const rows = new Int32Array(2 * radius + 1);
  for (let y = 0, at = 0; y < height; y++) {
    for (let i = 0; i < rows.length; i++) {
      // Rows outside the picture are replaced by the nearest one inside, so each window has the
      // same number of pixels, with those at the edge counted repeatedly.
      rows[i] = width * Math.min(height - 1, Math.max(0, y + i - radius));
    }
    counts.fill(0);
    sums.fill(0);
    // `x` is the column that enters, and the pixel written lies `radius` to its left. With radius
    // 2, columns -2 to 2 enter before pixel 0 is written; at x = 3, column -2 leaves and pixel 1
    // is written. Entering and leaving columns are clamped alike, so what was added is also what
    // is subtracted.
    for (let x = -radius; x < width + radius; x++) {
      const [enters, leaves] = [Math.min(width - 1, Math.max(0, x)), Math.max(0, x - 2 * radius - 1)];
      for (let row = 0; row < rows.length; row++) {
        const i = rows[row]! + enters;
        counts[bins[i]!]!++;
        sums[bins[i]!]! += colours[i]!;
      }
      if (x > radius) {
        for (let row = 0; row < rows.length; row++) {
          const i = rows[row]! + leaves;
          counts[bins[i]!]!--;
          sums[bins[i]!]! -= colours[i]!;
        }
      }
      if (x < radius) continue;
      // Of equally frequent bins the darkest wins, as only a higher count replaces it. The winner
      // is never empty, so the divisions below are sound.
      let best = 0;
      for (let bin = 1; bin < BINS; bin++) if (counts[bin]! > counts[best]!) best = bin;
      const [sum, count] = [sums[best]!, counts[best]!];
      // Unpacks in the reverse order of packing: blue from the top, then green and red from what
      // remains.
      const blue = Math.trunc(sum / 2 ** 32);
      const others = sum - blue * 2 ** 32;
      data[at] = (others % 2 ** 16) / count;
      data[at + 1] = Math.trunc(others / 2 ** 16) / count;
      data[at + 2] = blue / count;
      at += 4;
    }
  }
}

/**
 * From 2 to 6 pixels. An amount of 0.4 gives 3.6, rounded to 4, and thus a window of 9 by 9.
 */
const oilRadius = ({ amount }: FilterSettings) => Math.round(2 + amount * 4);
const noiseRadius = ({ amount }: FilterSettings) => Math.round(1 + amount * 5);

export const PIXEL_FILTERS: ReadonlyMap<string, PixelFilter> = new Map<string, PixelFilter>([
  [
    'poster',
    {
      apply({ data }, { amount }) {
        // From 12 levels at amount 0 down to 2 at amount 1. At 0.5 there are 7 levels, 42.5 apart.
        // There are always at least two, so the divisor can't be zero.
        const step = 255 / (Math.round(2 + (1 - amount) * 10) - 1);
        for (let i = 0; i < data.length; i += 4) {
          for (let c = i; c < i + 3; c++) data[c] = Math.round(data[c]! / step) * step;
        }
      },
    },
  ],
  [
    'duotone',
    {
      apply({ data }, { amount, dark, light }) {
        for (let i = 0; i < data.length; i += 4) {
          // Black takes the dark colour, white the light one, and what lies between is mixed by
          // its luma.
          const share = lumaAt(data, i) / 255;
          for (let c = 0; c < 3; c++) {
            const tone = dark[c]! + (light[c]! - dark[c]!) * share;
            data[i + c] = data[i + c]! * (1 - amount) + tone * amount;
          }
        }
      },
    },
  ],
  [
    'rgb',
    {
      apply({ data, width, height }, { amount, longest }) {
        // Measured by the whole picture, so that each stripe shifts equally. With a longer side of
        // 2000 and an amount of 0.5 it is 12 pixels; even at amount 0 it is 1.
        const shift = Math.max(1, Math.round(longest * 0.012 * amount));
        for (let y = 0; y < height; y++) {
          const start = 4 * y * width;
          // A copy, because blue is read from the left, where the row has already been changed.
          const row = data.slice(start, start + 4 * width);
          for (let x = 0; x < width; x++) {
            data[start + 4 * x] = row[4 * Math.min(width - 1, x + shift)]!;
            data[start + 4 * x + 2] = row[4 * Math.max(0, x - shift) + 2]!;
          }
        }
      },
    },
  ],
  [
    'emboss',
    {
      reach: () => 1,
      apply(pixels, { amount }) {
        const next = pixels.width + 1;
        // Compares the neighbour at the lower right with the one at the upper left. Equal ones
        // give 128, middle grey.
        mixGrey(pixels, amount, (luma, i) => (luma[i + next]! - luma[i - next]!) * 2 * amount + 128);
      },
    },
  ],
  [
    'sketch',
    {
      reach: () => 1,
      apply(pixels, { amount }) {
        const { width } = pixels;
        mixGrey(pixels, amount, (luma, i) => {
          // A Sobel operator: `across` is the right column less the left one, `down` the lower row
          // less the upper one, with the middle neighbours counted twice. The two diagonal
          // differences serve both sums. Without any edge the result is 255, white.
          const [above, below] = [i - width, i + width];
          const falling = luma[below + 1]! - luma[above - 1]!;
          const rising = luma[above + 1]! - luma[below - 1]!;
          const across = falling + rising + 2 * (luma[i + 1]! - luma[i - 1]!);
          const down = falling - rising + 2 * (luma[below]! - luma[above]!);
          return 255 - Math.min(255, Math.sqrt(across * across + down * down) * (0.6 + amount));
        });
      },
    },
  ],
  [
    'denoise',
    {
      // Twice the radius, as `imGuided` averages twice: first the values of a window, then the
      // lines fitted to the windows. At amount 0.6 the radius is 4 and the reach 8.
      reach: (settings) => 2 * noiseRadius(settings),
      apply({ data, width, height }, settings) {
        const epsilon = 0.002 + settings.amount ** 2 * 0.03;
        for (let c = 0; c < 3; c++) {
          // Each channel is its own guide, so its strong edges stay while faint differences are
          // smoothed. Values go from 0 to 1 here, the scale that `epsilon` is meant for.
          const channel = pixelValues(width * height, (i) => data[4 * i + c]! / 255);
          const smooth = imGuided(channel, channel, width, height, noiseRadius(settings), epsilon);
          for (let i = 0; i < smooth.length; i++) data[4 * i + c] = smooth[i]! * 255;
        }
      },
    },
  ],
  ['oil', { reach: oilRadius, apply: (pixels, settings) => paintInOil(pixels, oilRadius(settings)) }],
]);
