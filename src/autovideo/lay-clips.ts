/**
 * Clips for places whose times are given, as texts, a voice and cues go by them. A transition shows the end of one
 * clip together with the beginning of the next, which therefore comes earlier: each clip but the last lasts longer by
 * what it shares.
 */
import { clamp } from '../shell';
import type { ClipTransition } from '../video/core';

export interface Spot {
  /** Seconds until the next spot begins; of the last one, until the end. */
  readonly dur: number;
  /** Leads out of this spot into the next one. */
  readonly tr?: ClipTransition | undefined;
}

/** How long the clip of each spot has to last on the timeline, so that the one after it starts in time. */
export function clipLengths(spots: readonly Spot[]): number[] {
  const lengths = spots.map(({ dur }) => dur);
  // From the end, since a transition takes at most half of the clip that it leads to.
  for (let i = spots.length - 2; i >= 0; i--) {
    const { dur, tr } = spots[i]!;
    if (tr && tr.type !== 'none') lengths[i] = dur + Math.min(tr.dur, dur, lengths[i + 1]! / 2);
  }
  return lengths;
}

export interface SourcePart {
  in: number;
  out: number;
  speed: number;
}

/**
 * The part of a film that fills so many seconds. One that is too short is slowed down, at most to `slowest`; shorter
 * still, it leaves a rest. `from` is where to begin, as far as what follows is long enough.
 */
export function partThatFills(
  duration: number,
  seconds: number,
  { from = 0, speed = 1, slowest = 0.3 }: { from?: number; speed?: number; slowest?: number } = {},
): SourcePart {
  const needed = seconds * speed;
  if (duration >= needed) {
    const start = clamp(from, 0, duration - needed);
    return { in: start, out: start + needed, speed };
  }
  // Rounded down, as the inspector shows it: the film is long enough even so.
  const slower = Math.max(slowest, Math.floor((duration / seconds) * 100) / 100);
  return { in: 0, out: Math.min(duration, seconds * slower), speed: slower };
}
