/** What lists of cuts say of a clip: they know neither transitions nor speeds that change. */
import {
  itemDur,
  type MainClip,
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

/** A clip up to `end`, or whole. */
export function playedAt(clip: TimelineClip, start: number, end = start + itemDur(clip)): Played {
  const length = srcTime({ ...clip, rev: false }, end - start) - clip.in;
  const from = clip.rev ? clip.out - length : clip.in;
  const speed = length / Math.max(0.01, end - start);
  return { start, end, from, to: from + length, speed: clip.rev ? -speed : speed };
}

/** The main track's clips; each ends where the next one starts, also where a transition lets both be seen. */
export function mainTrackCuts(project: VideoDocument): { clip: MainClip; played: Played }[] {
  const starts = v1Starts(project);
  return project.v1.map((clip, i) => ({ clip, played: playedAt(clip, starts[i]!, starts[i + 1]) }));
}

export const isPlain = ({ speed }: Played) => Math.abs(speed - 1) < 1e-6;
