/** Where parts of the timeline have gone, and what becomes of the path of something that lay over them. */
import { kfValue, mainTrackEnd, retimeKeyframes, splitKeyframes, v1Starts } from '../time';
import type { Keyframe, KeyframeProp, Keyframes, VideoDocument } from '../types';
import { keyframesOf, type Range, SHORTEST_PIECE } from './pieces';

/** Less than this is rounding. */
const SAME = 1e-6;

/** A part of the timeline before a change, and where its pictures are seen since. */
export interface Shift {
  from: number;
  /** The same as `from` for one moment that is held. */
  to: number;
  start: number;
  end: number;
  /** By how much its moments lie later now, or where each of them lies. Outside of the new times they aren't seen. */
  moved: number | ((t: number) => number);
  /** The pictures are seen elsewhere, too. */
  isCopy?: boolean;
}

export const timeIn = ({ moved }: Shift, t: number) => (typeof moved === 'number' ? t + moved : moved(t));

const movedBy = ({ moved }: Shift) => (typeof moved === 'number' ? moved : Number.NaN);

/** What has gone on as before is one part. */
export function together(shifts: readonly Shift[]): Shift[] {
  const list: Shift[] = [];
  for (const next of shifts) {
    const last = list.at(-1);
    const goesOn =
      last &&
      next.from < next.to &&
      Math.abs(movedBy(last) - movedBy(next)) < SAME &&
      next.from < last.to + SAME &&
      Math.abs(timeIn(last, last.to) - last.end) < SAME;
    if (goesOn) Object.assign(last, { to: next.to, end: next.end });
    else list.push({ ...next });
  }
  return list;
}

/** What an item that lay between two times covers of a shift, and when that is seen now. */
interface Part {
  from: number;
  to: number;
  start: number;
  end: number;
  shift: Shift;
}

function partOf(shift: Shift, start: number, end: number): Part[] {
  const from = Math.max(start, shift.from);
  const to = Math.min(end, shift.to);
  const isHeld = shift.from === shift.to;
  // What ended at the held moment wasn't seen there any more.
  if (to < from || (isHeld ? end - to < SAME : to - from < SHORTEST_PIECE)) return [];
  const [one, other] = [timeIn(shift, from), timeIn(shift, to)];
  // What lay over a clip from its first picture on, or up to its last one, does so as well when the clip shows more.
  const [atStart, atEnd] = [from < shift.from + SAME, to > shift.to - SAME];
  const [isFirst, isLast] = one > other ? [atEnd, atStart] : [atStart, atEnd];
  const part = {
    from,
    to,
    start: isFirst ? shift.start : Math.max(shift.start, Math.min(one, other)),
    end: isLast ? shift.end : Math.min(shift.end, Math.max(one, other)),
    shift,
  };
  return part.end - part.start < SHORTEST_PIECE ? [] : [part];
}

/** In their new order. Where two clips are seen at once, each counts up to the middle, unless both are meant. */
export function partsOf(start: number, end: number, shifts: readonly Shift[], both = false): Part[] {
  const all = shifts.flatMap((shift) => partOf(shift, start, end));
  // The rest of a transition belongs to the clip that was covered for longer. What was covered from end to end is no rest.
  const isRest = (part: Part, other: Part) =>
    part.to - part.from < part.shift.to - part.shift.from - SAME &&
    other.from < part.from + SAME &&
    other.to > part.to - SAME &&
    other.to - other.from > part.to - part.from + SAME;
  const found = all.filter((part) => !all.some((other) => isRest(part, other)));
  const parts: Part[] = [];
  for (const part of found.sort((one, other) => one.start - other.start)) {
    const last = parts.at(-1);
    if (last && part.start < last.end && !both) {
      // All of it is seen while the earlier one still is.
      if (part.end <= last.end) continue;
      part.start = last.end = (part.start + last.end) / 2;
    }
    parts.push(part);
  }
  return parts;
}

/** Seconds in which a path leaps from where it was before a cut to where it goes on. */
const LEAP = 1e-3;

/** Two movements, one after the other. */
function joined(first: Keyframes, second: Keyframes, t: number): Keyframes {
  const kf: Keyframes = {};
  for (const [name, keys] of Object.entries(first)) {
    const prop = name as KeyframeProp;
    const next = second[prop]!.map((key): Keyframe => ({ ...key, t: key.t + t }));
    const [end, begin, last] = [kfValue({ kf: first }, prop, t, 0), next[0]!, keys.at(-1)!];
    const leap = [
      { ...last, t: t - LEAP, v: end },
      { ...begin, t },
    ];
    kf[prop] =
      Math.abs(end - begin.v) < SAME
        ? [...keys, ...next.filter((key) => key.t > last.t + LEAP)]
        : [...keys.filter((key) => key.t < t - LEAP), ...leap, ...next.filter((key) => key.t > t)];
  }
  return kf;
}

export interface Animated {
  kf: Keyframes;
}

/** The movement in one part, counted from where that starts now. */
function pathIn(item: Animated, start: number, part: Part): Keyframes {
  const { from, to, shift } = part;
  const isTurned = timeIn(shift, to) < timeIn(shift, from);
  const at = (t: number) => timeIn(shift, from + t) - part.start;
  const moved = Object.fromEntries(
    Object.entries(keyframesOf(item, from - start, to - start)).map(([prop, keys]) => [
      prop,
      retimeKeyframes(keys, at, isTurned),
    ]),
  );
  const [, seen] = splitKeyframes({ kf: moved }, 0);
  return splitKeyframes({ kf: seen }, part.end - part.start)[0];
}

/**
 * When an item that lay between two times is seen now, each time with its movement: once, unless something came between
 * that it doesn't belong to. What belongs to "all" goes on over that. What belongs to "each" clip stays on both of them
 * while one goes over into the other.
 */
export function runsOf(
  item: Animated,
  start: number,
  end: number,
  shifts: readonly Shift[],
  belongs: 'once' | 'all' | 'each' = 'once',
): { start: number; end: number; kf: Keyframes }[] {
  const runs: { start: number; end: number; kf: Keyframes }[] = [];
  for (const part of partsOf(start, end, shifts, belongs === 'each')) {
    const kf = pathIn(item, start, part);
    const last = runs.at(-1);
    const gap = last ? part.start - last.end : 0;
    if (last && (belongs === 'all' || (gap > -SAME && gap < SHORTEST_PIECE))) {
      last.kf = joined(last.kf, kf, part.start - last.start);
      last.end = part.end;
    } else runs.push({ start: part.start, end: part.end, kf });
  }
  return runs;
}

/** Whether nothing has happened to what lay between two times but that it lies so much later now. */
export function onlyMoved(start: number, end: number, shifts: readonly Shift[]): number | null {
  const [part, second] = partsOf(start, end, shifts);
  if (second || typeof part?.shift.moved !== 'number') return null;
  const { moved } = part.shift;
  const isWhole = Math.abs(part.start - start - moved) < SAME && Math.abs(part.end - end - moved) < SAME;
  return isWhole ? moved : null;
}

/** These parts of the old main track are left, one after the other; what lay behind its end still does. */
export function shiftsOf(parts: readonly Range[], end: number, project: VideoDocument): Shift[] {
  const starts = v1Starts(project);
  const last = mainTrackEnd(project);
  return [
    ...parts.map(([from, to], i): Shift => {
      const start = starts[i]!;
      return { from, to, start, end: start + to - from, moved: start - from };
    }),
    { from: end, to: Infinity, start: last, end: Infinity, moved: last - end },
  ];
}
