/** The way of something that was followed. */
export interface PathPoint {
  /** Seconds from the clip's start. */
  t: number;
  /** Parts of the clip's whole picture, 0 to 1 across and down. */
  x: number;
  y: number;
}

/** Further than this from the straight way between its neighbours, a place counts. */
const STRAIGHT = 0.0015;

const rounded = (value: number) => Math.round(value * 1e4) / 1e4;

/** As it is kept in the project: half of the places are enough, but for those where something turns. */
export function thinned(path: readonly PathPoint[]): PathPoint[] {
  const kept = path.filter((point, i) => {
    const [before, after] = [path[i - 1], path[i + 1]];
    if (i % 2 === 0 || !before || !after) return true;
    const part = (point.t - before.t) / (after.t - before.t || 1);
    const off = (side: 'x' | 'y') => Math.abs(before[side] + (after[side] - before[side]) * part - point[side]);
    return Math.max(off('x'), off('y')) > STRAIGHT;
  });
  return kept.map(({ t, x, y }) => ({ t: rounded(t), x: rounded(x), y: rounded(y) }));
}
