/*
 * Shows a photo cut to a circle, with a ring of the accent behind it and the words beside or
 * below. On wide pages the circle has a fixed size and only the words are fitted. On others the
 * photo is itself one of the fitted groups, so it shrinks with the words, and the ring is made
 * afterwards from its final size.
 */
import type { DesignLayout } from '../../core';
import { accentFill } from './kit/colours';
import { below, placeGroups } from './kit/groups';
import { centreAcross, frameLayer, layoutUnit, shapeLayer } from './kit/layers';
import { lettering } from './kit/lettering';

export const circlePhoto: DesignLayout = (W, H, palette, fonts, { t, s, a = '' }) => {
  const { bg, fg, ac, mu } = palette;
  const unit = layoutUnit(W, H);
  const margin = 0.08 * unit;
  const room = { y: margin, h: H - 2 * margin };
  const { title, plain } = lettering(fonts);
  if (W / H > 1.3) {
    const d = 0.62 * H;
    const top = (H - d) / 2;
    // The words start 0.06 * W to the right of the photo and end 0.07 * W before the page does.
    const x = 0.08 * W + d + 0.06 * W;
    const box = { x, w: W - x - 0.07 * W, align: 'left' } as const;
    const { layers } = placeGroups(room, (factor) => [
      below(0, title(t, { ...box, size: factor * 0.15 * H, color: fg, lh: 1.12 }, 2)),
      below(factor * 0.04 * H, plain(s, { ...box, size: factor * 0.06 * H, color: mu }, 3)),
      below(factor * 0.04 * H, plain(a, { ...box, weight: 700, size: factor * 0.052 * H, color: fg }, 2)),
    ]);
    const ring = shapeLayer('ellipse', [0.08 * W - 0.06 * d, top - 0.06 * d, 1.12 * d, 1.12 * d], ac);
    // The ring is a full disc, so it must lie under the photo; only its rim of 0.06 * d shows.
    const all = [ring, frameLayer([0.08 * W, top, d, d], { clip: 'ellipse' }), ...layers];
    centreAcross(all, W);
    return { bg, layers: all };
  }
  const { layers, top } = placeGroups(room, (factor) => {
    const d = factor * 0.42 * unit;
    const gap = factor * 0.05 * unit;
    return [
      below(0, frameLayer([(W - d) / 2, 0, d, d], { clip: 'ellipse' })),
      below(gap, title(t, { w: 0.84 * W, x: 0.08 * W, size: factor * 0.085 * unit, color: fg, lh: 1.12 }, 2)),
      below(gap, plain(s, { w: 0.76 * W, x: 0.12 * W, size: factor * 0.036 * unit, color: mu, lh: 1.4 }, 3)),
      below(
        0.6 * gap,
        plain(a, { w: 0.76 * W, x: 0.12 * W, weight: 700, size: factor * 0.034 * unit, color: fg }, 2),
      ),
    ];
  });
  // The factor is known only inside the callback, so the diameter is read back from the photo,
  // which has to stay the first layer. With d = 400 the ring measures 440 and shows 20 on each
  // side.
  const d = layers[0]!.w;
  const ring = shapeLayer(
    'ellipse',
    [(W - 1.1 * d) / 2, top - 0.05 * d, 1.1 * d, 1.1 * d],
    accentFill(palette, 135),
  );
  return { bg, layers: [ring, ...layers] };
};
