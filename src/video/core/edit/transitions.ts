/** Transitions take time from the clips on both sides. */
import { isImageClip, isVoice, linkedSounds } from '../items';
import { edit } from '../project/undo';
import { stretchClipTimes } from '../tables';
import { itemDur, mainTrackEnd, v1Starts } from '../time';
import type { Keyframe, MainClip } from '../types';
import { VX } from '../vx';
import { SourceEdge } from './edge';
import { followClips } from './follow-clips';

const SAME = 1e-6;

/** About a frame. */
const SHORTEST = 0.05;

/** Sets how long a picture lasts; its movements last as long as it does. */
export function setClipLength(clip: MainClip, seconds: number): void {
  const before = itemDur(clip);
  delete clip.ramp;
  clip.out = clip.in + Math.max(SHORTEST, seconds) * clip.speed;
  const longer = itemDur(clip) / before;
  for (const keys of Object.values(clip.kf) as Keyframe[][]) for (const key of keys) key.t *= longer;
  stretchClipTimes(clip, longer);
}

/** Less isn't heard. */
const NOTICED = 0.1;

/** Photos, and films that only go with what is said elsewhere: more of them gives nothing away. */
const canLastLonger = (clip: MainClip) =>
  isImageClip(clip) ||
  (!clip.ramp && (clip.mute || clip.volume <= 0) && linkedSounds(clip).every(({ volume }) => volume <= 0));

/** Where the clip's last picture lies in its source. Another one has been chosen by hand since something was noted there. */
const lastPicture = (clip: MainClip) => (clip.rev ? clip.in : clip.out);

/**
 * Call it before transitions of the main track change, and its answer whenever they have. Where a sound plays on over a cut,
 * silent pictures last longer by what they share: so it keeps its pictures, and the next clip still comes with the words it
 * belongs to. That they are lent for as long as the transition is there. Answers how many seconds of the sound the video has
 * no picture for any more.
 */
export function holdCuts(): () => number {
  const starts = v1Starts();
  const endBefore = mainTrackEnd();
  const sounds = VX.audio
    .filter(({ link }) => link === undefined)
    .map((sound) => {
      const { start, inStep } = sound;
      return { start, end: start + itemDur(sound), isVoice: isVoice(sound), inStep };
    });
  const held = VX.v1.slice(0, -1).flatMap((clip, i) => {
    if (!canLastLonger(clip)) return [];
    const cut = starts[i + 1]!;
    // What speaks for the next clip may pause before that.
    const latest = cut + itemDur(VX.v1[i + 1]!);
    const over = sounds.filter(
      ({ start, end, inStep }) => start < (inStep ? latest : cut + NOTICED) && end > cut + NOTICED,
    );
    const isSpoken = over.some(({ isVoice }) => isVoice);
    const length = itemDur(clip);
    const shared = starts[i]! + length - cut;
    // Before that was noted, only photos and muted films were lent any.
    const isLent = isSpoken && (isImageClip(clip) || clip.mute);
    const { by, out } = clip.lent ?? { by: isLent ? shared : 0, out: lastPicture(clip) };
    const lent = Math.abs(out - lastPicture(clip)) < SAME ? by : 0;
    const edge = new SourceEdge(clip, 'r');
    // A song that is longer than the video has lost its pictures anyway.
    const isHeard = isSpoken || over.some(({ end }) => end < endBefore + NOTICED);
    const said = sounds.filter(({ start, inStep }) => inStep && start < cut).map(({ end }) => end);
    const silence = cut - Math.max(0, ...said);
    return [{ clip, next: VX.v1[i + 1]!, shared, length, lent, edge, isHeard, silence }];
  });
  return () => {
    // From the last one on: how much two clips share depends on the length of both.
    for (const { clip, next, shared, length, lent, edge, isHeard, silence } of held.toReversed()) {
      const { type, dur } = clip.tr;
      const wished = type === 'none' ? 0 : Math.min(dur, itemDur(next) / 2, length - shared);
      // What ends with this clip, or just before, would else be heard under the next one.
      const by = isHeard || silence < wished ? Math.max(0, lent + wished - shared) : Math.min(lent, wished);
      const lasts = length + by - lent;
      if (isImageClip(clip)) setClipLength(clip, lasts);
      else edge.grow(by - lent, SHORTEST);
      if (type === 'none') delete clip.lent;
      else clip.lent = { by: itemDur(clip) - length + lent, out: lastPicture(clip) };
    }
    const end = mainTrackEnd();
    const ends = VX.audio.map((sound) => sound.start + itemDur(sound)).filter((t) => t < endBefore + NOTICED);
    const lost = Math.max(0, ...ends) - end;
    return lost > NOTICED ? lost : 0;
  };
}

/** Nothing goes when clips share more time: a voice over them isn't cut. */
export const followTransitions = () => followClips({ sounds: 'move' });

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
