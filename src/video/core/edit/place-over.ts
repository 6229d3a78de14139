/** Where titles, captions and layers lie when the clips below them have changed. */
import type { ItemPlace, OwnPlace } from '../types';
import type { Before, Change } from './along';
import { endOf, SAME } from './giving-way';
import { SHORTEST_PIECE } from './pieces';

/** Seconds for which a title is seen at least, if its clip is. */
const LEAST_SEEN = 1;

type Seen = Before['clips'][number];
type Span = Pick<Seen, 'from' | 'to'>;

const shareOf = (part: Span, place: ItemPlace) =>
  Math.min(part.to, endOf(place)) - Math.max(part.from, place.start);

/** A clip shares at most half of another one's time with that. */
const isPartOf = (part: Span, { start, end }: Seen) => {
  const shared = Math.min(part.to, end) - Math.max(part.from, start);
  return shared > Math.min(part.to - part.from, end - start) / 2 + SAME;
};

/** The clip that something lay over for at least half of its time. */
function clipBelow({ clips }: Before, place: ItemPlace): Seen | undefined {
  const [clip, other] = clips.filter((one) => shareOf(one, place) > place.length / 2 - SAME);
  return other ? undefined : clip;
}

/** Whether a clip isn't there any more. */
export const isGone = ({ shifts }: Change, clip: Seen) => !shifts.some((part) => isPartOf(part, clip));

/**
 * Where the moments of a title or a layer are now. It goes with the clip that it lay over for at least half of its time, also if it
 * begins just before that. Over several that have changed places it only goes along if these still follow each other.
 */
function momentsOf(change: Change, place: OwnPlace, clip?: Seen): OwnPlace {
  const { joined, times, before } = change;
  const [from, to] = [place.start, endOf(place)];
  const isTogether = joined.some((part) => shareOf(part, place) > place.length - SHORTEST_PIECE);
  if (times.isReordered && !clip && !isTogether) return place;
  const ahead = clip ? Math.max(0, clip.from - from) : 0;
  // The next clip comes in as long before the middle of a transition as this one ends after that.
  const alone = clip ? 2 * clip.to - clip.end : Infinity;
  // Where the clip got shorter, the title may belong behind its end.
  const last = alone - SHORTEST_PIECE - SAME;
  const first = Math.min(last, times.isReordered || ahead < LEAST_SEEN ? from + ahead : from);
  // A scene whose beginning was cut out would get its title too early.
  const isCutOut =
    first > from && before.clips.some((one) => shareOf(one, place) > SAME && isGone(change, one));
  const lead = isCutOut ? times.left(from, first) : first - from;
  const start = Math.max(0, times.after(first) - lead);
  return { ...place, start, length: lead + times.lasting(first, to) };
}

/** Where a title or a layer belongs now. It lasts as long as it did, at any pace of its pictures. */
function ownPlaceOver(change: Change, place: OwnPlace, clip: Seen | undefined, isAlone: boolean): OwnPlace {
  const [from, to] = [place.start, endOf(place)];
  const moments = momentsOf(change, place, clip);
  const left = change.times.left(from, to);
  if (left > place.length - SHORTEST_PIECE) return moments;
  // When its clip has gone, what lay over others is left, if that is enough to be read.
  if ((!clip || isAlone) && left < Math.min(place.lasts, LEAST_SEEN)) return { ...moments, lasts: 0 };
  const lasts = isAlone ? left : place.lasts;
  // Over a clip that got shorter it stays as long as there is room.
  const room = change.shifts.find((part) => shareOf(part, place) > place.length - SAME);
  if (!room) return { ...moments, lasts };
  const start = Math.max(room.start, Math.min(moments.start, room.end - Math.min(lasts, LEAST_SEEN)));
  const length = Math.min(lasts, room.end - start);
  return { ...place, start, length, lasts: length };
}

/**
 * Where a title or a layer belongs now, and where it is seen: over its clip for half of its time at least. Nothing ends later
 * behind the last clip than it did; what stays whole begins earlier for that.
 */
export function placeOver(
  change: Change,
  place: OwnPlace,
  was: ItemPlace,
  isWhole = false,
): { own: OwnPlace; start: number; dur: number } {
  const { times, before, end } = change;
  const clip = clipBelow(before, was);
  const isAlone = clip !== undefined && isGone(change, clip);
  const own = { ...ownPlaceOver(change, place, clip, isAlone), ...(isWhole && { lasts: place.lasts }) };
  const { lasts } = own;
  let { start } = own;
  if (clip) {
    const seen = times.lasting(clip.from, clip.to);
    start = Math.min(start, times.after(clip.from) + seen - Math.min(lasts / 2, seen));
  }
  const latest = end + Math.max(0, endOf(was) - before.end);
  const needed = Math.min(lasts, isWhole || times.isReordered ? was.length : LEAST_SEEN);
  start = Math.max(0, Math.min(start, latest - needed));
  return { own, start, dur: Math.min(lasts, latest - start) };
}
