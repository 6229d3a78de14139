/** Where things lie after parts of the timeline have been cut out. */

/**
 * Maps a time to where it lies once these ranges are gone. They ascend and don't overlap; a time inside one moves
 * to its start.
 */
export function timeAfterCuts(cuts: readonly (readonly [start: number, end: number])[]): (t: number) => number {
  return (t) => {
    let removed = 0;
    for (const [start, end] of cuts) {
      if (t <= start) break;
      removed += Math.min(t, end) - start;
    }
    return t - removed;
  };
}
