/** Pages that people print: a menu, a letter, a certificate. */
import type { DesignPalette, FontPair, PageDraft } from '../../../core';
import { CERTIFICATE_NAME, COMPANY, DISH_NOTE, LETTER, MENU_DISHES } from '../../topics/documents';
import { clearGround, legible, READABLE } from '../kit/colours';
import { below, placeGroups } from '../kit/groups';
import { iconLayer, type Made, shapeLayer, type Text } from '../kit/layers';
import { type Lettering, lettering } from '../kit/lettering';

/**
 * What the three painters share: page size, colours already adjusted to the ground, and lettering
 * made from the given fonts.
 */
interface Page extends Pick<DesignPalette, 'fg' | 'mu'> {
  readonly W: number;
  readonly H: number;
  /** The accent for large words, and for small ones. */
  readonly accent: string;
  readonly quiet: string;
  readonly fill: string;
  readonly set: Lettering;
}

/**
 * Lettering may return null instead of a text, and such entries are dropped here before anything
 * reads their height or moves them.
 */
const there = (texts: readonly (Text | null)[]): Text[] => texts.filter((text) => text !== null);

/**
 * These two faces are named outright, so the certificate keeps them whatever font pair is given.
 */
const FESTIVE = { font: 'Great Vibes', weight: 400 };
const SERIF = { font: 'Playfair Display', weight: 700 };

/**
 * Name and price are separate columns: the name ends at 0.117 + 0.54 = 0.657 of the width, and the
 * price starts at 0.673. Dishes start at 0.2 H and follow every 0.12 H.
 */
function menu({ W, H, fg, mu, accent, quiet, set }: Page): Made[] {
  const side = 0.117 * W;
  const left = { w: 0.54 * W, x: side, align: 'left' } as const;
  // "12.50 €" stays on one line.
  const right = { w: 0.21 * W, x: W - side - 0.21 * W, align: 'right' } as const;
  const dish = { weight: 700, size: 0.035 * W, lh: 1.2 };
  const heading = set.figure('MENU', { w: 0.8 * W, x: 0.1 * W, size: 0.1 * W, ls: 0.02 * W, color: accent }, 1);
  const rows = MENU_DISHES.flatMap(([name, price], i) => {
    const y = (0.2 + 0.12 * i) * H;
    const words = there([
      set.plain(name, { ...left, ...dish, color: fg }, 1),
      set.plain(price, { ...right, ...dish, color: quiet }, 1),
    ]);
    const note = there([
      set.plain(DISH_NOTE, { ...left, weight: 400, size: 0.022 * W, italic: true, color: mu }, 1),
    ]);
    // Texts are set first and moved into their row afterwards, because the note hangs from the
    // height that the name really got.
    for (const text of words) text.y += y;
    for (const text of note) text.y += y + words[0]!.h + 0.005 * W;
    return [...words, ...note];
  });
  const title = there([heading]);
  for (const text of title) text.y += 0.06 * H;
  return [...title, ...rows];
}

function letter({ W, H, fg, mu, fill, set }: Page): Made[] {
  const side = 0.09 * W;
  const box = { w: W - 2 * side, x: side, align: 'left' } as const;
  const [name, address] = COMPANY;
  // Letter sizes are multiplied by `factor` while the box widths stay fixed, so `placeGroups` can
  // scale name and address together.
  const head = placeGroups(
    { y: 0.05 * H, h: 0.1 * H },
    (factor) => [
      below(0, set.figure(name, { ...box, w: 0.6 * W, size: 0.045 * factor * W, color: fg }, 1)),
      below(0.008 * H, set.plain(address, { ...box, size: 0.016 * factor * W, color: mu }, 1)),
    ],
    'top',
  );
  const body = placeGroups(
    { y: 0.18 * H, h: 0.74 * H },
    (factor) => [
      below(0, set.plain(LETTER, { ...box, weight: 400, size: 0.019 * factor * W, color: fg, lh: 1.6 }, 20)),
    ],
    'top',
  );
  return [
    shapeLayer('rect', [0, 0, W, 0.008 * H], fill),
    ...head.layers,
    ...body.layers,
    shapeLayer('rect', [0, 0.97 * H, W, 0.03 * H], fill),
  ];
}

function certificate({ W, H, fg, mu, accent, set }: Page): Made[] {
  const box = { w: 0.8 * W, x: 0.1 * W };
  const reason = 'For completing the Video Editing Workshop with distinction.';
  // Here the gaps scale with `factor` as well as the letters, so the block keeps its proportions
  // within the band from 0.2 H to 0.7 H. The trophy starts below it, at 0.75 H.
  const { layers } = placeGroups({ y: 0.2 * H, h: 0.5 * H }, (factor) => {
    const size = factor * W;
    const gap = 0.03 * factor * H;
    return [
      below(0, set.figure('CERTIFICATE', { ...box, size: 0.07 * size, ls: 0.01 * size, color: fg }, 1)),
      below(gap, set.plain('of achievement', { ...box, ...FESTIVE, size: 0.05 * size, color: accent }, 1)),
      below(
        gap,
        set.caps(
          'This is proudly presented to',
          { ...box, weight: 500, size: 0.022 * size, ls: 0.004 * size, color: mu },
          1,
        ),
      ),
      below(
        gap,
        set.plain(CERTIFICATE_NAME, { ...box, ...SERIF, size: 0.07 * size, italic: true, color: fg }, 1),
      ),
      below(
        gap,
        set.plain(reason, { w: 0.7 * W, x: 0.15 * W, weight: 400, size: 0.025 * size, color: mu, lh: 1.5 }, 2),
      ),
    ];
  });
  const stroke = { w: 0.006 * W, c: accent };
  return [
    shapeLayer('rect', [0.05 * W, 0.035 * H, 0.9 * W, 0.93 * H], null, { stroke }),
    ...layers,
    iconLayer('trophy', 0.44 * W, 0.75 * H, 0.12 * W, accent),
  ];
}

/**
 * The order is the meaning of `variant`, which has to be 0, 1 or 2, since the lookup below has no
 * fallback.
 */
const VARIANTS = [menu, letter, certificate] as const;

/** 0: a menu; 1: a letter; 2: a certificate. */
export function genA4Document(
  variant: number,
  W: number,
  H: number,
  given: DesignPalette,
  fonts: FontPair,
): PageDraft {
  const { bg, fg, ac, mu } = clearGround(given);
  // Bars are filled with `ac` as it is, because no words lie on them. For words it goes through
  // `legible` against the ground, with `fg` passed along: `accent` names READABLE as its level,
  // and `quiet` keeps the function's default.
  const colours = { fg, mu, fill: ac, accent: legible(bg, ac, fg, READABLE), quiet: legible(bg, ac, fg) };
  return { bg, layers: VARIANTS[variant]!({ W, H, ...colours, set: lettering(fonts) }) };
}
