/**
 * What lies over the main track and belongs to its picture goes where that goes, its path included: a blurred number
 * plate, a sign on a wall, a sticker on a hand.
 */
import { freeLane } from '../items';
import { followsBelow, hasPathBelow, holdClipTimes, retimePathBelow } from '../tables';
import { itemDur } from '../time';
import type { Keyframe, OverlayClip, SoundItem, TextItem, VideoDocument } from '../types';
import { nextItemId } from '../vx';
import { isStill, type Range, SHORTEST_PIECE, takeApart } from './pieces';
import { type Animated, onlyMoved, partsOf, runsOf, type Shift, timeIn } from './shifts';

const moves = (keys: readonly Keyframe[] = []) => keys.some(({ v }) => Math.abs(v - keys[0]!.v) > 0.001);

/** Moves all the time: along with something, since what only comes in from one side stays on its way. */
export const isOnPath = ({ kf }: Animated) => moves(kf.x) && moves(kf.y);

/** Its mask follows something. */
const isTracked = ({ kf }: Animated) => moves(kf.mx) || moves(kf.my);

/** Something that is changed or hidden in a part of the picture. */
export const isCover = ({ adj, mask }: OverlayClip) =>
  adj === true && mask !== undefined && mask.type !== 'none';

/** Whether an overlay belongs to what lies below it. */
export function belongsBelow(clip: OverlayClip, project: VideoDocument): boolean {
  if (clip.adj || clip.inStep || followsBelow(clip)) return true;
  return isStill(clip, project) && !clip.motion && isOnPath(clip);
}

/** Something that plays itself, or has a path of its own kind, is cut in pieces; none when it can't be. */
export function cutInPieces<I extends OverlayClip | SoundItem>(
  item: I,
  shifts: readonly Shift[],
  project: VideoDocument,
): I[] | null {
  const { start } = item;
  const parts = partsOf(start, start + itemDur(item), shifts);
  const ranges: { range: Range; start: number }[] = [];
  const held: I[] = [];
  // What plays by itself has no picture that stands still, and keeps its own speed.
  const isPlaying = !('fit' in item && isStill(item, project));
  for (const { from, to, shift, ...part } of parts) {
    const { moved } = shift;
    if (from === to || typeof moved !== 'number') {
      if (isPlaying && from === to) continue;
      if (isPlaying) return null;
      const piece = { ...structuredClone(item), id: nextItemId(), start: part.start };
      if (from === to) holdClipTimes(piece as OverlayClip, from - start);
      else retimePathBelow(piece as OverlayClip, (t) => timeIn(shift, start + t) - part.start);
      held.push(Object.assign(piece, { in: 0, out: (part.end - part.start) * item.speed }));
      continue;
    }
    const [first, last] = [Math.max(from, part.start - moved), Math.min(to, part.end - moved)];
    // Its clip shows other pictures now.
    if (last - first < SHORTEST_PIECE) continue;
    ranges.push({ range: [first - start, last - start], start: first + moved });
  }
  if ('ramp' in item && item.ramp) return null;
  const pieces = takeApart(
    item,
    ranges.map(({ range }) => range),
    project,
  );
  if (pieces.length === 0 && held[0]) held[0].id = item.id;
  return [...pieces.map((piece, i) => ({ ...piece, start: ranges[i]!.start })), ...held];
}

/** What became of a layer that goes where the main track's pictures went; none when it can't follow them. */
export function followItem(
  item: OverlayClip,
  shifts: readonly Shift[],
  project: VideoDocument,
): OverlayClip[] | null {
  const end = item.start + itemDur(item);
  const moved = onlyMoved(item.start, end, shifts);
  if (moved !== null) {
    item.start = Math.max(0, item.start + moved);
    return [item];
  }
  if (!isStill(item, project) || hasPathBelow(item)) {
    return cutInPieces(item, shifts, project);
  }
  // A look lies over everything that is seen meanwhile.
  const isLook = item.adj && !isCover(item);
  const belongs = isLook ? 'all' : isTracked(item) ? 'each' : 'once';
  const runs = runsOf(item, item.start, end, shifts, belongs);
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
    out: (end - start) * item.speed,
    kf,
    fadeIn: i === 0 ? item.fadeIn : 0,
    fadeOut: i === runs.length - 1 ? item.fadeOut : 0,
  }));
}

/** The same for a title or sticker that goes along. */
export function followText(text: TextItem, shifts: readonly Shift[]): TextItem[] {
  const end = text.start + text.dur;
  if (onlyMoved(text.start, end, shifts) === 0) return [text];
  const runs = runsOf(text, text.start, end, shifts);
  const rest = { ...text, kf: {} };
  return runs.map(({ start, end, kf }, i) => {
    const id = i === 0 ? text.id : nextItemId();
    return { ...structuredClone(rest), id, start, dur: end - start, kf };
  });
}

/** Whether more is seen now where it lies than it was made for: pictures in which nobody has followed anything yet. */
export function isLost(clip: OverlayClip, shifts: readonly Shift[], project: VideoDocument): boolean {
  const { start } = clip;
  const plays = !isStill(clip, project);
  if (!plays && !hasPathBelow(clip) && !isTracked(clip) && !isOnPath(clip)) return false;
  return partsOf(start, start + itemDur(clip), shifts).some((part) => {
    const { from, to, shift } = part;
    if (from === to) return plays;
    const known = Math.abs(timeIn(shift, to) - timeIn(shift, from));
    return part.end - part.start - known > SHORTEST_PIECE;
  });
}
