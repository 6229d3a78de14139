/** Whose words captions show. */
import { isVoice, mediaOf } from '../items';
import { audioPlan, clipAudioPlan } from '../sound/plans';
import type { ItemId, SoundItem, VideoDocument } from '../types';

/** A sound, when it is heard, and what it moves with: a clip, a layer or the sound item itself. */
export interface Heard {
  by: ItemId;
  from: number;
  to: number;
  /** Who is listened to first: 0 for a narrator or a dub, then the clips themselves, then layers, then other sounds. */
  rank: number;
}

const RANKS = [0, 1, 2, 3];

export function heardIn(project: VideoDocument): Heard[] {
  const clips = new Set(project.v1.map(({ id }) => id));
  const layers = new Set(project.ovl.map(({ id }) => id));
  return [...clipAudioPlan(project), ...audioPlan(Infinity, project)].flatMap(({ it, start, dur }) => {
    const sound = it as SoundItem;
    const media = mediaOf(it, project);
    if (it.volume <= 0 || media?.kind === 'image' || media?.hasAudio === false) return [];
    const by = sound.link ?? it.id;
    const rank = clips.has(by) ? 1 : layers.has(by) ? 2 : isVoice(sound, project) ? 0 : 3;
    return [{ by, from: start, to: start + dur, rank }];
  });
}

/** Who speaks between two moments: for half of the time, or for a part of it where nobody speaks longer. */
export function speakerAt(from: number, to: number, heard: readonly Heard[]): ItemId | undefined {
  const ranks = RANKS.map(() => ({ seconds: 0, most: 0, by: undefined as ItemId | undefined }));
  for (const sound of heard) {
    // Long talks have thousands of clips and captions.
    if (sound.from >= to || sound.to <= from) continue;
    const seconds = Math.min(to, sound.to) - Math.max(from, sound.from);
    const rank = ranks[sound.rank]!;
    rank.seconds += seconds;
    if (seconds > rank.most) Object.assign(rank, { most: seconds, by: sound.by });
  }
  const voices = ranks.slice(0, -1);
  const speaker = (share: number) => voices.find(({ seconds }) => seconds > (to - from) * share);
  return (speaker(0.5) ?? speaker(0.25) ?? ranks.at(-1))?.by;
}
