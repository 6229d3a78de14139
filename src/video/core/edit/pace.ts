/** How fast a clip plays, and which way. */

import { linkedSounds } from '../items';
import { retimeClip } from '../tables';
import { itemDur, retimeKeyframes, srcTime, timeOfSource } from '../time';
import type { KeyframeProp, SoundItem, TimelineClip } from '../types';

/** These follow what the picture shows; other movements are the clip's own, whichever way it plays. */
const OF_THE_PICTURE: readonly KeyframeProp[] = ['mx', 'my'];

function playAt(sound: SoundItem, speed: number): void {
  const longer = (sound.speed ?? 1) / speed;
  if (sound.vk) sound.vk = sound.vk.map(({ t, v }) => ({ t: t * longer, v }));
  if (speed === 1) delete sound.speed;
  else sound.speed = speed;
}

/**
 * Changes a clip's speed, ramp or direction; what moves on it stays with the pictures it was made for. Its sound on a lane
 * of its own gets its speed, of a ramp the mean.
 */
export function changePace(clip: TimelineClip, change: () => void): void {
  const { in: from, out, speed, ramp, rev = false } = structuredClone(clip);
  const before = { in: from, out, speed, ...(ramp && { ramp }) };
  change();
  const isTurned = rev !== (clip.rev ?? false);
  const at = (t: number) => {
    const source = srcTime(before, t);
    return timeOfSource(clip, rev ? from + out - source : source);
  };
  for (const [name, keys] of Object.entries(clip.kf)) {
    const prop = name as KeyframeProp;
    if (!isTurned || OF_THE_PICTURE.includes(prop)) clip.kf[prop] = retimeKeyframes(keys, at, isTurned);
  }
  if (clip.vk) clip.vk = clip.vk.map(({ t, v }) => ({ t: at(t), v })).sort((a, b) => a.t - b.t);
  retimeClip(clip, at);
  const pace = clip.ramp ? (clip.out - clip.in) / itemDur(clip) : clip.speed;
  for (const sound of linkedSounds(clip)) playAt(sound, pace);
}
