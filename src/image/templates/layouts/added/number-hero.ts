import type { DesignLayout } from '../../../core';
import { figureOf } from '../kit/blocks';
import { frameLayer, PATTERN, shapeLayer } from '../kit/layers';
import { begin, boxOf } from './begin';

/** A number as large as the page, faint behind the words. */
export const numberHero: DesignLayout = (...given) => {
  const { W, H, m, pad, cls, faint, bg, block, figure } = begin(...given);
  const [, , { ac }, , topic] = given;
  const isTall = cls === 'tall';
  const number = figure(
    figureOf(topic, '01'),
    {
      ...{ size: cls === 'ultra' ? 0.95 * H : 0.62 * m, color: faint, lh: 0.9, name: PATTERN },
      ...{ w: (isTall ? 1 : 0.72) * W - pad, x: 0.6 * pad, align: 'left' },
    },
    1,
    0,
  )!;
  number.y += isTall ? 0.04 * H : 0.3 * pad;
  const { d, x, y, words } = {
    tall() {
      const d = 0.46 * W;
      const top = number.y + 0.75 * number.h;
      const y = H - pad - d;
      return { d, x: W - pad - d, y, words: boxOf(pad, top, W - 2 * pad, y - top - 0.5 * pad) };
    },
    sq() {
      const d = 0.36 * m;
      return {
        ...{ d, x: W - pad - d, y: H - pad - d },
        words: boxOf(pad, 0.4 * H, W - d - 2.6 * pad, 0.6 * H - pad),
      };
    },
    wide() {
      const d = 0.62 * H;
      const x = W - pad - d;
      return { d, x, y: (H - d) / 2, words: boxOf(pad, 0.36 * H, x - 2.5 * pad, 0.64 * H - 0.6 * pad) };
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
