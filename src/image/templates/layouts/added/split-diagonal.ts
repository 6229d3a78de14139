/*
 * Gives a straight photo a slanted edge by laying a tilted strip in the page colour over its side,
 * with a thin accent strip of the same tilt. Tall pages return early with the photo below the
 * words; the others put it at the right.
 */
import type { DesignLayout } from '../../../core';
import { frameLayer, shapeLayer } from '../kit/layers';
import { begin, boxOf } from './begin';

/** A photo with a slanted edge. */
export const splitDiagonal: DesignLayout = (...given) => {
  const { W, H, m, pad, cls, bgS, R, block } = begin(...given);
  const [, , { ac }] = given;
  const how = { tu: R() < 0.5, on: bgS };
  if (cls === 'tall') {
    return {
      bg: bgS,
      layers: [
        frameLayer([0, 0.44 * H, W, 0.56 * H]),
        shapeLayer('rect', [-0.2 * W, 0.34 * H, 1.4 * W, 0.14 * H], bgS, { rot: -5 }),
        shapeLayer('rect', [-0.2 * W, 0.47 * H, 1.4 * W, 0.02 * m], ac, { rot: -5 }),
        ...block(boxOf(pad, pad, W - 2 * pad, 0.36 * H - pad), how).layers,
      ],
    };
  }
  const part = cls === 'sq' ? 0.52 : 0.5;
  // For a square page 1000 wide, the photo starts at 520 and the strip's edge, before tilting, is
  // at 560.
  const edge = part * W + 0.04 * W;
  // So wide that nothing of the photo shows beyond it where it leans away.
  const cover = 0.1 * W + 0.2 * H;
  return {
    bg: bgS,
    layers: [
      frameLayer([part * W, 0, (1 - part) * W, H]),
      shapeLayer('rect', [edge - cover, -0.2 * H, cover, 1.4 * H], bgS, { rot: 8 }),
      shapeLayer('rect', [edge, -0.2 * H, 0.022 * m, 1.4 * H], ac, { rot: 8 }),
      ...block(boxOf(pad, pad, part * W - 2 * pad - 0.03 * W, H - 2 * pad), how).layers,
    ],
  };
};
