/*
 * Sets a heading in capitals with a squiggle under it, a large sticker on a shifted disc, and
 * smaller words in a box of their own. The page class picks the boxes, and ultra shares the
 * function for wide. The heading is laid out first, because the squiggle takes its place and size
 * from the result.
 */
import type { DesignLayout } from '../../../core';
import { clearOfWords } from '../kit/discs';
import { shapeLayer } from '../kit/layers';
import { begin, boxOf } from './begin';

/** Loud capitals, and a large sticker. */
export const stickerPop: DesignLayout = (...given) => {
  const { W, H, m, pad, cls, sf, bg, R, block, sticker } = begin(...given);
  const [, , { ac, ac2 }] = given;
  const isTall = cls === 'tall';
  const { size, x, y, heading, body } = {
    tall() {
      const size = 0.6 * m;
      return {
        ...{ size, x: (W - size) / 2, y: 0.41 * H },
        heading: boxOf(pad, 0.07 * H, W - 2 * pad, 0.3 * H),
        body: boxOf(pad, 0.42 * H + 1.1 * size, W - 2 * pad, 0.58 * H - 1.1 * size - pad),
      };
    },
    // The body box ends 0.3 of a pad left of the sticker: W - size - 0.8 pad against W - size -
    // 0.5 pad.
    sq() {
      const size = 0.42 * m;
      return {
        ...{ size, x: W - 0.5 * pad - size, y: 0.47 * H },
        heading: boxOf(pad, pad, W - 2 * pad, 0.4 * H),
        body: boxOf(pad, 0.6 * H, W - size - 1.8 * pad, 0.4 * H - pad),
      };
    },
    wide() {
      const size = (cls === 'wide' ? 0.6 : 0.8) * H;
      const w = W - size - 3 * pad;
      return {
        ...{ size, x: W - pad - size, y: (H - size) / 2 },
        heading: boxOf(pad, pad, w, 0.52 * H),
        body: boxOf(pad, 0.6 * H + pad, w, 0.4 * H - 1.6 * pad),
      };
    },
  }[cls === 'ultra' ? 'wide' : cls]();
  const al = isTall ? 'center' : 'left';
  const va = isTall ? undefined : 'top';
  const title = block(heading, {
    ...{ al, va, f: 'kt', tu: true, tml: 3, tlh: 0.95 },
    ts: Math.min(0.26 * heading.w, 0.38 * heading.h),
  });
  // Follows the type size that block returned, not the one asked for. With a heading box 900 wide
  // and a size of 100, the limits are 405 and 300, so the squiggle is 300 wide.
  const w = Math.min(0.45 * heading.w, 3 * title.ts);
  const line = [isTall ? heading.x + (heading.w - w) / 2 : heading.x, title.y1 + 0.12 * title.ts] as const;
  const words = [
    ...title.layers,
    ...block(body, { al, va, f: 'sc', ts: Math.min(0.22 * body.w, 0.11 * m) }).layers,
  ];
  const dots = shapeLayer(
    'dots',
    [isTall ? 0.62 * W : 0.4 * pad, H - 0.4 * pad - 0.16 * m, 0.3 * m, 0.16 * m],
    ac2 || ac,
    { cols: 8, dot: 0.14, opacity: 0.6 },
  );
  const squiggle = shapeLayer('squiggle', [...line, w, 0.32 * title.ts], null, {
    ...{ stroke: { w: Math.max(3, 0.07 * title.ts), c: ac }, waves: 3 },
  });
  // The squiggle goes through clearOfWords with the dots, so it is checked against the body text
  // as well as the title.
  return {
    bg,
    layers: [
      ...clearOfWords([dots, squiggle], words),
      shapeLayer('ellipse', [x - 0.06 * size, y + 0.08 * size, size, size], sf),
      ...sticker(x, y, size, R() < 0.5 ? -8 : 9),
      ...words,
    ],
  };
};
