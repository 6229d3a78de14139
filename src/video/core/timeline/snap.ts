/** Edges that are dragged near something jump onto it. */
import { itemLength, itemsOf } from '../items';
import { beatSnapTimes, itemDur, v1Starts } from '../time';
import type { AnyItem } from '../types';
import { VX } from '../vx';

/** Pixels. */
const REACH = 8;

/**
 * Every time that an edge may jump to, but those of the items that are dragged. The playhead isn't one for itself: it
 * would stick to where it stands. A song whose edge is trimmed keeps its beats in their place; one that is moved takes them
 * along.
 */
export function snapPoints(
  dragged: AnyItem | readonly AnyItem[] | null = null,
  playhead = true,
  ownBeats = false,
): number[] {
  const left = new Set<AnyItem>(dragged ? [dragged].flat() : []);
  const points = [0, ...VX.markers];
  if (playhead) points.push(VX.time);
  if (VX.inPt !== null) points.push(VX.inPt);
  if (VX.outPt !== null) points.push(VX.outPt);
  const starts = v1Starts();
  for (const [i, clip] of VX.v1.entries()) {
    if (!left.has(clip)) points.push(starts[i], starts[i] + itemDur(clip));
  }
  for (const kind of ['ovl', 'text', 'audio'] as const) {
    for (const item of itemsOf(kind)) {
      if (!left.has(item)) points.push(item.start, item.start + itemLength(kind, item));
    }
  }
  return points.concat(beatSnapTimes(VX.audio.filter((sound) => ownBeats || !left.has(sound))));
}

/**
 * The time at which a dragged edge lands, or the start of a span whose end may jump as well. A drag gathers its
 * points once, at the press.
 */
export function snapTo(points: readonly number[], t: number, free = false, span?: number): number {
  if (!VX.snap || free) return t;
  let best = REACH / VX.pps;
  let landed = t;
  for (const point of points) {
    if (Math.abs(t - point) < best) {
      best = Math.abs(t - point);
      landed = point;
    }
    if (span !== undefined && Math.abs(t + span - point) < best) {
      best = Math.abs(t + span - point);
      landed = point - span;
    }
  }
  return landed;
}

/** The same for a single question. `free` is for the Alt key, which places things exactly. */
export function snapTime(
  t: number,
  dragged: AnyItem | readonly AnyItem[] | null = null,
  free = false,
  span?: number,
): number {
  return snapTo(snapPoints(dragged), t, free, span);
}
