/** The part of a compound clip's inside that is still seen once the clip was cut or trimmed. */
import {
  itemDur,
  type LanedItem,
  type MainClip,
  mainTrackEnd,
  partBetween,
  pieceOf,
  SourceEdge,
  transitionOverlap,
  type VideoDocument,
  v1Starts,
} from '../../core';

export type Inside = Pick<VideoDocument, 'v1' | 'ovl' | 'texts' | 'audio'>;

/** The finished file may be a frame longer or shorter than what it was made of. */
const FRAME = 0.05;
/** Nothing is kept of which less is left. */
const LEAST = 0.05;

/** A cut in a transition ends one clip where the other begins, as it does on the timeline. */
function clipsBetween(from: number, to: number, project: VideoDocument): MainClip[] {
  const starts = v1Starts(project);
  const parts: MainClip[] = [];
  for (const [i, clip] of [...project.v1.entries()].reverse()) {
    const length = itemDur(clip);
    const outOf = transitionOverlap(i, project);
    const [first, last] = [Math.max(0, from - starts[i]!), Math.min(length, to - starts[i]!)];
    const isFirst = starts[i]! - from < LEAST;
    const shownFrom = isFirst ? first : transitionOverlap(i - 1, project);
    if (length - outOf - first < LEAST || last - shownFrom < LEAST) continue;
    const part = clip.ramp ? structuredClone(clip) : pieceOf(clip, first, last, project);
    if (clip.ramp) {
      new SourceEdge(part, 'l', project).grow(-first, LEAST);
      new SourceEdge(part, 'r', project).grow(last - length, LEAST);
    }
    const [next] = parts;
    if (next && outOf > 0) {
      // A transition takes half of a clip at most: what it can't hide any more goes, and the next clip stays in its place.
      const hidden = Math.min(outOf, itemDur(part) - outOf, itemDur(next) / 2);
      if (hidden < outOf) new SourceEdge(part, 'r', project).grow(hidden - outOf, LEAST);
    }
    parts.unshift(part);
  }
  return parts;
}

/** What is inside between two times, counted from the first of them. */
export function insideBetween(inside: Inside, from: number, to: number, open: VideoDocument): Inside {
  // Sounds that belong to a clip are cut with the others.
  const project = { ...open, ...inside, audio: [] };
  const isBegun = from > FRAME;
  const isEnded = to < mainTrackEnd(project) - FRAME;
  if (!isBegun && !isEnded) return inside;
  const [first, last] = [isBegun ? from : 0, isEnded ? to : Infinity];
  const within = <I extends LanedItem>(items: readonly I[]) =>
    items
      .flatMap((item) => partBetween(item, first, last, project))
      .map((item) => ({ ...item, start: item.start - first }));
  return {
    v1: clipsBetween(first, last, project),
    ovl: within(inside.ovl),
    texts: within(inside.texts),
    audio: within(inside.audio),
  };
}
