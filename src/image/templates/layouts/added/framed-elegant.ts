/*
 * Draws two rectangles, one inside the other, around a centred block of words, with a sparkle at
 * the top left and bottom right. Lines and sparkles share one legible colour, and the words are
 * painted last.
 */
import type { DesignLayout } from '../../../core';
import { legible, READABLE } from '../kit/colours';
import { shapeLayer } from '../kit/layers';
import { begin, boxOf } from './begin';

/** Two lines around words that an invitation could have. */
export const framedElegant: DesignLayout = (...given) => {
  const { W, H, m, cls, sk, bg, R, block } = begin(...given);
  const [, , { ac, fg }] = given;
  const [outer, inner, inset] = [0.04 * m, 0.062 * m, 0.13 * m];
  const side = inset + (cls === 'wide' || cls === 'ultra' ? 0.12 * W : 0);
  const c = legible(bg, ac, fg, READABLE);
  const line = (by: number, w: number) =>
    shapeLayer('rect', [by, by, W - 2 * by, H - 2 * by], null, { stroke: { w, c } });
  // The second star's offset of 0.08 is the first one's 0.03 plus the star's own 0.05, which keeps
  // both equally far from the inner line.
  const star = (x: number, y: number) => shapeLayer('sparkle', [x, y, 0.05 * m, 0.05 * m], c);
  const { layers } = block(boxOf(side, inset, W - 2 * side, H - 2 * inset), {
    ...{ al: 'center', f: cls === 'ultra' ? 'ktd' : 'ktsdc', sk, ti: R() < 0.3 },
  });
  return {
    bg,
    layers: [
      ...[line(outer, 0.006 * m), line(inner, Math.max(1.5, 0.002 * m))],
      ...[star(inner + 0.03 * m, inner + 0.03 * m), star(W - inner - 0.08 * m, H - inner - 0.08 * m)],
      ...layers,
    ],
  };
};
