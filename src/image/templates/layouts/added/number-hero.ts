/*
 * Puts a large faint number at the top left, a round photo with a shifted ring at the right, and
 * the words in the room that is left. The number is made and moved first, since its lower edge
 * decides where the words may begin on most page classes.
 */
import type { DesignLayout } from '../../../core';
import { bottomOfCapitals } from '../kit/capitals';
import { frameLayer, PATTERN, shapeLayer } from '../kit/layers';
import { begin, boxOf } from './begin';

/** As parts of the height. Only on flat pages, words have no room but on the number. */
const SIZES = { ultra: 0.95, wide: 0.46, sq: 0.46, tall: 0.34 } as const;

/** A large number, faint above the words. */
export const numberHero: DesignLayout = (...given) => {
  const { W, H, m, pad, cls, faint, bg, block, figure } = begin(...given);
  const [, , { ac }, fonts, topic] = given;
  const isTall = cls === 'tall';
  const [font, weight] = fonts;
  const number = figure(
    topic.n || '01',
    {
      ...{ size: SIZES[cls] * H, color: faint, lh: 0.9, name: PATTERN },
      ...{ w: (isTall ? 1 : 0.72) * W - pad, x: 0.6 * pad, align: 'left' },
    },
    1,
    0,
  )!;
  number.y += isTall ? 0.04 * H : 0.3 * pad;
  // Measured only after number.y has been shifted, or the words would start too high.
  const top = bottomOfCapitals(number, font, weight) + 0.3 * pad;
  const { d, x, y, words } = {
    tall() {
      const d = Math.min(0.46 * W, 0.26 * H);
      const y = H - pad - d;
      return { d, x: W - pad - d, y, words: boxOf(pad, top, W - 2 * pad, y - top - 0.5 * pad) };
    },
    // The words end 0.6 of a pad left of the photo: they start at pad and are W - d - 2.6 pad
    // wide, while the photo starts at W - pad - d.
    sq() {
      const d = 0.36 * m;
      return {
        ...{ d, x: W - pad - d, y: H - pad - d },
        words: boxOf(pad, top, W - d - 2.6 * pad, H - top - pad),
      };
    },
    wide() {
      const d = 0.62 * H;
      const x = W - pad - d;
      // At 0.95 of the height the number leaves no room beneath it, so here the words start at
      // 0.36 H and run over it.
      const from = cls === 'ultra' ? 0.36 * H : top;
      return { d, x, y: (H - d) / 2, words: boxOf(pad, from, x - 2.5 * pad, H - from - 0.6 * pad) };
    },
  }[cls === 'ultra' ? 'wide' : cls]();
  return {
    bg,
    layers: [
      number,
      shapeLayer('ellipse', [x - 0.03 * m, y + 0.025 * m, d, d], null, {
        stroke: { w: Math.max(2, 0.006 * m), c: ac },
      }),
      frameLayer([x, y, d, d], { clip: 'ellipse' }),
      ...block(words, { on: faint.startsWith('#') ? faint : bg }).layers,
    ],
  };
};
