/** What clips carry that goes along with their picture, besides keyframes and the volume line. */
import { type Row, table } from '../../../shell';
import type { TimelineClip } from '../types';

export type FramePlace = [x: number, y: number];

export interface FrameWay {
  /** The moments that count for a place without a path: it goes to the mean of them, or on a path through them. */
  times: readonly number[];
  isPath: boolean;
  /** Where a place has gone that was meant for a time of the clip; in parts of the frame. */
  at(t: number, place: FramePlace): FramePlace;
}

/** Fields with times that count from the clip's start. */
export interface ClipTimes extends Row {
  /** So many seconds were cut from the clip's head, or added when below 0: its times are that much earlier now. */
  shift(clip: TimelineClip, cut: number): void;
  /** The clip stands still from now on, as it is at this time. */
  hold?(clip: TimelineClip, t: number): void;
  /** The same pictures now show at other times, in the opposite order maybe. */
  retime?(clip: TimelineClip, at: (t: number) => number): void;
  /** The picture below lies elsewhere in the frame now. */
  moveInFrame?(clip: TimelineClip, way: FrameWay): void;
  /** Whether it goes with what lies below the clip, not with the clip's own picture. */
  followsBelow?(clip: TimelineClip): boolean;
  /** Whether it does so on a path of its own kind. */
  hasPath?(clip: TimelineClip): boolean;
  /** What that path follows is now seen at other times, counted from the clip's start. */
  retimePath?(clip: TimelineClip, at: (t: number) => number): void;
}

export const clipTimes = table<ClipTimes>('clipTimes');

export function shiftClipTimes(clip: TimelineClip, cut: number): void {
  for (const row of clipTimes.rows()) row.shift(clip, cut);
}

export function holdClipTimes(clip: TimelineClip, t: number): void {
  for (const row of clipTimes.rows()) row.hold?.(clip, t);
}

export function retimeClip(clip: TimelineClip, at: (t: number) => number): void {
  for (const row of clipTimes.rows()) row.retime?.(clip, at);
}

export function moveInFrame(clip: TimelineClip, way: FrameWay): void {
  for (const row of clipTimes.rows()) row.moveInFrame?.(clip, way);
}

export function followsBelow(clip: TimelineClip): boolean {
  return clipTimes.rows().some((row) => row.followsBelow?.(clip));
}

export function hasPathBelow(clip: TimelineClip): boolean {
  return clipTimes.rows().some((row) => row.hasPath?.(clip));
}

export function retimePathBelow(clip: TimelineClip, at: (t: number) => number): void {
  for (const row of clipTimes.rows()) row.retimePath?.(clip, at);
}

/** The same pictures now last so many times as long. */
export function stretchClipTimes(clip: TimelineClip, factor: number): void {
  retimeClip(clip, (t) => t * factor);
}
