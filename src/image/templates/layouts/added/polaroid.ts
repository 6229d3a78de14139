/*
 * Lays two or three tilted white cards with photos on the page and puts the words beside or below
 * them. The page class picks one function, which returns the cards together with the box and
 * settings for the words. Cards come first in the layers, and a later card lies over an earlier
 * one.
 */
import type { DesignLayout } from '../../../core';
import { frameLayer, type Made, shapeLayer, softShadow } from '../kit/layers';
import { begin, boxOf } from './begin';

/** Photos as they lay in boxes once: white cards, a little askew. */
export const polaroid: DesignLayout = (...given) => {
  const { W, H, m, pad, cls, bg, R, block } = begin(...given);
  const card = (w: number, h: number, x: number, y: number, rot: number): Made[] => {
    const edge = 0.06 * w;
    // The lower border is 0.2 w against 0.06 w elsewhere. A card of 100 by 118 holds a photo of 88
    // by 92.
    const photo = [x + edge, y + edge, w - 2 * edge, h - edge - 0.2 * w] as const;
    return [
      shapeLayer('rect', [x, y, w, h], '#ffffff', { rot, shadow: softShadow(m, 0.28) }),
      frameLayer(photo, { rot }),
    ];
  };
  const { cards, words, al, f } = {
    tall() {
      // The second card hangs 0.55 h lower, so the pair is 1.55 h high before tilting. The second
      // limit keeps that within 0.6 H, and the words start 0.07 h below it.
      const h = Math.min(0.62 * W * 1.18, (0.6 * H) / 1.55);
      const w = h / 1.18;
      const y = 0.05 * H + 1.62 * h;
      return {
        cards: [card(w, h, 0.1 * W, 0.05 * H, -6), card(w, h, 0.9 * W - w, 0.05 * H + 0.55 * h, 5)],
        words: boxOf(pad, y, W - 2 * pad, H - y - pad),
        ...{ al: 'center' as const, f: 'tkc' },
      };
    },
    sq() {
      const w = 0.42 * W;
      const h = Math.min(1.18 * w, 0.55 * H);
      const y = 0.19 * H + h;
      return {
        cards: [card(w, h, 0.07 * W, 0.07 * H, -7), card(w, h, 0.5 * W, 0.14 * H, 6)],
        words: boxOf(pad, y, W - 2 * pad, H - y - 0.7 * pad),
        ...{ al: 'center' as const, f: 'tk' },
      };
    },
    wide() {
      const h = 0.66 * H;
      const w = h / 1.18;
      return {
        cards: [card(w, h, W - pad - 1.75 * w, 0.12 * H, -6), card(w, h, W - pad - w, 0.2 * H, 5)],
        words: boxOf(pad, pad, W - 2.5 * pad - 1.75 * w, H - 2 * pad),
        ...{ al: 'left' as const, f: 'ktsc' },
      };
    },
    ultra() {
      const h = 0.72 * H;
      const w = h / 1.18;
      return {
        cards: [
          card(w, h, W - pad - 2.5 * w, 0.1 * H, -6),
          card(w, h, W - pad - 1.65 * w, 0.16 * H, 4),
          card(w, h, W - pad - 0.8 * w, 0.1 * H, -3),
        ],
        words: boxOf(pad, 0.6 * pad, W - 2.5 * pad - 2.5 * w, H - 1.2 * pad),
        ...{ al: 'left' as const, f: 'ktc' },
      };
    },
  }[cls]();
  const tf = R() < 0.6 ? (['Caveat', 700] as const) : undefined;
  return { bg, layers: [...cards.flat(), ...block(words, { al, f, tf }).layers] };
};
