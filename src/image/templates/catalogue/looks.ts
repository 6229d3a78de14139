/** How a topic's designs in a format differ: each has a layout, colours and fonts that follow from its number. */
import { hashText } from '../layouts/kit/context';
import { FMT26, FP26, LAYS26, PAL26, SCRIPT_FONTS, TH26 } from '../topics';

/** A topic in a format: the place of the topic times the formats, plus that of the format. */
export const topicOf = (pair: number): number => Math.floor(pair / FMT26.length);
export const formatOf = (pair: number): number => pair % FMT26.length;

/** So that each pair begins with other looks. */
const HASHES: readonly number[] = TH26.flatMap(({ key }) => FMT26.map(([name]) => hashText(`${key}|${name}`)));

/** Of this many looks each part has its turns. Smaller numbers with the same remainders are quick to count with. */
const CYCLE = LAYS26.length * PAL26.length * FP26.length * SCRIPT_FONTS.length;
const STARTS = Uint32Array.from(HASHES, (hash) => hash % CYCLE);

/** Most of the first ones have colours and fonts of their topic's mood. */
const MOODY = 40;
const suited = (pair: number) => TH26[topicOf(pair)]!;
const FIRST_PALETTES = Uint8Array.from(HASHES, (hash, pair) => hash % (suited(pair).pals.length || 1));
const FIRST_FONTS = Uint8Array.from(HASHES, (hash, pair) => hash % (suited(pair).fonts.length || 1));

export const layoutOf = (pair: number, v: number): number => (STARTS[pair]! + v) % LAYS26.length;
export const scriptOf = (pair: number, v: number): number => (STARTS[pair]! + v) % SCRIPT_FONTS.length;

export function paletteOf(pair: number, v: number): number {
  if (v < MOODY && v % 10 < 7) {
    const { pals } = suited(pair);
    if (pals.length > 0) return pals[(FIRST_PALETTES[pair]! + 5 * v) % pals.length]!;
  }
  return (3 * STARTS[pair]! + 7 * v) % PAL26.length;
}

export function fontsOf(pair: number, v: number): number {
  if (v < MOODY && v % 10 < 6) {
    const { fonts } = suited(pair);
    if (fonts.length > 0) return fonts[(FIRST_FONTS[pair]! + 3 * v) % fonts.length]!;
  }
  return (5 * STARTS[pair]! + 11 * v + 7 * Math.floor(v / 1140)) % FP26.length;
}

/** After so many turns, layouts and palettes come together in the same order again. */
const PERIOD = LAYS26.length * PAL26.length;

/** Layouts and palettes that were looked for. */
export class Looks {
  /** For each layout a flag for each palette. */
  readonly #wanted: Uint8Array;
  readonly #sums = new Map<number, Uint16Array>();

  constructor(wants: (layout: number, palette: number) => boolean) {
    this.#wanted = Uint8Array.from({ length: PERIOD }, (_, at) =>
      Number(wants(Math.floor(at / PAL26.length), at % PAL26.length)),
    );
  }

  has(pair: number, v: number): boolean {
    return this.#wanted[layoutOf(pair, v) * PAL26.length + paletteOf(pair, v)] === 1;
  }

  /** How many of a pair's designs, up to that number, have such looks. */
  count(pair: number, to: number): number {
    let sum = 0;
    for (let v = 0; v < MOODY; v++) sum += Number(this.has(pair, v));
    const start = STARTS[pair]!;
    const sums = this.#sumsOf((4 * start) % PAL26.length);
    const upTo = (turn: number) => Math.floor(turn / PERIOD) * sums[PERIOD]! + sums[turn % PERIOD]!;
    return sum + upTo(start + to) - upTo(start + MOODY);
  }

  /**
   * Running sums over the start plus the number, which after the moody designs decides about the layout, and but for a
   * shift about the palette.
   */
  #sumsOf(shift: number): Uint16Array {
    const known = this.#sums.get(shift);
    if (known) return known;
    const sums = new Uint16Array(PERIOD + 1);
    for (let turn = 0; turn < PERIOD; turn++) {
      const palette = (7 * turn + PAL26.length - shift) % PAL26.length;
      sums[turn + 1] = sums[turn]! + this.#wanted[(turn % LAYS26.length) * PAL26.length + palette]!;
    }
    this.#sums.set(shift, sums);
    return sums;
  }
}
