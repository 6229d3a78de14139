/*
 * Sets white words with a glow on a very dark ground, between two rings and a patch of dots. The
 * words are laid out first, because the rings and dots are then placed with regard to the finished
 * text layers, yet they are painted last.
 */
import type { DesignLayout } from '../../../core';
import { hexRgb, mixHex } from '../kit/colours';
import { clearOfWords, ringBeside } from '../kit/discs';
import { shapeLayer } from '../kit/layers';
import { begin, boxOf } from './begin';

/** Signs at night. */
export const neonGlow: DesignLayout = (...given) => {
  const { W, H, m, pad, cls, R, block } = begin(...given);
  const [, , { ac, ac2 }] = given;
  // A palette colour that hexRgb cannot read is replaced here, before it reaches mixHex.
  const first = hexRgb(ac) ? ac : '#8b5cf6';
  const second = hexRgb(ac2) ? ac2 : '#22d3ee';
  const bg = mixHex('#06060c', first, 0.1);
  const isWide = cls === 'wide' || cls === 'ultra';
  const { layers } = block(boxOf(pad, 1.2 * pad, (isWide ? 0.72 : 1) * W - 2 * pad, H - 2.4 * pad), {
    ...{ al: isWide ? 'left' : 'center', on: bg, tc: '#ffffff', mu: '#c9c9db', ac: second },
    ...{ pillFill: first, tsh: { x: 0, y: 0, b: 0.035 * m, c: first }, tu: R() < 0.5 },
  });
  // Thin strokes stop at 2: with m = 300, 0.006 * 300 = 1.8 becomes 2.
  const line = (part: number, c: string) => ({ w: Math.max(2, part * m), c });
  const dots = shapeLayer('dots', [W - pad - 0.28 * m, H - pad - 0.16 * m, 0.28 * m, 0.16 * m], second, {
    ...{ cols: 8, dot: 0.12, opacity: 0.5 },
  });
  return {
    bg,
    layers: [
      ringBeside(layers, {
        ...{ at: [W - 0.075 * m, 0.125 * m], away: [1, -1], size: 0.85 * m },
        ...{ stroke: line(0.006, first), opacity: 0.6 },
      }),
      ringBeside(layers, {
        ...{ at: [0.05 * m, H - 0.1 * m], away: [-1, 1], size: 0.7 * m },
        ...{ stroke: line(0.004, second), opacity: 0.45 },
      }),
      ...clearOfWords([dots], layers),
      ...layers,
    ],
  };
};
