/*
 * Fills the page with a photo, dims it slightly and lays an almost opaque white card over it, on
 * which the words stand. The page class picks the card's box, and the words' box is that card less
 * an inset on each side.
 */
import type { DesignLayout } from '../../../core';
import { darkOr } from '../kit/colours';
import { frameLayer, shapeLayer, softShadow } from '../kit/layers';
import { begin, boxOf, placeOf } from './begin';

/** Milky, so that even a black photo leaves it as bright as this. */
const MILK = 'rgba(255,255,255,.92)';
/**
 * White at 0.92 over pure black gives 0.92 * 255 = 234.6, rounded to 235 or hex eb. Change it
 * together with MILK, since the words' colours are judged against it.
 */
const MILK_ON_BLACK = '#ebebeb';

/** A photo over the whole page, and the words on a card. */
export const glassCard: DesignLayout = (...given) => {
  const { W, H, m, pad, cls, bgS, block } = begin(...given);
  const [, , { ac }] = given;
  const card = {
    tall: boxOf(pad, 0.56 * H, W - 2 * pad, 0.44 * H - pad),
    sq: boxOf(pad, 0.48 * H, W - 2 * pad, 0.52 * H - pad),
    wide: boxOf(pad, pad, 0.5 * W, H - 2 * pad),
    ultra: boxOf(pad, 0.6 * pad, 0.44 * W, H - 1.2 * pad),
  }[cls];
  const { x, y, w, h } = card;
  const inset = 0.05 * m;
  const accent = darkOr(ac);
  return {
    bg: bgS,
    layers: [
      frameLayer([0, 0, W, H]),
      shapeLayer('rect', [0, 0, W, H], 'rgba(0,0,0,.14)'),
      shapeLayer('round', placeOf(card), MILK, { radius: 10, shadow: softShadow(m, 0.22) }),
      shapeLayer('sparkle', [x + w - 0.08 * m, y - 0.04 * m, 0.08 * m, 0.08 * m], ac),
      ...block(boxOf(x + inset, y + inset, w - 2 * inset, h - 2 * inset), {
        ...{ on: MILK_ON_BLACK, tc: '#151515', mu: '#4b4b4b', ac: accent, pillFill: accent },
      }).layers,
    ],
  };
};
