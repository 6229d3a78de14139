/*
 * Splits the page between a photo and a plain ground along a curved edge. Tall and square pages
 * have the photo on top, other pages on the right. No photo is cut: a shape in the ground's colour
 * is painted over its edge, so the frame must come first in the layers, then the shape, then the
 * sticker and words.
 */
import type { DesignLayout } from '../../../core';
import { frameLayer, shapeLayer } from '../kit/layers';
import { begin, boxOf } from './begin';

/** A photo that ends in a wave, and a sticker on its edge. */
export const waveCut: DesignLayout = (...given) => {
  const { W, H, m, pad, cls, bgS, R, block, sticker } = begin(...given);
  const on = { on: bgS };
  if (cls === 'tall' || cls === 'sq') {
    const h = (cls === 'tall' ? 0.5 : 0.55) * H;
    const size = 0.22 * m;
    const phase = Math.floor(180 * R());
    // The height is what remains below the photo, so the block ends at H - pad whatever h is.
    const words = boxOf(pad, h + 0.06 * H, W - 2 * pad, 0.94 * H - h - pad);
    return {
      bg: bgS,
      layers: [
        frameLayer([0, 0, W, h]),
        shapeLayer('wave', [0, h - 0.09 * H, W, 0.15 * H], bgS, { waves: 1.5, amp: 0.3, phase }),
        ...sticker(W - pad - size, h - 0.09 * H - 0.55 * size, size, 12),
        ...block(words, on).layers,
      ],
    };
  }
  const w = (cls === 'wide' ? 0.52 : 0.42) * W;
  const size = 0.3 * m;
  // The ellipse is centred on the photo's left edge and is taller than the page, so the edge
  // curves from top to bottom.
  return {
    bg: bgS,
    layers: [
      frameLayer([W - w, 0, w, H]),
      shapeLayer('ellipse', [W - w - 0.32 * H, -0.25 * H, 0.64 * H, 1.5 * H], bgS),
      ...sticker(W - w - 0.2 * size, H - 0.6 * pad - size, size, -10),
      ...block(boxOf(pad, pad, W - w - 1.4 * pad, H - 2 * pad), on).layers,
    ],
  };
};
