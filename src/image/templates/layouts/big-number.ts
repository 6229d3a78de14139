/*
 * Makes one large number the centre of the page. Wide pages put it to the left of the title and
 * subtitle; on others it stands above the title and details, with a faint disc of the accent
 * behind it. The disc can only be made once the words are placed, because it follows the number's
 * final position, yet it goes first in the layers to lie behind them.
 */
import type { DesignLayout } from '../../core';
import { legible, mixHex } from './kit/colours';
import { below, placeGroups } from './kit/groups';
import { centreAcross, layoutUnit, shapeLayer } from './kit/layers';
import { lettering } from './kit/lettering';

/** How much of the accent lies behind the number. */
const HALO = 0.12;
/** For large letters, with a little of their own colour behind them. */
const READABLE_ON_HALO = 3.5;

export const bigNumber: DesignLayout = (W, H, { bg, fg, ac, mu }, fonts, { n, t, s, d }) => {
  const unit = layoutUnit(W, H);
  const margin = 0.08 * unit;
  const room = { y: margin, h: H - 2 * margin };
  const { title, figure, caps, plain } = lettering(fonts);
  const color = legible(bg, ac, fg, READABLE_ON_HALO);
  if (W / H > 1.6) {
    // The number is set right and ends at 0.41 * W, and the words are set left from 0.45 * W, so
    // the two face each other across a narrow gap.
    const beside = { w: 0.4 * W, x: 0.01 * W, align: 'right' } as const;
    const box = { w: 0.5 * W, x: 0.45 * W, align: 'left' } as const;
    const number = placeGroups(room, (factor) => [
      below(0, figure(n, { ...beside, size: factor * 0.55 * H, color, lh: 1 }, 1, 0)),
    ]);
    const words = placeGroups(room, (factor) => [
      below(0, title(t, { ...box, size: factor * 0.16 * H, color: fg, lh: 1.12 }, 2)),
      below(0.04 * H, plain(s, { ...box, w: 0.48 * W, size: factor * 0.065 * H, color: mu }, 2)),
    ]);
    const layers = [...number.layers, ...words.layers];
    // Both groups are joined first, so that they are centred as one and keep their distance.
    centreAcross(layers, W);
    return { bg, layers };
  }
  const box = { w: W - 2 * margin, x: margin };
  // Small words are checked against the ground as the halo tints it. A gradient has no single
  // colour to mix, so there the muted colour stays as it came.
  const onHalo = typeof bg === 'string' ? legible(mixHex(bg, ac, HALO), mu, fg) : mu;
  const { layers } = placeGroups(room, (factor) => {
    const size = factor * unit;
    return [
      below(0, figure(n, { ...box, size: 0.42 * size, color, lh: 1 }, 1, 0)),
      below(0.03 * size, title(t, { ...box, size: 0.085 * size, color: fg, lh: 1.12 }, 2)),
      below(0.03 * size, caps(d, { ...box, size: 0.035 * size, ls: 0.002 * size, color: onHalo }, 2)),
    ];
  });
  // The number has to remain the first group, since the halo takes its place from the first layer.
  const [number] = layers;
  const middle = number!.y + number!.h / 2;
  // Keeps the disc's top at least 0.05 * unit below the page's edge: with the middle at 0.3 *
  // unit, the size is 0.5 * unit instead of 0.8, and the top lies at 0.05 * unit.
  const size = Math.min(0.8 * unit, 2 * (middle - 0.05 * unit));
  const halo = shapeLayer('ellipse', [(W - size) / 2, middle - size / 2, size, size], ac, { opacity: HALO });
  return { bg, layers: [halo, ...layers] };
};
