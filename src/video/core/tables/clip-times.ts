/** What clips carry that goes along with their picture, besides keyframes and the volume line. */
import { type Row, table } from '../../../shell';
import type { TimelineClip } from '../types';

/** Fields with times that count from the clip's start. */
export interface ClipTimes extends Row {
  /** So many seconds were cut from the clip's head, or added when below 0: its times are that much earlier now. */
  shift(clip: TimelineClip, cut: number): void;
  /** The clip stands still from now on, as it is at this time. */
  hold?(clip: TimelineClip, t: number): void;
  /** The same pictures now show at other times, in the opposite order maybe. */
  retime?(clip: TimelineClip, at: (t: number) => number): void;
  /** Whether its times follow what lies below the clip, not the clip's own picture. */
  followsBelow?(clip: TimelineClip): boolean;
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

export function followsBelow(clip: TimelineClip): boolean {
  return clipTimes.rows().some((row) => row.followsBelow?.(clip));
}

/** The same pictures now last so many times as long. */
export function stretchClipTimes(clip: TimelineClip, factor: number): void {
  retimeClip(clip, (t) => t * factor);
}
