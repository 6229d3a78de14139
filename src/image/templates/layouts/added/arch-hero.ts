/*
 * Splits the page into a box for the arch and a box for the words according to the page's class,
 * then stacks blob, photo, two sparkles and text from bottom to top. Every ornament is measured
 * from the arch, so it follows when the arch moves.
 */
import type { DesignLayout } from '../../../core';
import { frameLayer, shapeLayer, softShadow } from '../kit/layers';
import { begin, boxOf, placeOf } from './begin';

/** A photo in an arch, with a soft shape behind it. */
export const archHero: DesignLayout = (...given) => {
  const { W, H, m, pad, cls, sf, sk, bg, R, block } = begin(...given);
  const [, , { ac }] = given;
  const { arch, words, al } = {
    tall() {
      const w = 0.7 * W;
      const h = Math.min(0.48 * H, 1.35 * w);
      // The arch ends at 0.06 H + h, so the words start 0.04 H below it.
      const y = 0.1 * H + h;
      return {
        arch: boxOf((W - w) / 2, 0.06 * H, w, h),
        words: boxOf(1.2 * pad, y, W - 2.4 * pad, H - y - pad),
        al: 'center' as const,
      };
    },
    sq: () => ({
      arch: boxOf(0.52 * W, 0.1 * H, 0.41 * W, 0.8 * H),
      words: boxOf(pad, pad, 0.46 * W - pad, H - 2 * pad),
      al: 'left' as const,
    }),
    wide() {
      const h = 0.82 * H;
      const w = Math.min(0.34 * W, 0.74 * h);
      return {
        arch: boxOf(W - pad - w, (H - h) / 2, w, h),
        words: boxOf(pad, 0.8 * pad, W - w - 3 * pad, H - 1.6 * pad),
        al: 'left' as const,
      };
    },
  }[cls === 'ultra' ? 'wide' : cls]();
  const { x, y, w, h } = arch;
  // A whole number from 1 to 40. This draw comes before the one for `sk`, and swapping them
  // changes both results.
  const seed = 1 + Math.floor(40 * R());
  return {
    bg,
    layers: [
      shapeLayer('blob', [x - 0.14 * w, y + 0.16 * h, 1.05 * w, 0.78 * h], sf, { seed }),
      frameLayer(placeOf(arch), { clip: 'arch', shadow: softShadow(m) }),
      shapeLayer('sparkle', [x - 0.08 * w, y + 0.02 * h, 0.07 * m, 0.07 * m], ac),
      shapeLayer('sparkle', [x + 0.9 * w, y + 0.86 * h, 0.045 * m, 0.045 * m], ac),
      ...block(words, { al, sk: R() < 0.5 ? sk : undefined }).layers,
    ],
  };
};
