/*
 * Sets the title on a strip of the accent colour in the middle of the page, with the kicker above
 * it and the details below. The strip and the title share one angle, while the small words stay
 * level. Sizes come from the page, and the title is then fitted to the strip's height.
 */
import type { DesignLayout } from '../../core';
import { inkOn } from './kit/colours';
import { below, placeGroups } from './kit/groups';
import { layoutUnit, letterUnit, shapeLayer } from './kit/layers';
import { lettering } from './kit/lettering';

const TILT = -6;
/** Wide pages are tilted less, or the ends of the band would come too near to the small words. */
const FULL_TILT_RATIO = 1.3;

/** A tilted band across the page carries the title. */
export const band: DesignLayout = (W, H, { bg, fg, ac, mu }, fonts, { k, t, d }) => {
  const unit = layoutUnit(W, H);
  const height = Math.min(0.34 * H, 0.36 * unit);
  const top = (H - height) / 2;
  // A page up to 1.3 times as wide as high gets the full -6; at 2.6 times the ratio is 0.5, which
  // gives -3.
  const rot = TILT * Math.min(1, (FULL_TILT_RATIO * H) / W);
  const letter = letterUnit(W, H);
  const { title, caps, plain } = lettering(fonts);
  const box = { w: 0.8 * W, x: 0.1 * W };
  const kicker = caps(k, { ...box, size: 0.04 * letter, ls: 0.006 * letter, color: fg }, 1);
  const words = placeGroups({ y: top + 0.08 * height, h: 0.84 * height }, (factor) => [
    below(
      0,
      title(
        t,
        {
          ...{ w: 0.86 * W, x: 0.07 * W, size: factor * 0.42 * height, lh: 1.05 },
          ...{ color: inkOn(ac), upper: true, rot },
        },
        2,
      ),
    ),
  ]);
  const details = plain(d, { ...box, size: 0.034 * letter, color: mu, lh: 1.12 }, 2);
  // The kicker hangs from its bottom edge, so it must be laid out before its y can be set.
  if (kicker) kicker.y = top - 0.06 * unit - kicker.h;
  if (details) details.y = top + height + 0.07 * unit;
  // The strip begins a tenth of the width outside the page and ends as far beyond it, so its
  // tilted ends don't show.
  const strip = shapeLayer('rect', [-0.1 * W, top, 1.2 * W, height], ac, { rot });
  return { bg, layers: [strip, kicker, ...words.layers, details].filter((layer) => layer !== null) };
};
