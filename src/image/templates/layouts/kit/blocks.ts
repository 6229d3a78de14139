/** All the words of a design in one block, and a sticker for its number. */
import type { Box, DesignPalette, DesignTopic, FontPair, Shadow } from '../../../core';
import { capitalsOf } from './capitals';
import { inkOn } from './colours';
import { below, type Group, placeGroups } from './groups';
import { fitText, iconLayer, type Made, shapeLayer, textLayer } from './layers';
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
  const indent = 1.9 * size;
  let y = 0;
  return items
    .filter((item) => item.trim())
    .flatMap((item, i) => {
      const place = { x: x + indent, w: w - indent, y, align: 'left' } as const;
      const text = fitText(item, { ...place, font: body, weight: 700, size, color: tc, lh: 1.3 }, 2);
      const number = { font: title, weight: titleWeight, size: 1.05 * size, color: ac };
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
  /** The title's size to begin with. */
  ts?: number;
  /** For a kicker that seems written by hand. */
  sk?: Letters;
  tf?: Letters;
  tu?: boolean;
  ti?: boolean;
  tlh?: number;
  tsh?: Shadow;
  /** Most lines of the title. */
  tml?: number;
  dc?: string;
  pillFill?: string;
  pillInk?: string;
  lm?: 'num';
  va?: 'top' | 'bot';
}

export interface TextBlock {
  readonly layers: Made[];
  /** The title's size in the end. */
  readonly ts: number;
  /** Where the block ends. */
  readonly y1: number;
}

const PLACES = { top: 'top', bot: 'bottom' } as const;

/** As large as the box allows. */
export function textBlock(
  { k, t, s, d, c, l }: DesignTopic,
  palette: DesignPalette,
  fonts: FontPair,
  box: Box,
  options: TextBlockOptions = {},
): TextBlock {
  const { al = 'left', f = 'ktsc', tc = palette.fg, mu = palette.mu, ac = palette.ac, dc = tc, sk } = options;
  const { ts = Math.min(0.28 * box.w, 0.3 * box.h), tf = fonts, tlh: lh = 1.04, tsh, tml = 3, va } = options;
  const { title, caps, plain } = lettering(fonts);
  const place = { x: box.x, w: box.w, align: al };
  const kicker = (size: number) =>
    sk
      ? plain(k, { ...place, font: sk[0], weight: sk[1], size: 0.5 * size, color: ac, lh: 1.12 }, 1)
      : caps(k, { ...place, size: 0.24 * size, ls: 0.045 * size, color: ac }, 1);
  const large = { ...place, font: tf[0], weight: tf[1], color: tc, lh, ...(tsh && { shadow: tsh }) };
  const capitals = { upper: options.tu ?? false, italic: options.ti ?? false };
  const pill = { fill: options.pillFill ?? ac, ink: options.pillInk, font: fonts[2], align: al };
  const groups: Readonly<Record<string, (size: number) => Group | null>> = {
    k: (size) => below(0.28 * size, kicker(size)),
    t: (size) => below(0.15 * size, title(t, { ...large, ...capitals, size }, tml)),
    s: (size) => below(0.32 * size, plain(s, { ...place, size: 0.32 * size, color: mu, lh: 1.38 }, 3)),
    d: (size) =>
      below(0.3 * size, caps(d, { ...place, size: 0.22 * size, ls: 0.02 * size, color: dc, lh: 1.5 }, 2)),
    c: (size) => below(0.5 * size, ...ctaPill(c, box, { ...pill, size: 0.26 * size })),
    l: (size) => below(0.4 * size, ...listRows(l, box, 0.27 * size, fonts, { tc, ac, lm: options.lm })),
  };
  const { layers, factor, bottom } = placeGroups(
    box,
    (part) => [...f].map((letter) => groups[letter]?.(part * ts) ?? null),
    va ? PLACES[va] : 'middle',
  );
  return { layers, ts: factor * ts, y1: bottom };
}

export function burstSticker(
  { ac }: { ac: string },
  [font, weight]: FontPair,
  { n }: DesignTopic,
  x: number,
  y: number,
  size: number,
  rot: number,
): Made[] {
  const text = fitText(
    n || 'NEW',
    {
      ...{ font, weight, size: 0.3 * size, color: inkOn(ac), lh: 0.95 },
      ...{ w: 0.64 * size, x: x + 0.18 * size, rot },
    },
    2,
  );
  text.y = y + (size - text.h) / 2 + capitalsOf(font, weight).rise * text.size;
  return [shapeLayer('burst', [x, y, size, size], ac, { rot }), text];
}
