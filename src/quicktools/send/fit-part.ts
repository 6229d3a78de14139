/** How much of a new version an item of the video shows. */
import {
  itemDur,
  type MediaRecord,
  type SoundItem,
  type TimelineClip,
  type VideoDocument,
  VX,
} from '../../video/core';

/** Shorter ones can't be seen on the timeline. */
const SHORTEST = 0.05;

type Item = TimelineClip | SoundItem;
type Timeline = Pick<VideoDocument, 'v1' | 'ovl' | 'audio'>;

/** Timeline seconds until the item would meet what lies behind it: on its lane, or on the main track. */
function roomFor(item: Item, { v1, ovl, audio }: Timeline): number {
  if (!('lane' in item)) return v1.at(-1) === item ? Infinity : itemDur(item);
  const lane = 'fit' in item ? ovl : audio;
  const later = lane.filter((other) => other.lane === item.lane && other.start > item.start);
  return Math.min(...later.map(({ start }) => start)) - item.start;
}

/** An item that had all of the version before gets all of the new one, as far as there is room; a trimmed one stays so. */
export function fitPart(
  item: Item,
  { kind, duration }: Pick<MediaRecord, 'kind' | 'duration'>,
  before: number,
  timeline: Timeline = VX,
): void {
  if (kind === 'image' || !duration) return;
  const length = item.out - item.in;
  if (item.in < SHORTEST && item.out > before - SHORTEST) {
    const room = Math.max(itemDur(item), roomFor(item, timeline));
    Object.assign(item, { in: 0, out: duration });
    item.out *= Math.min(1, room / itemDur(item));
    return;
  }
  item.in = Math.min(item.in, Math.max(0, duration - SHORTEST));
  item.out = Math.min(duration, item.in + length);
  if (item.out - item.in < SHORTEST) item.out = duration;
}
