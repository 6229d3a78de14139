/**
 * What lies over the main track and belongs to its picture goes where that goes, its path included: a blurred number
 * plate, a sign on a wall, a sticker on a hand.
 */
import { showToast } from '../../../shell';
import { freeLane } from '../items';
import { edit } from '../project/undo';
import { followsBelow, holdClipTimes } from '../tables';
import { itemDur, mainTrackEnd, srcTime, timeOfSource, v1Starts } from '../time';
import type { ItemId, Keyframe, MainClip, OverlayClip, SoundItem, TextItem, VideoDocument } from '../types';
import { nextItemId, VX } from '../vx';
import { isStill, type Range, SHORTEST_PIECE, takeApart } from './pieces';
import { type Animated, onlyMoved, partsOf, runsOf, type Stretch, timeIn, together } from './stretches';

const moves = (keys: readonly Keyframe[] = []) => keys.some(({ v }) => Math.abs(v - keys[0]!.v) > 0.001);

/** Moves all the time: along with something, since what only comes in from one side stays on its way. */
const isOnPath = ({ kf }: Animated) => moves(kf.x) && moves(kf.y);

/** Something that is changed or hidden in a part of the picture. */
export const isCover = ({ adj, mask }: OverlayClip) =>
  adj === true && mask !== undefined && mask.type !== 'none';

/** Whether an overlay belongs to what lies below it. */
export function belongsBelow(clip: OverlayClip, project: VideoDocument): boolean {
  if (clip.adj || clip.inStep || followsBelow(clip)) return true;
  return isStill(clip, project) && !clip.motion && isOnPath(clip);
}

/** Whether a title or sticker does. */
export const goesAlong = (text: TextItem) => !text.words && isOnPath(text);

/** Something that plays itself, or has a path of its own kind, is cut in pieces; none when it can't be. */
function cutInPieces<I extends OverlayClip | SoundItem>(
  item: I,
  stretches: readonly Stretch[],
  project: VideoDocument,
): I[] | null {
  const { start } = item;
  const parts = partsOf(start, start + itemDur(item), stretches);
  const ranges: { range: Range; start: number }[] = [];
  const held: I[] = [];
  for (const { from, to, stretch, ...part } of parts) {
    if (typeof stretch.moved !== 'number') return null;
    if (from === to) {
      // What plays by itself has no picture that stands still.
      if (!('fit' in item) || !isStill(item, project)) continue;
      const piece = { ...structuredClone(item), id: nextItemId(), start: part.start };
      holdClipTimes(piece as OverlayClip, from - start);
      held.push(Object.assign(piece, { in: 0, out: (part.end - part.start) * item.speed }));
      continue;
    }
    const [first, last] = [Math.max(from, part.start - stretch.moved), Math.min(to, part.end - stretch.moved)];
    // Its clip shows other pictures now.
    if (last - first < SHORTEST_PIECE) continue;
    ranges.push({ range: [first - start, last - start], start: first + stretch.moved });
  }
  if ('ramp' in item && item.ramp) return null;
  const pieces = takeApart(
    item,
    ranges.map(({ range }) => range),
    project,
  );
  return [...pieces.map((piece, i) => ({ ...piece, start: ranges[i]!.start })), ...held];
}

/** What became of an item that goes where the main track's pictures went; none when it can't follow them. */
export function followItem<I extends OverlayClip | SoundItem>(
  item: I,
  stretches: readonly Stretch[],
  project: VideoDocument,
): I[] | null {
  const end = item.start + itemDur(item);
  const moved = onlyMoved(item.start, end, stretches);
  if (moved !== null) {
    item.start += moved;
    return [item];
  }
  if (!('fit' in item) || !isStill(item, project) || followsBelow(item)) {
    return cutInPieces(item, stretches, project);
  }
  // A look or a logo lies over everything that is seen meanwhile.
  const isTracked = isCover(item) && (moves(item.kf.mx) || moves(item.kf.my));
  const belongs = isTracked ? 'each' : isCover(item) || isOnPath(item) ? 'once' : 'all';
  const runs = runsOf(item, item.start, end, stretches, belongs);
  const isTwice = runs.some((run, i) => i > 0 && run.start < runs[i - 1]!.end);
  const above = isTwice ? freeLane('ovl', runs[0]!.start, runs.at(-1)!.end, item.lane + 1, project) : item.lane;
  // Paths may be long, and each piece has its own part.
  const rest = { ...item, kf: {} };
  return runs.map(({ start, end, kf }, i) => ({
    ...structuredClone(rest),
    id: i === 0 ? item.id : nextItemId(),
    lane: i % 2 === 0 ? item.lane : above,
    start,
    in: 0,
    out: (end - start) * (item.speed || 1),
    kf,
    fadeIn: i === 0 ? item.fadeIn : 0,
    fadeOut: i === runs.length - 1 ? item.fadeOut : 0,
  }));
}

