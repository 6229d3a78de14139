/*
 * Places small texts in the four corners, a line below the upper pair and one above the lower
 * pair, and the main words between them beside a disc cut by the page edge. The corner texts are
 * made first, because their heights fix both lines, and these in turn fix the box for the words.
 */
import type { DesignLayout } from '../../../core';
import { legible } from '../kit/colours';
import { type Made, shapeLayer, shiftLayers, type Text } from '../kit/layers';
import { begin, boxOf, oneLine } from './begin';

/** Two lines, small words in the corners and a large title between them. */
export const swissGrid: DesignLayout = (...given) => {
  const { W, H, m, pad, cls, bg, block, caps, plain } = begin(...given);
  const [, , { ac, fg, mu }, , { k, label, n, d, c }] = given;
  const isWide = cls === 'wide' || cls === 'ultra';
  const small = (cls === 'ultra' ? 0.06 : 0.03) * m;
  // Only 0.55 of the disc is on the page. With m = 1000 it is 300 wide, 165 of it showing.
  const disc = 0.3 * m;
  const accent = legible(bg, ac, fg);
  const right = { w: 0.3 * W, x: W - pad - 0.3 * W, align: 'right', color: accent } as const;
  const left = { w: 0.56 * W, x: pad, align: 'left' } as const;
  const upper = [
    caps(k || label, { ...left, size: small, ls: 0.12 * small, color: fg }, 1),
    caps(n, { ...right, size: small }, 1),
  ];
  const lower = [
    // Both lines of it share the room of one.
    plain(oneLine(d), { ...left, weight: 500, size: 0.9 * small, color: mu }, 1),
    caps(c, { ...right, size: 0.9 * small }, 1),
  ];
  const there = (texts: readonly (Text | null)[]) => texts.filter((text) => text !== null);
  // The 0 matters when both texts are null: Math.max without arguments gives -Infinity, which
  // would throw the lines off the page.
  const heightOf = (texts: readonly (Text | null)[]) => Math.max(0, ...there(texts).map(({ h }) => h));
  const top = pad + heightOf(upper) + 0.03 * m;
  const bottom = H - pad - heightOf(lower) - 0.03 * m;
  for (const text of there(upper)) text.y += pad;
  for (const text of there(lower)) text.y += bottom + 0.03 * m;
  const line = (y: number): Made =>
    shapeLayer('rect', [pad, y, W - 2 * pad, Math.max(2, 0.003 * m)], fg, { opacity: 0.35 });
  const words = boxOf(
    pad,
    top + 0.05 * m,
    (isWide ? 0.66 * W : W - 0.55 * disc) - 2 * pad,
    bottom - top - 0.1 * m,
  );
  // y1 is where the laid-out words end. Below, all layers but the first drop by the free room: if
  // the box ends at 900 and y1 is 700, they move down by 200.
  const { layers, y1 } = block(words, {
    ...{ f: 'ts', va: cls === 'ultra' ? undefined : 'top', tlh: 0.98 },
    ts: Math.min(0.36 * words.w, 0.36 * words.h),
  });
  // The title hangs from the upper line, and what belongs to it stands on the lower one.
  if (cls !== 'ultra') shiftLayers(layers.slice(1), words.y + words.h - y1);
  return {
    bg,
    layers: [
      shapeLayer('ellipse', [W - 0.55 * disc, top + 0.04 * m, disc, disc], ac),
      ...there(upper),
      ...[line(top), line(bottom)],
      ...there(lower),
      ...layers,
    ],
  };
};
