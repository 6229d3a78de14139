/*
 * Stacks a sun, three waves, the words and a footer, painted in that order so that each wave hides
 * part of what is behind it. The horizon is the shared measure: the sun is centred on it and the
 * waves start near it.
 */
import type { DesignLayout } from '../../../core';
import { legible, mixHex } from '../kit/colours';
import { shapeLayer } from '../kit/layers';
import { begin, boxOf } from './begin';

/** The sun goes down behind waves. */
export const halfSun: DesignLayout = (...given) => {
  const { W, H, m, pad, cls, bgS, R, block, caps } = begin(...given);
  const [, , { ac, ac2, fg }, , { d, c }] = given;
  const isWide = cls === 'wide' || cls === 'ultra';
  const horizon = (cls === 'sq' ? 0.6 : 0.62) * H;
  const size = isWide ? Math.min(0.34 * W, 0.9 * H) : (cls === 'tall' ? 0.62 : 0.5) * W;
  const x = isWide ? 0.58 * W : (W - size) / 2;
  // On narrow pages the box ends 0.4 of a pad above the sun's top edge. On wide ones it ends at
  // 0.52 W, left of the sun that starts at 0.58 W.
  const words = isWide
    ? boxOf(pad, pad, 0.52 * W - pad, horizon - 1.2 * pad)
    : boxOf(pad, pad, W - 2 * pad, horizon - size / 2 - 1.4 * pad);
  const al = isWide ? 'left' : 'center';
  // Some palettes write in their accent.
  const [near, far] = ac === fg ? [ac2, ac] : [ac, ac2];
  // When only ac2 equals fg, the sun would match the front wave, so a mix of ac and white replaces
  // it. When ac equals fg, the swap above has already given ac2 to the near wave.
  const sun = far !== fg || ac === fg ? far : mixHex(ac, '#ffffff', 0.5);
  const sea = mixHex(near, fg, 0.45);
  const { layers } = block(words, { al, f: 'kt', tu: R() < 0.5, on: bgS });
  const footer = caps(
    d || c,
    {
      ...{ size: 0.034 * m, ls: 0.004 * m, lh: 1.5, w: W - 2 * pad, x: pad, align: al },
      color: legible(fg, bgS, bgS),
    },
    2,
  );
  if (footer) footer.y += H - 0.8 * pad - footer.h;
  return {
    bg: bgS,
    layers: [
      // Between high waves one sees a little of its lower half.
      shapeLayer('ellipse', [x, horizon - size / 2, size, size], sun),
      shapeLayer('wave', [0, horizon - 0.03 * H, W, 0.2 * H], near, { waves: 2, amp: 0.22 }),
      shapeLayer('wave', [0, horizon + 0.07 * H, W, 0.25 * H], sea, { waves: 2.5, amp: 0.2, phase: 90 }),
      shapeLayer('wave', [0, horizon + 0.17 * H, W, 0.83 * H - horizon], fg, {
        waves: 1.5,
        amp: 0.1,
        phase: 40,
      }),
      ...layers,
      ...(footer ? [footer] : []),
    ],
  };
};
