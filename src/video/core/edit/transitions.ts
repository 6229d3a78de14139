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
 * Changes transitions of the main track. Silent pictures last longer by what they share, so that the next clip still comes
 * with the words it belongs to. Answers how many seconds of the sound the video has no picture for any more.
 */
export function changeTransitions(change: () => void): number {
  const starts = v1Starts();
  const endBefore = mainTrackEnd();
  change();
  // From the last one on: how much two clips share depends on the length of both.
  for (let i = VX.v1.length - 2; i >= 0; i--) {
    const clip = VX.v1[i]!;
    if (!canLastLonger(clip)) continue;
    const alone = starts[i + 1]! - starts[i]!;
    const { type, dur } = clip.tr;
    const shared = type === 'none' ? 0 : Math.min(dur, itemDur(VX.v1[i + 1]!) / 2, alone);
    const longer = alone + shared - itemDur(clip);
    if (Math.abs(longer) < 1e-6) continue;
    if (isImageClip(clip)) setClipLength(clip, alone + shared);
    else new SourceEdge(clip, 'r').grow(longer, SHORTEST);
  }
  const end = mainTrackEnd();
  const ends = VX.audio.map((sound) => sound.start + itemDur(sound)).filter((t) => t < endBefore + NOTICED);
  const lost = Math.max(0, ...ends) - end;
  return end < endBefore && lost > NOTICED ? lost : 0;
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
