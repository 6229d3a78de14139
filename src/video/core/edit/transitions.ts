/** Transitions take time from the clips on both sides. */
import { isImageClip, linkedSounds } from '../items';
import { edit } from '../project/undo';
import { stretchClipTimes } from '../tables';
import { itemDur, mainTrackEnd, v1Starts } from '../time';
import type { Keyframe, MainClip } from '../types';
import { VX } from '../vx';
import { SourceEdge } from './edge';
import { followTransitions } from './ripple';

/** About a frame. */
const SHORTEST = 0.05;

/** Sets how long a picture lasts; its movements last as long as it does. */
export function setClipLength(clip: MainClip, seconds: number): void {
  const before = itemDur(clip);
  delete clip.ramp;
  clip.out = clip.in + Math.max(SHORTEST, seconds) * (clip.speed || 1);
  if (before <= 0) return;
  const longer = itemDur(clip) / before;
  for (const keys of Object.values(clip.kf) as Keyframe[][]) for (const key of keys) key.t *= longer;
  stretchClipTimes(clip, longer);
}

/** Less isn't heard. */
const NOTICED = 0.1;

/** Photos, and films that only go with what is said elsewhere: more of them gives nothing away. */
const canLastLonger = (clip: MainClip) =>
  isImageClip(clip) || (clip.mute && !clip.ramp && linkedSounds(clip).length === 0);

/**
 * Call it before transitions of the main track change, and its answer whenever they have. Silent pictures last longer by what
 * they share, so that the next clip still comes with the words it belongs to. Answers how many seconds of the sound the video
 * has no picture for any more.
 */
export function holdCuts(): () => number {
  const starts = v1Starts();
  const endBefore = mainTrackEnd();
  const held = VX.v1.slice(0, -1).flatMap((clip, i) => {
    if (!canLastLonger(clip)) return [];
    const edge = new SourceEdge(clip, 'r');
    // A film that is shown to its end gets no longer, and keeps its end when the transition goes again.
    if (!isImageClip(clip) && edge.room(SHORTEST).longer < SHORTEST) return [];
    return [{ clip, next: VX.v1[i + 1]!, alone: starts[i + 1]! - starts[i]!, length: itemDur(clip), edge }];
  });
  return () => {
    // From the last one on: how much two clips share depends on the length of both.
    for (const { clip, next, alone, length, edge } of held.toReversed()) {
      const { type, dur } = clip.tr;
      const shared = type === 'none' ? 0 : Math.min(dur, itemDur(next) / 2, alone);
      if (Math.abs(alone + shared - itemDur(clip)) < 1e-6) continue;
      if (isImageClip(clip)) setClipLength(clip, alone + shared);
      else edge.grow(alone + shared - length, SHORTEST);
    }
    const end = mainTrackEnd();
    const ends = VX.audio.map((sound) => sound.start + itemDur(sound)).filter((t) => t < endBefore + NOTICED);
    const lost = Math.max(0, ...ends) - end;
    return end < endBefore && lost > NOTICED ? lost : 0;
  };
}

export function changeTransitions(change: () => void): number {
  const hold = holdCuts();
  change();
  return hold();
}

/** Such a change as one step of the user. */
export function editTransitions(change: () => void): number {
  let lost = 0;
  edit(() => {
    const follow = followTransitions();
    lost = changeTransitions(change);
    follow();
  });
  return lost;
}
