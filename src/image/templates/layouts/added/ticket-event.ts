/*
 * Draws a ticket card with two notches and a tear line, the main words on the larger part and a
 * figure on the stub. The tear position divides everything: tall pages tear across and have the
 * stub below, others tear downwards and have it at the right. Square pages may also carry a line
 * of text under the ticket.
 */
import type { DesignLayout } from '../../../core';
import { figureOf } from '../kit/blocks';
import { legible, READABLE } from '../kit/colours';
import { leastLetter, type Made, shapeLayer, softShadow } from '../kit/layers';
import { begin, boxOf, placeOf } from './begin';
import { cardColours } from './card-colours';

/** A ticket with its stub. */
export const ticketEvent: DesignLayout = (...given) => {
  const context = begin(...given);
  const { W, H, m, pad, cls, dark, bgS, block, figure, plain } = context;
  const [, , palette, , topic] = given;
  const { card, on, text, muted, accent } = cardColours(palette, context);
  const isTall = cls === 'tall';
  const ticket = {
    tall: boxOf(pad, 0.1 * H, W - 2 * pad, 0.8 * H),
    sq: boxOf(pad, 0.16 * H, W - 2 * pad, 0.68 * H),
    wide: boxOf(1.2 * pad, pad, W - 2.4 * pad, H - 2 * pad),
  }[cls === 'ultra' ? 'wide' : cls];
  const { x, y, w, h } = ticket;
  const notch = 0.045 * m;
  // A notch is no real cut but a disc in the page's own colour, so it must be painted after the
  // card and match bg.
  const hole = (cx: number, cy: number) =>
    shapeLayer('ellipse', [cx - notch, cy - notch, 2 * notch, 2 * notch], bgS);
  const tear = isTall ? y + 0.7 * h : x + 0.7 * w;
  const tearing: Made[] = isTall
    ? [
        hole(x, tear),
        hole(x + w, tear),
        shapeLayer('dots', [x + 1.6 * notch, tear - 0.006 * m, w - 3.2 * notch, 0.012 * m], muted, {
          ...{ cols: 28, dot: 0.22, opacity: 0.7 },
        }),
      ]
    : [
        hole(tear, y),
        hole(tear, y + h),
        shapeLayer(
          'rect',
          [tear - Math.max(1, 0.002 * m), y + 1.4 * notch, Math.max(2, 0.004 * m), h - 2.8 * notch],
          muted,
          { opacity: 0.5 },
        ),
      ];
  // The main box stops 0.7 of a pad before the tear, while the stub box starts right on it and
  // leaves its margins to the figure.
  const [main, stub] = isTall
    ? [
        boxOf(x + 0.7 * pad, y + 0.7 * pad, w - 1.4 * pad, tear - y - 1.4 * pad),
        boxOf(x, tear, w, y + h - tear),
      ]
    : [boxOf(x + 0.7 * pad, y + 0.5 * pad, tear - x - 1.4 * pad, h - pad), boxOf(tear, y, x + w - tear, h)];
  const number = figure(
    figureOf(topic, '★'),
    {
      ...{ size: 0.5 * Math.min(stub.h, stub.w), lh: 0.95, w: 0.84 * stub.w, x: stub.x + 0.08 * stub.w },
      color: legible(on, accent, text, READABLE),
    },
    1,
    0,
  )!;
  // Centres the figure by its measured height: in a stub 400 high, a figure of 200 moves 100 below
  // the stub's top.
  number.y += stub.y + (stub.h - number.h) / 2;
  // On a square page the ticket ends at 0.84 H, so the test asks for 0.87 H < H - 2 * leastLetter:
  // the text appears only if the least letter is under 0.065 H.
  const below =
    cls === 'sq' && y + h + 0.03 * H < H - 2 * leastLetter(W, H)
      ? plain(topic.s, { w: W - 2 * pad, x: pad, size: 0.032 * m, color: palette.mu }, 2)
      : null;
  if (below) below.y += y + h + (H - y - h - below.h) / 2;
  return {
    bg: bgS,
    layers: [
      shapeLayer('round', placeOf(ticket), card, { radius: 8, ...(!dark && { shadow: softShadow(m, 0.14) }) }),
      ...tearing,
      ...block(main, {
        ...{ al: isTall ? 'center' : 'left', f: 'ktdc', on },
        ...{ tc: text, mu: muted, ac: accent, dc: legible(on, muted, text) },
      }).layers,
      number,
      ...(below ? [below] : []),
    ],
  };
};
