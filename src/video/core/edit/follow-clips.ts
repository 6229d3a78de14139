/** Notices what happens to the clips of the main track, and takes along what goes with them. */
import { edit } from '../project/undo';
import { itemDur, srcTime, timeOfSource, v1Starts } from '../time';
import type { MainClip, VideoDocument } from '../types';
import { VX } from '../vx';
import { type Along, asItWas, type Before, lanedItems } from './along';
import { meet, ownPlace } from './giving-way';
import { moveOthers } from './move-others';
import type { Shift } from './shifts';

type Played = Pick<MainClip, 'id' | 'mediaId' | 'in' | 'out' | 'speed' | 'ramp' | 'rev'>;

interface Placed {
  clip: Played;
  start: number;
  end: number;
}

function placesOf(project: VideoDocument): Placed[] {
  const starts = v1Starts(project);
  return project.v1.map(({ id, mediaId, in: from, out, speed, ramp, rev }, i) => {
    const clip = { id, mediaId, in: from, out, speed, ...(ramp && { ramp: { ...ramp } }), ...(rev && { rev }) };
    return { clip, start: starts[i]!, end: starts[i]! + itemDur(clip) };
  });
}

const isSame = (one: unknown, other: unknown) => JSON.stringify(one) === JSON.stringify(other);

/** The clip of which this one is a copy. */
const twinOf = ({ clip }: Placed, before: readonly Placed[]) =>
  before.find((old) => isSame({ ...old.clip, id: clip.id }, clip));

function shiftBetween(old: Placed, now: Placed): Shift {
  const place = { from: old.start, to: old.end, start: now.start, end: now.end };
  const { clip } = now;
  const isOther = clip.mediaId !== old.clip.mediaId;
  const isSteady = !old.clip.ramp && !clip.ramp && !old.clip.rev === !clip.rev && old.clip.speed === clip.speed;
  // A speed ramp lies over the whole clip: any other length plays it differently.
  const sameWay = isSteady || isSame({ ...old.clip, id: clip.id }, clip);
  if (isOther) {
    const longer = (now.end - now.start) / (old.end - old.start);
    return { ...place, moved: (t) => now.start + (t - old.start) * longer };
  }
  if (sameWay) {
    const added = clip.rev ? clip.out - old.clip.out : old.clip.in - clip.in;
    return { ...place, moved: now.start - old.start + added / clip.speed };
  }
  return { ...place, moved: (t) => now.start + timeOfSource(clip, srcTime(old.clip, t - old.start)) };
}

/** Whether something has gone that another item had to give way to: that goes back then. */
function hasRoom({ places }: Before, project: VideoDocument): boolean {
  const items = lanedItems(project);
  const isThere = new Set(items.map(({ id }) => id));
  const gone = [...places].flatMap(([id, place]) => (isThere.has(id) ? [] : [place]));
  return items.some((item) => {
    const { start, lasts: length, lane } = ownPlace(item);
    return item.gaveWay && gone.some((place) => place.lane === lane && meet(place, { start, length, lane }));
  });
}

/**
 * Call it before the main track's clips are cut, moved, trimmed or played at another speed, and its answer afterwards: all that
 * lies over them goes along, once. That answers where a moment lies since.
 */
export function followClips(along: Along = {}, project: VideoDocument = VX): () => (t: number) => number {
  const before = placesOf(project);
  const others = asItWas(project);
  const { end } = others;
  return () => {
    const now = placesOf(project);
    const isUnchanged = now.length === before.length && now.every((place, i) => isSame(place, before[i]!));
    if (isUnchanged && (along.layers === 'ofPicture' || !hasRoom(others, project))) return (t) => t;
    const old = new Map(before.map((place) => [place.clip.id, place]));
    // What lasted longer than the main track goes on behind the last of its clips.
    let last = 0;
    const shifts = now.flatMap((place) => {
      const own = old.get(place.clip.id);
      if (own) last = Math.max(last, place.end);
      if (own) return [shiftBetween(own, place)];
      const twin = twinOf(place, before);
      return twin ? [{ ...shiftBetween(twin, place), isCopy: true }] : [];
    });
    shifts.push({ from: end, to: Infinity, start: last, end: Infinity, moved: last - end });
    const cuts = before.map(({ start }) => start);
    return moveOthers(shifts, cuts, { ...along, before: others }, project);
  };
}

/** Such a change as one step of the user, like `edit`. */
export function editMainTrack(change: () => unknown, along?: Along): boolean {
  return edit(() => {
    const follow = followClips(along);
    if (change() === false) return false;
    follow();
    return true;
  });
}
