/** Designs that others are begun from. */
import type { GradientFill } from './fill';
import type { DesignLayer } from './layers';

/** Background, main text, accent, second accent, quiet text. */
export interface DesignPalette {
  bg: GradientFill;
  fg: string;
  ac: string;
  ac2: string;
  mu: string;
}

export type FontPair = readonly [
  heading: string,
  headingWeight: number,
  body: string,
  bodyWeight: number,
  /** For words that seem written by hand. */
  script?: string,
  scriptWeight?: number,
];

/** The words that a generated design shows. */
export interface DesignTopic {
  label: string;
  k: string;
  t: string;
  s: string;
  c: string;
  n: string;
  d: string;
  l: readonly string[];
  ic: string;
  q: string;
  /** What must not be missing: who said a quote, or when and where something takes place. */
  a?: string;
  tags?: string;
}

/** A page in pixels, whose layers have no ids yet. */
export interface PageDraft {
  bg: GradientFill | null;
  layers: Partial<DesignLayer>[];
}

/** A page in pixels, ready to be put into a design. */
export interface BuiltPage {
  bg: GradientFill | null;
  layers: DesignLayer[];
}

/** Lengths are fractions of the page, or pixels of a page 1,080 wide; `gen` makes the page itself instead. */
export type DesignTemplate = [
  name: string,
  sizeName: string,
  w: number,
  h: number,
  page: { bg?: GradientFill | null },
  layers: Partial<DesignLayer>[],
] & {
  cat?: string;
  tags?: string;
  photoQ?: string;
  show?: boolean;
  gen?: () => PageDraft;
};

export type DesignLayout = (
  w: number,
  h: number,
  palette: DesignPalette,
  fonts: FontPair,
  topic: DesignTopic,
) => PageDraft;
