/** All the words of a design in one block, and a sticker for its number. */
import type { Box, DesignPalette, DesignTopic, FontPair, GradientFill, Shadow } from '../../../core';
import { capitalsOf } from './capitals';
import { inkOn, legible, READABLE } from './colours';
import { below, type Group, placeGroups, spare } from './groups';
import { fitText, iconLayer, inkBox, type Made, shapeLayer, textLayer } from './layers';
import { lettering } from './lettering';
import { ctaPill } from './pill';

type Letters = readonly [family: string, weight: number];

export interface ListLook {
  tc: string;
  ac: string;
  /** Two-digit numbers in place of ticks. */
  lm?: 'num' | undefined;
}

/** Points below each other, counted from 0. */
export function listRows(
  items: readonly string[],
  { x, w }: Pick<Box, 'x' | 'w'>,
  size: number,
  [title, titleWeight, body]: FontPair,
  { tc, ac, lm }: ListLook,
): Made[] {
  const number = { font: title, weight: titleWeight, size: 1.05 * size, color: ac };
  // In some fonts, digits are twice as wide as in others.
  const widest = lm === 'num' ? inkBox(textLayer('03', { ...number, w: Number.POSITIVE_INFINITY })).w : 0;
  const indent = Math.max(1.9 * size, widest + 0.6 * size);
  let y = 0;
  return items
    .filter((item) => item.trim())
    .flatMap((item, i) => {
      const place = { x: x + indent, w: w - indent, y, align: 'left' } as const;
      const text = fitText(item, { ...place, font: body, weight: 700, size, color: tc, lh: 1.3 }, 2);
      const marker =
        lm === 'num'
          ? textLayer(`${i + 1}`.padStart(2, '0'), { ...number, x, y, w: indent, align: 'left' })
          : iconLayer('check', x, y + 0.05 * size, 1.05 * size, ac);
      y += text.h + 0.7 * size;
      return [marker, text];
    });
}

export interface TextBlockOptions {
  al?: 'left' | 'center' | 'right';
  /** The order: kicker, title, subtitle, details, call to action, list. */
  f?: string;
  tc?: string;
  mu?: string;
  ac?: string;
  /** What the words stand on, when it isn't the page's background. */
  on?: GradientFill;
  /** The title's usual size. Short ones may be half as large again. */
  ts?: number;
  /** For a kicker that seems written by hand. */
  sk?: Letters | undefined;
  tf?: Letters | undefined;
  tu?: boolean;
  ti?: boolean;
  tlh?: number;
  tsh?: Shadow;
  /** Most lines of the title. */
  tml?: number;
  dc?: string;
  pillFill?: string;
  lm?: 'num' | undefined;
  va?: 'top' | 'bot' | undefined;
  /** The page's size, by which small words are measured. */
  page?: number;
}

export interface TextBlock {
  readonly layers: Made[];
  /** The title's size in the end. */
  readonly ts: number;
  /** Where the block ends. */
  readonly y1: number;
}

const PLACES = { top: 'top', bot: 'bottom' } as const;
const LARGEST = 1.5;

/** Sizes of small words: as parts of the title's, and at most and at least as parts of the page's. */
const SMALL = {
  script: [0.5, 0.085, 0.03],
  kicker: [0.24, 0.032, 0.0185],
  subtitle: [0.32, 0.04, 0.021],
  details: [0.22, 0.03, 0.0185],
  button: [0.26, 0.032, 0.0185],
  list: [0.27, 0.048, 0.021],
} as const;
/** A title is larger than what stands below it. */
const LEAST_TITLE = 0.036;
/** Large letters need no larger gaps than these have. */
const LARGEST_GAPS = 0.12;

