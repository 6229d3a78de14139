/** Numbers for more designs than could be listed: every topic in every format, as often as the format's weight says. */
import { FMT26, TH26 } from '../topics';

/**
 * The designs of all topics in those formats that have more than `low` of them, up to `high`. They are numbered in
 * turns: one design of each pair, then the next of each.
 */
interface VariantBand {
  readonly low: number;
  readonly high: number;
  readonly pairs: Uint16Array;
  readonly count: number;
  /** The number of its first design. */
  readonly first: number;
}

/** The same order each time. */
function shuffle(pairs: Uint16Array, seed: number): void {
  let state = seed;
  for (let i = pairs.length - 1; i > 0; i--) {
    state = (Math.imul(state, 1_664_525) + 1_013_904_223) >>> 0;
    const j = state % (i + 1);
    [pairs[i], pairs[j]] = [pairs[j]!, pairs[i]!];
  }
}

function makeBands(): VariantBand[] {
  const weights = [...new Set(FMT26.map(([, , , , weight]) => weight))].sort((a, b) => a - b);
  let [low, first] = [0, 0];
  return weights.map((high) => {
    const pairs = Uint16Array.from(
      FMT26.flatMap(([, , , , weight], format) =>
        weight > low ? TH26.map((_, topic) => topic * FMT26.length + format) : [],
      ),
    );
    shuffle(pairs, 12_345 + low);
    const band = { low, high, pairs, count: pairs.length, first };
    first += (high - low) * pairs.length;
    low = high;
    return band;
  });
}

export const BANDS: readonly VariantBand[] = makeBands();
export const VARIANTS = BANDS.reduce((sum, { low, high, count }) => sum + (high - low) * count, 0);

/** Each turn begins at another pair. */
const startOf = ({ count }: VariantBand, v: number): number => (v * 7919) % count;

/** Of which pair a design is, and which of that pair's designs. */
export function findVariant(vid: number): { pair: number; v: number } {
  const band = BANDS.find(({ low, high, count, first }) => vid < first + (high - low) * count);
  if (!band || vid < 0) throw new RangeError(`There is no design ${vid}.`);
  const place = vid - band.first;
  const v = band.low + Math.floor(place / band.count);
  return { pair: band.pairs[((place % band.count) + startOf(band, v)) % band.count]!, v };
}

/** The numbers of the designs that match, as many as asked for, after those that are skipped. */
export function filterVariants(
  matches: (pair: number, v: number) => boolean,
  skip: number,
  most: number,
): number[] {
  const found: number[] = [];
  if (most <= 0) return found;
  let seen = 0;
  for (const band of BANDS) {
    const { low, high, pairs, count, first } = band;
    for (let v = low; v < high; v++) {
      const start = startOf(band, v);
      for (let place = 0; place < count; place++) {
        if (!matches(pairs[(start + place) % count]!, v) || seen++ < skip) continue;
        if (found.push(first + (v - low) * count + place) === most) return found;
      }
    }
  }
  return found;
}
