/*
 * Stacks all the words in one centred column, from the kicker down to the button. Every size and
 * gap is a part of the title's size, so the proportions hold whatever factor `placeGroups` settles
 * on. Wide pages have little height, so they drop the subtitle and allow the title and the line
 * below it one line each.
 */
import type { DesignLayout } from '../../core';
import { legible } from './kit/colours';
import { below, placeGroups } from './kit/groups';
import { layoutUnit, letterUnit } from './kit/layers';
import { lettering } from './kit/lettering';
import { ctaPill } from './kit/pill';

export const centered: DesignLayout = (W, H, { bg, fg, ac, mu }, fonts, { k, t, s, c, a = '' }) => {
  const unit = layoutUnit(W, H);
  const margin = 0.09 * unit;
  const ratio = W / H;
  const isWide = ratio > 1.7;
  const w = isWide ? 0.7 * W : W - 2 * margin;
  const box = { w, x: (W - w) / 2 };
  const narrower = { w: 0.85 * w, x: (W - 0.85 * w) / 2 };
  // The title's size at factor 1. A page three times as wide as high gets 0.26 * H, one twice as
  // wide 0.2 * H.
  const largest = isWide ? H * (ratio > 2.4 ? 0.26 : 0.2) : 0.12 * letterUnit(W, H);
  const { title, caps, plain } = lettering(fonts);
  const { layers } = placeGroups({ y: margin, h: H - 2 * margin }, (factor) => {
    const size = factor * largest;
    return [
      below(0, caps(k, { ...box, size: 0.26 * size, ls: 0.05 * size, color: legible(bg, ac, fg) }, 1)),
      below(
        0.16 * size,
        title(t, { ...box, size, color: fg }, isWide ? 1 : 3, isWide && ratio < 2.4 ? 0.75 : 0.5),
      ),
      isWide ? null : below(0.16 * size, plain(s, { ...narrower, size: 0.3 * size, color: mu }, 3)),
      below(
        0.24 * size,
        plain(a, { ...box, weight: 700, size: (isWide ? 0.2 : 0.27) * size, color: fg }, isWide ? 1 : 2),
      ),
      below(0.4 * size, ...ctaPill(c, box, { size: 0.24 * size, fill: ac, font: fonts[2] })),
    ];
  });
  return { bg, layers };
};
