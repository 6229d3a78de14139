/*
 * Chooses boxes for photo and words by the page's class, sets the words first, and only then
 * builds the list of layers. The text has to exist early because `clearOfWords` is given the dots
 * together with the finished word layers. Photo and backing blob share one size but not one
 * outline.
 */
import type { DesignLayout } from '../../../core';
import { clearOfWords } from '../kit/discs';
import { frameLayer, shapeLayer } from '../kit/layers';
import { begin, boxOf, placeOf } from './begin';

/** A photo in a shape without corners, and its shadow in a soft colour. */
export const blobPhoto: DesignLayout = (...given) => {
  const { W, H, m, pad, cls, sf, sk, bg, R, block } = begin(...given);
  const [, , { ac }] = given;
  const seed = 1 + Math.floor(40 * R());
  const { photo, words, al, f } = {
    tall() {
      const w = 0.82 * W;
      const h = Math.min(w, 0.46 * H);
      const y = 0.1 * H + h;
      return {
        photo: boxOf((W - w) / 2, 0.06 * H, w, h),
        words: boxOf(1.2 * pad, y, W - 2.4 * pad, H - y - pad),
        ...{ al: 'center' as const, f: 'ktsc' },
      };
    },
    sq: () => ({
      photo: boxOf(0.05 * W, 0.06 * H, 0.6 * W, 0.58 * H),
      words: boxOf(0.06 * W, 0.67 * H, 0.88 * W, 0.28 * H),
      ...{ al: 'right' as const, f: 'ktc' },
    }),
    wide() {
      const h = 0.86 * H;
      // On a page of 1920 × 1080, h is 928.8 and 1.1 h about 1022, so the limit of 0.42 W wins
      // with 806.4.
      const w = Math.min(1.1 * h, 0.42 * W);
      const x = W - pad - w;
      return {
        photo: boxOf(x, 0.07 * H, w, h),
        words: boxOf(pad, pad, x - 2 * pad, H - 2 * pad),
        ...{ al: 'left' as const, f: 'ktsc' },
      };
    },
  }[cls === 'ultra' ? 'wide' : cls]();
  const { x, y, w, h } = photo;
  const { layers } = block(words, { al, f, sk: R() < 0.6 ? sk : undefined });
  const dots = shapeLayer('dots', [cls === 'sq' ? 0.7 * W : 0.5 * pad, 0.5 * pad, 0.26 * m, 0.14 * m], ac, {
    ...{ cols: 7, dot: 0.14, opacity: 0.55 },
  });
  // The backing blob is shifted by 0.08 w and 0.07 h and uses `seed + 3`, so it shows beside the
  // photo.
  return {
    bg,
    layers: [
      shapeLayer('blob', [x + 0.08 * w, y + 0.07 * h, w, h], sf, { seed: seed + 3 }),
      frameLayer(placeOf(photo), { clip: 'blob', seed }),
      ...clearOfWords([dots], layers),
      shapeLayer('sparkle', [x + 0.86 * w, y + 0.04 * h, 0.06 * m, 0.06 * m], ac),
      ...layers,
    ],
  };
};
