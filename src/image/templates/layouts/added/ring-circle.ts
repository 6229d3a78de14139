/*
 * Shows a round photo over an offset ring, with words below or beside it and a patch of dots. The
 * page class picks the geometry, and ultra shares the function for wide. Words are laid out before
 * the dots, because clearOfWords needs their layers to decide about the pattern.
 */
import type { DesignLayout } from '../../../core';
import { clearOfWords } from '../kit/discs';
import { frameLayer, shapeLayer } from '../kit/layers';
import { begin, boxOf } from './begin';

/** A round photo, and a ring that has slipped off it. */
export const ringCircle: DesignLayout = (...given) => {
  const { W, H, m, pad, cls, bg, block } = begin(...given);
  const [, , { ac }] = given;
  // What is not named here stays in how and goes straight to block, so a new key in these results
  // must be taken out by name unless block should get it.
  const { d, x, y, words, dots, ...how } = {
    tall() {
      const d = Math.min(0.7 * W, 0.42 * H);
      const top = 0.12 * H + d;
      return {
        ...{ d, x: (W - d) / 2, y: 0.07 * H, dots: [0.5 * pad, 0.5 * pad] as const },
        words: boxOf(pad, top, W - 2 * pad, H - top - pad),
        ...{ al: 'center' as const, f: 'ktsc', va: undefined },
      };
    },
    sq() {
      const d = 0.52 * m;
      const top = pad + d + 0.04 * m;
      return {
        ...{ d, x: W - pad - d, y: pad, dots: [pad, 1.4 * pad] as const },
        words: boxOf(pad, top, W - 2 * pad, H - top - 0.8 * pad),
        ...{ al: 'left' as const, f: 'ktc', va: 'top' as const },
      };
    },
    // The words end 1.4 pads left of the photo, since they start at pad and are x - 2.4 pad wide.
    wide() {
      const d = 0.78 * H;
      const x = W - pad - d;
      return {
        ...{ d, x, y: (H - d) / 2, dots: [x - 0.1 * m, H - pad - 0.12 * m] as const },
        words: boxOf(pad, pad, x - 2.4 * pad, H - 2 * pad),
        ...{ al: 'left' as const, f: 'ktsc', va: undefined },
      };
    },
  }[cls === 'ultra' ? 'wide' : cls]();
  const { layers } = block(words, how);
  const pattern = shapeLayer('dots', [...dots, 0.3 * m, 0.18 * m], ac, { cols: 7, dot: 0.13, opacity: 0.5 });
  return {
    bg,
    layers: [
      ...clearOfWords([pattern], layers),
      shapeLayer('ellipse', [x + 0.035 * m, y - 0.02 * m, d, d], null, {
        stroke: { w: Math.max(2, 0.006 * m), c: ac },
      }),
      frameLayer([x, y, d, d], { clip: 'ellipse' }),
      ...layers,
    ],
  };
};