/** As large as the box allows. What would be too small to read is left out: the subtitle first. */
export function textBlock(
  { k, t, s, d, c, l }: DesignTopic,
  palette: DesignPalette,
  fonts: FontPair,
  box: Box,
  options: TextBlockOptions = {},
): TextBlock {
  const { al = 'left', f = 'ktsc', tc = palette.fg, on = palette.bg, dc = tc, sk, page } = options;
  const { ts = Math.min(0.28 * box.w, 0.3 * box.h), tf = fonts, tlh: lh = 1.04, tsh, tml = 3, va } = options;
  const { title, caps, plain } = lettering(fonts);
  const accent = options.ac ?? palette.ac;
  const ac = legible(on, accent, tc);
  const mu = legible(on, options.mu ?? palette.mu, tc);
  const sizeOf = (kind: keyof typeof SMALL, size: number) => {
    const [part, most, least] = SMALL[kind];
    return page ? Math.max(least * page, Math.min(part * size, most * page)) : part * size;
  };
  const place = { x: box.x, w: box.w, align: al };
  const kicker = (large: number) => {
    const size = sizeOf(sk ? 'script' : 'kicker', large);
    return sk
      ? plain(k, { ...place, font: sk[0], weight: sk[1], size, color: ac, lh: 1.12 }, 1)
      : caps(k, { ...place, size, ls: 0.16 * size, color: ac }, 1);
  };
  const large = { ...place, font: tf[0], weight: tf[1], color: tc, lh, ...(tsh && { shadow: tsh }) };
  const capitals = { upper: options.tu ?? false, italic: options.ti ?? false };
  const pill = { fill: options.pillFill ?? accent, font: fonts[2], align: al };
  const gap = (part: number, size: number) => part * (page ? Math.min(size, LARGEST_GAPS * page) : size);
  const groups: Readonly<Record<string, (size: number) => Group | null>> = {
    k: (size) => spare(1, below(gap(0.28, size), kicker(size))),
    t(size) {
      const group = below(gap(0.15, size), title(t, { ...large, ...capitals, size }, tml));
      return group && page ? { ...group, least: LEAST_TITLE * page } : group;
    },
    s: (size) =>
      spare(
        3,
        below(gap(0.32, size), plain(s, { ...place, size: sizeOf('subtitle', size), color: mu, lh: 1.38 }, 3)),
      ),
    d(size) {
      const own = sizeOf('details', size);
      const words = caps(d, { ...place, size: own, ls: 0.09 * own, color: dc, lh: 1.5 }, 2);
      return spare(2, below(gap(0.3, size), words));
    },
    c: (size) => below(gap(0.5, size), ...ctaPill(c, box, { ...pill, size: sizeOf('button', size) })),
    l(size) {
      const look = { tc, ac: legible(on, accent, tc, READABLE), lm: options.lm };
      return below(gap(0.4, size), ...listRows(l, box, sizeOf('list', size), fonts, look));
    },
  };
  const { layers, factor, bottom } = placeGroups(
    { ...box, ...(page && { least: SMALL.kicker[2] * page }) },
    (part) => [...f].map((letter) => groups[letter]?.(part * ts) ?? null),
    va ? PLACES[va] : 'middle',
    LARGEST,
  );
  return { layers, ts: factor * ts, y1: bottom };
}

/** What stands by itself on a sticker. A mere quotation mark or "3" would say nothing there. */
export function figureOf({ n }: DesignTopic, other: string): string {
  if (!n.trim()) return other;
  return /[\p{L}\p{N}]/u.test(n) && !/^\d$/.test(n) ? n : '★';
}

export function burstSticker(
  { ac }: { ac: string },
  [font, weight]: FontPair,
  topic: DesignTopic,
  x: number,
  y: number,
  size: number,
  rot: number,
): Made[] {
  const text = fitText(
    figureOf(topic, 'NEW'),
    {
      ...{ font, weight, size: 0.3 * size, color: inkOn(ac), lh: 0.95 },
      ...{ w: 0.64 * size, x: x + 0.18 * size, rot },
    },
    2,
  );
  text.y = y + (size - text.h) / 2 + capitalsOf(font, weight).rise * text.size;
  return [shapeLayer('burst', [x, y, size, size], ac, { rot }), text];
}
