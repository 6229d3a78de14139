/** Neighbours that look different: people would take two cards in the same layout and colours for one. */
import { findVariant } from './bands';
import { layoutOf, paletteOf } from './looks';

/** Of so many designs, the one comes next that is least like the last ones. */
export const AHEAD = 24;
const NEAR = 8;

function looksOf(vid: number) {
  const { pair, v } = findVariant(vid);
  return { vid, layout: layoutOf(pair, v), palette: paletteOf(pair, v) };
}

/**
 * The first ones in another order. It is the same for more of them, as long as there are `AHEAD` more than asked for, or no
 * more at all.
 */
export function varied(vids: readonly number[], most: number): number[] {
  const waiting = vids.map(looksOf);
  const chosen: typeof waiting = [];
  while (chosen.length < most && waiting.length > 0) {
    const near = chosen.slice(-NEAR);
    const likeness = waiting
      .slice(0, AHEAD)
      .map(({ layout, palette }) =>
        near.reduce(
          (sum, other) => sum + 2 * Number(other.layout === layout) + Number(other.palette === palette),
          0,
        ),
      );
    chosen.push(...waiting.splice(likeness.indexOf(Math.min(...likeness)), 1));
  }
  return chosen.map(({ vid }) => vid);
}