/** The same for a title or sticker that goes along. It stays where it is when its picture has gone. */
export function followText(text: TextItem, stretches: readonly Stretch[]): TextItem[] {
  const end = text.start + text.dur;
  const runs = onlyMoved(text.start, end, stretches) === 0 ? [] : runsOf(text, text.start, end, stretches);
  if (runs.length === 0) return [text];
  const rest = { ...text, kf: {} };
  return runs.map(({ start, end, kf }, i) => {
    const id = i === 0 ? text.id : nextItemId();
    return { ...structuredClone(rest), id, start, dur: end - start, kf };
  });
}

/** Whether more is seen now where it lies than it was made for: pictures in which nobody has followed anything yet. */
function isLost(clip: OverlayClip, stretches: readonly Stretch[], project: VideoDocument): boolean {
  const { kf, start } = clip;
  const plays = !isStill(clip, project);
  if (!plays && !followsBelow(clip) && !moves(kf.mx) && !moves(kf.my) && !isOnPath(clip)) return false;
  return partsOf(start, start + itemDur(clip), stretches).some((part) => {
    const { from, to, stretch } = part;
    if (from === to) return plays;
    const known = Math.abs(timeIn(stretch, to) - timeIn(stretch, from));
    return part.end - part.start - known > SHORTEST_PIECE;
  });
}

/** Said where something that belongs to the picture stays behind. */
export function tellLeftBehind(project: VideoDocument): void {
  if (project !== VX) return;
  showToast(
    "What follows something in the picture couldn't go along everywhere. Look at where it lies now.",
    'warn',
  );
}

/** Takes layers that belong to the picture where that has gone, and leaves all others. */
export function moveFollowers(
  given: readonly Stretch[],
  project: VideoDocument = VX,
  layers: ReadonlySet<ItemId> = new Set([...project.ovl, ...project.texts].map(({ id }) => id)),
): void {
  const everywhere = together(given);
  const stretches = together(given.filter(({ isCopy }) => !isCopy));
  let isBehind = false;
  project.ovl = project.ovl.flatMap((clip) => {
    if (!layers.has(clip.id) || !belongsBelow(clip, project)) return [clip];
    isBehind ||= isLost(clip, stretches, project);
    // What is hidden stays so in copies, too.
    const pieces = followItem(clip, isCover(clip) ? everywhere : stretches, project);
    isBehind ||= !pieces;
    // A cover is of no use without what it covers; everything else stays when its picture has gone.
    return pieces && (pieces.length > 0 || isCover(clip)) ? pieces : [clip];
  });
  project.texts = project.texts.flatMap((text) =>
    layers.has(text.id) && goesAlong(text) ? followText(text, stretches) : [text],
  );
  if (isBehind) tellLeftBehind(project);
}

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

function stretchBetween(old: Placed, now: Placed): Stretch {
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

/**
 * Call it before the main track's clips are moved, trimmed or played at another speed, and its answer afterwards: what is
 * blurred stays so. Cuts by `applyCutPlan` and deleting do this themselves.
 */
export function followPicture(project: VideoDocument = VX): () => void {
  const before = placesOf(project);
  const end = mainTrackEnd(project);
  // What comes with the change lies where it should.
  const layers = new Set([...project.ovl, ...project.texts].map(({ id }) => id));
  return () => {
    if (before.length === 0) return;
    const now = placesOf(project);
    if (now.length === before.length && now.every((place, i) => isSame(place, before[i]!))) return;
    const known = new Map(before.map((place) => [place.clip.id, place]));
    const stretches = now.flatMap((place) => {
      const old = known.get(place.clip.id);
      if (old) return [stretchBetween(old, place)];
      const twin = twinOf(place, before);
      return twin ? [{ ...stretchBetween(twin, place), isCopy: true }] : [];
    });
    // What lasted longer than the main track goes on behind the clip that was the last one.
    const last = now.find(({ clip }) => clip.id === before.at(-1)?.clip.id)?.end ?? mainTrackEnd(project);
    stretches.push({ from: end, to: Infinity, start: last, end: Infinity, moved: last - end });
    moveFollowers(stretches, project, layers);
  };
}

/** Such a change as one step of the user, like `edit`. */
export function editMainTrack(change: () => unknown): boolean {
  return edit(() => {
    const follow = followPicture();
    if (change() === false) return false;
    follow();
    return true;
  });
}
