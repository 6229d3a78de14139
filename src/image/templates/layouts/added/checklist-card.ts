/*
 * Sets a heading and a list in two separate blocks, the list in colours chosen for the card and
 * not for the page. The badge passes through `clearOfWords` with the words of both blocks, and the
 * card is painted first so that everything else lies on it. Only tall pages get a button.
 */
import type { DesignLayout } from '../../../core';
import { clearOfWords } from '../kit/discs';
import { shapeLayer, softShadow } from '../kit/layers';
import { begin, boxOf, placeOf } from './begin';
import { cardColours } from './card-colours';

/** Three points on a card. */
export const checklistCard: DesignLayout = (...given) => {
  const context = begin(...given);
  const { W, H, m, pad, cls, dark, bg, R, block } = context;
  const [, , palette] = given;
  const { card: fill, on, text, accent } = cardColours(palette, context);
  const isTall = cls === 'tall';
  const { heading, card } = {
    tall: {
      heading: boxOf(pad, pad, W - 2 * pad, 0.28 * H),
      card: boxOf(pad, 0.36 * H, W - 2 * pad, 0.46 * H),
    },
    sq: {
      heading: boxOf(pad, pad, W - 2 * pad, 0.3 * H),
      card: boxOf(pad, 0.42 * H, W - 2 * pad, 0.58 * H - pad),
    },
    wide: {
      heading: boxOf(pad, pad, 0.42 * W, H - 2 * pad),
      card: boxOf(0.5 * W, 0.8 * pad, 0.5 * W - pad, H - 1.6 * pad),
    },
  }[cls === 'ultra' ? 'wide' : cls];
  const { x, y, w, h } = card;
  const inset = 0.05 * m;
  const top = block(heading, { al: isTall ? 'center' : 'left', f: isTall ? 'kt' : 'kts' });
  const list = block(boxOf(x + inset, y + inset, w - 2 * inset, h - 2 * inset), {
    ...{ f: 'l', lm: R() < 0.5 ? undefined : 'num', on, tc: text, ac: accent },
    ts: Math.min(0.3 * w, 0.42 * (h - 2 * inset)),
  });
  // The card ends at 0.82 H on tall pages, and the button's box starts at 0.85 H. The first limit
  // for `ts` is 0.9 of that box's height: 0.9 × (0.15 H - 0.6 pad) = 0.135 H - 0.54 pad.
  const button = isTall
    ? block(boxOf(pad, 0.85 * H, W - 2 * pad, 0.15 * H - 0.6 * pad), {
        ...{ al: 'center', f: 'c', ts: Math.min(0.135 * H - 0.54 * pad, 0.13 * m) },
      }).layers
    : [];
  const badge = shapeLayer('ellipse', [x + w - 0.09 * m, y - 0.05 * m, 0.13 * m, 0.13 * m], palette.ac);
  return {
    bg,
    layers: [
      shapeLayer('round', placeOf(card), fill, { radius: 6, ...(!dark && { shadow: softShadow(m, 0.12) }) }),
      ...clearOfWords([badge], [...top.layers, ...list.layers]),
      ...[...top.layers, ...list.layers, ...button],
    ],
  };
};
