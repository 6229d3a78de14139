/** When each sound of the project plays, and how loud at each moment. */
import { clamp } from '../../../shell';
import { mediaOf } from '../items';
import { fadeFactor, itemDur, transitionOverlap, v1Starts, volEnv } from '../time';
import type { AudioPlanEntry, VideoDocument } from '../types';
import { trackSwitch, VX } from '../vx';

/** Every sound comes in and goes out at least this softly, so that nothing clicks. */
const SOFT_EDGE = 0.01;
/** Music that runs on past the picture fades out over this at most. */
const LONGEST_END_FADE = 2;

/** When the clips' own sounds play, and how loud. */
export function clipAudioPlan(project: VideoDocument = VX): AudioPlanEntry[] {
  const entries: AudioPlanEntry[] = [];
  if (!project.tracks[trackSwitch('mute', 'v1')]) {
    const starts = v1Starts(project);
    for (const [i, it] of project.v1.entries()) {
      if (it.mute || it.volume <= 0) continue;
      const dur = itemDur(it);
      const before = i > 0 ? transitionOverlap(i - 1, project) : 0;
      const after = transitionOverlap(i, project);
      entries.push({
        it,
        start: starts[i] ?? 0,
        dur,
        g: (t) =>
          it.volume *
          volEnv(it, t) *
          fadeFactor(it, t) *
          (before ? clamp(t / before, 0, 1) : 1) *
          (after ? clamp((dur - t) / after, 0, 1) : 1),
      });
    }
  }
  for (const it of project.ovl) {
    const silent = it.mute || it.volume <= 0 || project.tracks[trackSwitch('mute', 'ovl', it.lane)];
    if (silent || mediaOf(it, project)?.kind !== 'video') continue;
    entries.push({
      it,
      start: it.start,
      dur: itemDur(it),
      g: (t) => it.volume * volEnv(it, t) * fadeFactor(it, t),
    });
  }
  return entries;
}

/** The same for the sound items that begin before `end`, which is where the project ends. */
export function audioPlan(end: number, project: VideoDocument = VX): AudioPlanEntry[] {
  return project.audio
    .filter((it) => !project.tracks[trackSwitch('mute', 'audio', it.lane)] && it.start < end)
    .map((it) => {
      const length = itemDur(it);
      const dur = Math.min(length, end - it.start);
      const runsOn = it.start + length > end + 0.01 && it.autoFade !== false;
      const out = runsOn ? Math.max(it.fadeOut, Math.min(LONGEST_END_FADE, dur / 3)) : it.fadeOut;
      return {
        it,
        start: it.start,
        dur,
        g: (t) =>
          it.volume *
          volEnv(it, t) *
          clamp(Math.min(1, t / (it.fadeIn || SOFT_EDGE), (dur - t) / (out || SOFT_EDGE)), 0, 1),
      };
    });
}
