/*
 * Lays out a page with an accent strip down its left edge and a left-aligned column of words that
 * ends in a button. The words are placed before the decoration, because on narrower pages
 * discBeside is given the finished layers. Pages wider than 1.25:1 get a frame on the right
 * instead. All sizes in the column derive from one `size`, so the factor that placeGroups passes
 * in scales letters and gaps together.
 */
import type { DesignLayout } from '../../core';
import { accentFill, legible } from './kit/colours';
import { discBeside } from './kit/discs';
import { below, placeGroups } from './kit/groups';
import { frameLayer, layoutUnit, shapeLayer } from './kit/layers';
import { lettering } from './kit/lettering';
import { ctaPill } from './kit/pill';

export const left: DesignLayout = (W, H, palette, fonts, { k, t, s, c, a = '' }) => {
  const { bg, fg, ac, mu } = palette;
  const unit = layoutUnit(W, H);
  const margin = 0.09 * unit;
  const ratio = W / H;
  const isWide = ratio > 1.25;
  // On narrow pages the 2.2 margins taken off are the 1.2 to the left of the words and one to
  // their right.
  const box = { w: isWide ? 0.5 * W : W - 2.2 * margin, x: 1.2 * margin, align: 'left' } as const;
  // A 1500×500 page has a ratio of 3 and gets 0.21 × 500 = 105; 1280×720 gets 0.15 × 720 = 108.
  const largest = isWide ? H * (ratio > 2.4 ? 0.21 : 0.15) : 0.11 * unit;
  const { title, caps, plain } = lettering(fonts);
  const { layers } = placeGroups({ y: margin, h: H - 2 * margin }, (factor) => {
    const size = factor * largest;
    return [
      below(0, caps(k, { ...box, size: 0.27 * size, ls: 0.04 * size, color: legible(bg, ac, fg) }, 1)),
      below(0.18 * size, title(t, { ...box, size, color: fg }, 3)),
      below(0.18 * size, plain(s, { ...box, w: 0.95 * box.w, size: 0.3 * size, color: mu }, 3)),
      below(0.24 * size, plain(a, { ...box, weight: 700, size: 0.28 * size, color: fg }, 2)),
      below(0.45 * size, ...ctaPill(c, box, { size: 0.24 * size, fill: ac, font: fonts[2], align: 'left' })),
    ];
  });
  const beside = isWide
    ? frameLayer([0.6 * W, margin, 0.4 * W - margin, H - 2 * margin], { radius: 8 })
    : discBeside(layers, {
        ...{ at: [W - 0.07 * unit, H - 0.07 * unit], away: [1, 1], size: 0.7 * unit },
        ...{ fill: accentFill(palette, 135), opacity: 0.9 },
      });
  return { bg, layers: [shapeLayer('rect', [0, 0, 0.35 * margin, H], ac), beside, ...layers] };
};
