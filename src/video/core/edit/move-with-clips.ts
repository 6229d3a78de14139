/** What stands over clips of the main track when others come before them. */
import type { MainClip, VideoDocument } from '../types';
import { VX } from '../vx';
import { followClips } from './follow-clips';
import { moveMarkers } from './markers';
import { isOpeningMusic } from './move-others';

const ROUNDING = 1e-6;

/** What stood over the clips from that time on still does when they begin so much later. */
export function moveWithClips(from: number, by: number, project: VideoDocument): void {
  if (by === 0) return;
  const after = (t: number) => (t >= from - ROUNDING ? t + by : t);
  for (const item of [...project.ovl, ...project.texts]) item.start = after(item.start);
  for (const sound of project.audio) {
    // Linked ones go by their clip.
    if (sound.link === undefined && !isOpeningMusic(sound, project)) sound.start = after(sound.start);
  }
  moveMarkers(after, project);
}

/** Puts a clip at the end of the main track. The brand's outro stays behind it, with what lies over that. */
export function appendClip(clip: MainClip): void {
  const { v1 } = VX;
  const follow = followClips();
  v1.splice(v1.at(-1)?.brand === 'outro' ? -1 : v1.length, 0, clip);
  follow();
}
