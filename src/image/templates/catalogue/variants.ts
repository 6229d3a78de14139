/** Designs that are made when they are about to be seen: until then each is a number. */
import type { DesignTemplate, PageDraft } from '../../core';
import { FMT26, fontSetFor, fontStubs, LAYOUT_WORDS, LAYS26, PAIR_TEXTS, PAL26, TH26 } from '../topics';
import { filterVariants, findVariant, VARIANTS } from './bands';
import { searchedLetters } from './letters';
import { fontsOf, formatOf, Looks, layoutOf, paletteOf, scriptOf, topicOf } from './looks';
import { layOut } from './page';
import { nameOfTopic } from './record';

/** Places in the tables of topics, formats, layouts, palettes, font pairs and script fonts. */
interface VariantParts {
  readonly ti: number;
  readonly f: number;
  readonly li: number;
  readonly pi: number;
  readonly fi: number;
  readonly si: number;
}

export type VirtualDesignTemplate = DesignTemplate & VariantParts & { readonly vid: number };

/** What was searched for and other words for it: one of them is enough. */
export type WordGroup = readonly string[];

export interface SearchPrep {
  readonly words: readonly WordGroup[];
  /** For each group, whether the texts of the pairs, layouts and palettes hold it. */
  readonly pm: readonly Uint8Array[];
  readonly lm: readonly Uint8Array[];
  readonly pl: readonly Uint8Array[];
  /** For each pair of a topic and a format, whether all its designs match, and whether some may. */
  readonly full: Uint8Array;
  readonly maybe: Uint8Array;
  /** For each pair of which only some match, how those look. */
  readonly looks: readonly (Looks | undefined)[];
}

export interface VirtualCatalogue {
  /** Designs are numbered from 0 to one less. */
  readonly N: number;
  /** How many templates are there at all times, before those that are made. */
  readonly nReal: number;
  /** Words are in plain letters. `sizes` are the places of the formats that are asked for, if only some are. */
  prep(groups: readonly WordGroup[], category: string, sizes?: ReadonlySet<number>): SearchPrep;
  count(search: SearchPrep): number;
  hits(search: SearchPrep, skip: number, n: number): number[];
  /** The design's place in the list of templates. It is made and put there at the first call. */
  mat(vid: number): number;
  catN(category: string): number;
}

const LAYOUT_TEXTS = Object.values(LAYOUT_WORDS);
const PALETTE_TEXTS = PAL26.map(({ w }) => w);
/**
 * Layouts and colours are called by these, too. Who looks for them wants designs about them, not a house for sale in the
 * colours of coffee.
 */
const SUBJECTS = /\b(event|quote|tips|night|cover|coffee|espresso|wine|earth|eco|nature)\b/g;

/** With blanks around them, so that a word can be looked for with one before or after it. */
const padded = (texts: readonly string[]) => texts.map((text) => ` ${searchedLetters(text)} `);
const SEARCHED = [
  padded(PAIR_TEXTS),
  ...[LAYOUT_TEXTS, PALETTE_TEXTS].map((texts) => padded(texts.map((text) => text.replace(SUBJECTS, '')))),
];

const isIn = (category: string, format: number) => category === 'All' || FMT26[format]![3] === category;

function prep(words: readonly WordGroup[], category: string, sizes?: ReadonlySet<number>): SearchPrep {
  const [pm, lm, pl] = SEARCHED.map((texts) =>
    words.map((group) => Uint8Array.from(texts, (text) => Number(group.some((word) => text.includes(word))))),
  ) as [Uint8Array[], Uint8Array[], Uint8Array[]];
  const inLooks = words.map((_, group) => lm[group]!.includes(1) || pl[group]!.includes(1));
  const full = new Uint8Array(PAIR_TEXTS.length);
  const maybe = new Uint8Array(PAIR_TEXTS.length);
  const looks: (Looks | undefined)[] = [];
  const known = new Map<string, Looks>();
  for (let pair = 0; pair < PAIR_TEXTS.length; pair++) {
    const format = formatOf(pair);
    if (!isIn(category, format) || (sizes && !sizes.has(format))) continue;
    const missing = words.flatMap((_, group) => (pm[group]![pair] ? [] : [group]));
    full[pair] = Number(missing.length === 0);
    maybe[pair] = Number(missing.every((group) => inLooks[group]));
    if (full[pair] || !maybe[pair]) continue;
    const key = missing.join();
    const same =
      known.get(key) ??
      new Looks((layout, palette) => missing.every((group) => lm[group]![layout] || pl[group]![palette]));
    known.set(key, same);
    looks[pair] = same;
  }
  return { words, pm, lm, pl, full, maybe, looks };
}

function count({ full, looks }: SearchPrep): number {
  return PAIR_TEXTS.reduce((sum, _, pair) => {
    const weight = FMT26[formatOf(pair)]![4];
    return sum + (full[pair] ? weight : (looks[pair]?.count(pair, weight) ?? 0));
  }, 0);
}

const hits = ({ full, looks }: SearchPrep, skip: number, n: number) =>
  filterVariants((pair, v) => full[pair] === 1 || (looks[pair]?.has(pair, v) ?? false), skip, n);

const catN = (category: string) =>
  FMT26.reduce((sum, [, , , , weight], f) => (isIn(category, f) ? sum + weight * TH26.length : sum), 0);

const makePage = ({ ti, f, li, pi, fi, si }: VariantParts): PageDraft =>
  layOut(LAYS26[li]!, FMT26[f]!, PAL26[pi]!, fontSetFor(fi, si).F, TH26[ti]!.C);

const EMPTY_BG_RECORD = {};

/** What some layouts set words in, whatever fonts they are given. */
const LAYOUT_FONTS: Readonly<Record<string, readonly string[]>> = {
  border: ['Cormorant Garamond'],
  quote: ['Playfair Display'],
};

/** Follows from the rest: writing to it changes nothing. */
const derived = (get: () => string): PropertyDescriptor => ({ get, set() {}, enumerable: true });

function makeTemplate(vid: number): VirtualDesignTemplate {
  const { pair, v } = findVariant(vid);
  const parts: VariantParts = {
    ...{ ti: topicOf(pair), f: formatOf(pair) },
    ...{ li: layoutOf(pair, v), pi: paletteOf(pair, v), fi: fontsOf(pair, v), si: scriptOf(pair, v) },
  };
  const { C, pq } = TH26[parts.ti]!;
  const [size, w, h, category] = FMT26[parts.f]!;
  const { T5 } = fontSetFor(parts.fi, parts.si);
  const fonts = T5.concat(fontStubs(LAYOUT_FONTS[LAYS26[parts.li]!] ?? []));
  const template: DesignTemplate = [nameOfTopic(C), size, w, h, EMPTY_BG_RECORD, fonts];
  return Object.defineProperties(Object.assign(template, parts, { vid, gen: () => makePage(parts) }), {
    cat: derived(() => category),
    tags: derived(() => `${PAIR_TEXTS[pair]}${LAYOUT_TEXTS[parts.li]} ${PALETTE_TEXTS[parts.pi]}`),
    photoQ: derived(() => pq),
  });
}

/** Over a list of templates that from now on only grows at its end. */
export function virtualCatalogue(templates: DesignTemplate[]): VirtualCatalogue {
  const places = new Map<number, number>();
  return {
    ...{ N: VARIANTS, nReal: templates.length, prep, count, hits, catN },
    mat(vid) {
      const place = places.get(vid) ?? templates.push(makeTemplate(vid)) - 1;
      places.set(vid, place);
      return place;
    },
  };
}
