import type { DesignLayout } from '../../../core';
import { legible } from '../kit/colours';
import { frameLayer, shapeLayer } from '../kit/layers';
import { begin, boxOf } from './begin';

/** The brightest that a photo is under the words. */
const SHADED = '#555555';

/** Magazines have short names. */
const LONGEST_NAME = 12;

/** The cover of a magazine. */
export const magazine: DesignLayout = (...given) => {
  const { W, H, m, pad, cls, block, figure } = begin(...given);
  const [, , { ac }, , { k, label, t }] = given;
  // Nobody needs to read "Christmas" above "Merry Christmas".
  const name = t.includes(label) ? k : label;
  const isWide = cls === 'wide' || cls === 'ultra';
  const masthead = figure(
    (k.length > LONGEST_NAME && name) || k || label || 'NEW',
    {
      ...{ size: isWide ? 0.2 * H : 0.2 * W, color: '#ffffff', upper: true, ls: 0.006 * m },
      ...{ w: (isWide ? 0.6 : 1) * W - 2 * pad, x: pad, align: isWide ? 'left' : 'center' },
    },
    1,
    0,
  )!;
  masthead.y += 0.8 * pad;
  // Over the whole page: a gradient is never quite clear at the edge of its own box.
  const shade = (a: number, b: number) =>
    shapeLayer('rect', [0, 0, W, H], { a: `rgba(0,0,0,${a})`, b: `rgba(0,0,0,${b})`, ang: 90 });
  return {
    bg: '#111111',
    layers: [
      frameLayer([0, 0, W, H]),
      ...[shade(0.5, 0), shade(0, 0.85)],
      masthead,
      shapeLayer('rect', [pad, masthead.y + masthead.h + 0.02 * m, 0.12 * m, Math.max(3, 0.008 * m)], ac),
      ...block(boxOf(pad, 0.56 * H, (isWide ? 0.62 : 1) * W - 2 * pad, 0.44 * H - pad), {
        ...{ f: 'tsc', va: 'bot', on: SHADED, tc: '#ffffff', mu: '#ececec' },
        ac: legible(SHADED, ac, '#ffffff'),
        pillFill: ac,
      }).layers,
    ],
  };
};
