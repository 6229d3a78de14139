/** What a press takes: a handle, or the thing itself. */
import type { Point } from '../geometry';
import type { StagePoint } from '../tables/tools';

const REACH_PX = 11;

const reachOf = ({ event }: StagePoint) => (event.pointerType === 'touch' ? 2 * REACH_PX : REACH_PX);

/** So near to its middle, a press takes the selected thing, however thin that is. On the stage. */
export const nearOf = (at: StagePoint) => reachOf(at) / 2;

/**
 * The nearest handle, if it is less than half as far away as the middle of its thing: what is small or flat has handles
 * all over it, and is there to be moved, too. All are places on the stage.
 */
export function handleInReach<H extends { readonly x: number; readonly y: number }>(
  at: StagePoint,
  middle: Point,
  handles: readonly H[],
): H | undefined {
  const away = (x: number, y: number) => Math.hypot(x - at.sx, y - at.sy);
  const fromMiddle = away(...middle);
  const [nearest] = handles.toSorted((a, b) => away(a.x, a.y) - away(b.x, b.y));
  if (!nearest || fromMiddle < nearOf(at)) return undefined;
  return away(nearest.x, nearest.y) < Math.min(reachOf(at), fromMiddle / 2) ? nearest : undefined;
}
