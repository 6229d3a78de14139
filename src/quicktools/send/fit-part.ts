/** How much of a new version an item of the video shows. */
import {
  itemDur,
  type MediaRecord,
  type SoundItem,
  type TimelineClip,
  type VideoDocument,
  VX,
} from '../../video/core';
import type { PartFinder } from './clip-copies';

/** Shorter ones can't be seen on the timeline. */
const SHORTEST = 0.05;

type Item = TimelineClip | SoundItem;
type Timeline = Pick<VideoDocument, 'v1' | 'ovl' | 'audio'>;

/** Timeline seconds between a sound and what lies before it on its lane. */
function roomBefore({ start, lane }: SoundItem, { audio }: Timeline): number {
  const earlier = audio.filter((other) => other.lane === lane && other.start < start);
  return Math.max(0, start - Math.max(0, ...earlier.map((other) => other.start + itemDur(other))));
}

/**
 * Timeline seconds until the item would meet what lies behind it on its lane. On the main track the later clips make room,
 * but not for compound clips, nor in them: these last as long as they did.
 */
function roomFor(item: Item, timeline: Timeline, isCompound: boolean): number {
  const { v1, ovl, audio } = timeline;
  if (!('lane' in item)) {
    return v1.at(-1) === item || (timeline === VX && !isCompound) ? Infinity : itemDur(item);
  }
  const lane = 'fit' in item ? ovl : audio;
  const later = lane.filter((other) => other.lane === item.lane && other.start > item.start);
  return Math.min(...later.map(({ start }) => start)) - item.start;
}

/**
 * An item that had all of the version before gets all of the new one, as far as there is room; a trimmed one keeps what it
 * plays, where `find` can tell, and is left without a length when that is gone. Otherwise it stays trimmed as it was, at the
 * ends where it was: the answer is whether it surely plays the same.
 */
export function fitPart(
  item: Item,
  { kind, duration, nest }: Pick<MediaRecord, 'kind' | 'duration' | 'nest'>,
  before: number,
  timeline: Timeline = VX,
  find: PartFinder | null = null,
): boolean {
  if (kind === 'image' || !duration) return true;
  const length = item.out - item.in;
  const isFirst = item.in < SHORTEST;
  const isLast = item.out > before - SHORTEST;
  const isWhole = isFirst && isLast;
  const found = find?.(item.in, item.out);
  if (find && !isWhole && !found) {
    item.out = item.in;
    return true;
  }
  // What is left of it stays in time with the picture. A beginning that is back is heard as far as there is room.
  const pace = itemDur(item) / length;
  const regained = found?.regained ?? 0;
  const early = regained && 'lane' in item ? Math.min(regained * pace, roomBefore(item, timeline)) : 0;
  const late = (found?.lost ?? 0) * pace - early;
  const room = Math.max(itemDur(item), roomFor(item, timeline, nest !== undefined)) - late;
  if ('start' in item) item.start += late;
  const latest = Math.max(0, duration - SHORTEST);
  item.in = isFirst ? regained - early / pace : (found?.in ?? Math.min(item.in, latest));
  item.out = isLast ? duration : found ? found.out : Math.min(duration, item.in + length);
  if (!found && item.out - item.in < SHORTEST) item.out = duration;
  const share = Math.min(1, room / itemDur(item));
  item.out = item.in + (item.out - item.in) * share;
  return isWhole || (find ? share === 1 : Math.abs(duration - before) < SHORTEST);
}
