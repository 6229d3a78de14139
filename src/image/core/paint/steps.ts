/** Where the dabs of a brush go. */
import type { Point } from '../geometry';

/**
 * Places at equal distances along a path, the first at its beginning; the distance may change on the way. What is too short for the next one counts for
 * later, so a slow hand gets as many as a quick one.
 */
export function dabsAlong(distance: number): (x: number, y: number, distance?: number) => Point[] {
  let last: Point | null = null;
  return (x, y, now = distance) => {
    const step = Math.max(1, now);
    if (!last) {
      last = [x, y];
      return [last];
    }
    const [fromX, fromY]: Point = last;
    const way = Math.hypot(x - fromX, y - fromY);
    const dabs = Array.from({ length: Math.floor(way / step) }, (_, i): Point => {
      const share = ((i + 1) * step) / way;
      return [fromX + (x - fromX) * share, fromY + (y - fromY) * share];
    });
    last = dabs.at(-1) ?? last;
    return dabs;
  };
}
