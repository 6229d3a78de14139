import type { DesignLayout } from '../../core';
import { legible, luminance } from './kit/colours';
import { below, placeGroups } from './kit/groups';
import { frameLayer, layoutUnit, shapeLayer } from './kit/layers';
import { lettering } from './kit/lettering';

/** What the photo has under the words. */
const SHADE = '#222222';
const CLEAR = 'rgba(0,0,0,0)';
const DIM = 'rgba(0,0,0,0.8)';
/** From the brightest photos to the darkest. */
const UNDER_WORDS = { a: '#555555', b: '#000000' };

const YELLOW = '#facc15';
/** An accent as dark as this is none on a photo. */
const NO_COLOUR = 0.02;

export const photoFull: DesignLayout = (W, H, { ac }, fonts, { k, t, d }) => {
  const unit = layoutUnit(W, H);
  const margin = 0.08 * unit;
  const ratio = W / H;
  const isWide = ratio > 1.3;
  const largest = isWide ? H * (ratio > 2.4 ? 0.2 : 0.15) : 0.11 * unit;
  const box = { w: isWide ? 0.6 * W : W - 2 * margin, x: margin, align: 'left' } as const;
  const { title, caps, plain } = lettering(fonts);
  const colour = luminance(ac) < NO_COLOUR ? YELLOW : legible(UNDER_WORDS, ac, '#ffffff');
  const { layers } = placeGroups(
    { y: margin, h: H - 2 * margin },
    (factor) => {
      const size = factor * largest;
      /** For bright photos. */
      const shadow = { x: 0, y: 0, b: 0.3 * size, c: 'rgba(0,0,0,.45)' };
      return [
        below(0, caps(k, { ...box, size: 0.28 * size, ls: 0.05 * size, color: colour, shadow }, 1)),
        below(0.14 * size, title(t, { ...box, size, color: '#ffffff', shadow }, 2)),
        below(0.14 * size, plain(d, { ...box, size: 0.3 * size, color: '#e5e7eb', lh: 1.3, shadow }, 2)),
      ];
    },
    'bottom',
  );
  // Over the whole page: a gradient is never quite clear at the edge of its own box.
  const scrim = () =>
    shapeLayer('rect', [0, 0, W, H], isWide ? { a: DIM, b: CLEAR, ang: 0 } : { a: CLEAR, b: DIM, ang: 90 });
  // Two of them leave the far side of the photo clear, and are dark from the words' first line.
  return { bg: SHADE, layers: [frameLayer([0, 0, W, H]), scrim(), scrim(), ...layers] };
};
