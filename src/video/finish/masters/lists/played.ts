/** What lists of cuts say of a clip: they know neither transitions nor speeds that change. */
import {
  itemDur,
  type MainClip,
  type SoundItem,
  srcTime,
  type TimelineClip,
  type VideoDocument,
  v1Starts,
} from '../../../core';

export interface Played {
  /** Timeline seconds. */
  start: number;
  end: number;
  /** Source seconds, the earlier one first. */
  from: number;
  to: number;
  /** On average; below zero when it plays backwards. */
  speed: number;
}

/** A clip or a sound up to `end`, or whole. */
export function playedAt(clip: TimelineClip | SoundItem, start: number, end = start + itemDur(clip)): Played {
  const length = srcTime({ ...clip, rev: false }, end - start) - clip.in;
  const isReversed = 'rev' in clip && clip.rev;
  const from = isReversed ? clip.out - length : clip.in;
  const speed = length / Math.max(0.01, end - start);
  return { start, end, from, to: from + length, speed: isReversed ? -speed : speed };
}

/** The main track's clips; each ends where the next one starts, also where a transition lets both be seen. */
export function mainTrackCuts(project: VideoDocument): { clip: MainClip; played: Played }[] {
  const starts = v1Starts(project);
  return project.v1.map((clip, i) => ({ clip, played: playedAt(clip, starts[i]!, starts[i + 1]) }));
}

export const isPlain = ({ speed }: Played) => Math.abs(speed - 1) < 1e-6;

/**
 * The same times in frames, with as much of the source as plays in the frames that are recorded: other programs refuse a cut
 * whose two lengths differ. Parts of one shot that follow each other stay whole. The file ends at `until`.
 */
export function framesOf({ start, end, from, speed }: Played, rate: number, until: number) {
  const [first, last] = [Math.round(start * rate), Math.round(end * rate)];
  // What the first of them shows, or the last where it plays backwards.
  const moved = speed < 0 ? end * rate - last : first - start * rate;
  const length = Math.round((last - first) * Math.abs(speed));
  const latest = Math.round(until * rate) - length;
  const begin = Math.max(0, Math.min(latest, Math.round(from * rate + moved * Math.abs(speed))));
  return { start: first, end: last, from: begin, to: begin + length };
}
