/*
 * Takes the finished page of `centered` and adds three discs to it, two large ones at opposite
 * corners and a small one near the top right. The words come first because each disc is given
 * their boxes to be placed beside them.
 */
import type { DesignLayout } from '../../core';
import { centered } from './centered';
import { accentFill } from './kit/colours';
import { discBeside } from './kit/discs';
import { layoutUnit, type Made } from './kit/layers';

/** Discs of colour run off the corners behind the words. */
export const blobs: DesignLayout = (W, H, palette, fonts, topic) => {
  const unit = layoutUnit(W, H);
  const fill = accentFill(palette, 135);
  const { bg, layers } = centered(W, H, palette, fonts, topic);
  const words = layers as Made[];
  // The discs are listed before the words, or they would cover them.
  return {
    bg,
    layers: [
      discBeside(words, {
        at: [0.1 * unit, 0.1 * unit],
        away: [-1, -1],
        size: 0.7 * unit,
        fill,
      }),
      discBeside(words, {
        ...{ at: [W - 0.025 * unit, H - 0.075 * unit], away: [1, 1], size: 0.75 * unit },
        fill,
      }),
      discBeside(words, {
        ...{ at: [0.78 * W + 0.06 * unit, 0.12 * unit], away: [1, -1], size: 0.12 * unit },
        ...{ fill: palette.ac2, opacity: 0.9 },
      }),
      ...layers,
    ],
  };
};
