/** A clip's own sound on a lane of its own, which plays the same moment of the source as the picture. */
import { showToast } from '../../../shell';
import { freeLane, itemStart, linkedSounds, mediaOf, vFind } from '../items';
import { edit, UNDO_ACTION } from '../project/undo';
import { vSelect } from '../selection';
import { loadPeaks } from '../sound/peaks';
import { itemDur, v1Starts, vDuration } from '../time';
import type { ItemId, ItemRef, MainClip, OverlayClip, SoundItem, TimelineClip, VideoDocument } from '../types';
import { defaultAudioFx, nextItemId, normItem, VX } from '../vx';

const LEAST = 0.1;

/** Less than this is rounding. */
const SAME = 0.001;

/** A logo that ended with the video still does, however long that is now. */
function endLogosWithVideo(project: VideoDocument): void {
  const length = Math.max(1, vDuration(project));
  for (const clip of project.ovl) {
    const end = clip.start + itemDur(clip);
    // Older projects don't say: there it only does if it does so now.
    const { until = length } = clip;
    if (clip.brand !== 'logo' || Math.min(Math.abs(end - until), Math.abs(end - length)) > SAME) continue;
    clip.out = clip.in + Math.max(LEAST, length - clip.start) * clip.speed;
    clip.until = length;
  }
}

/**
 * Brings what goes by others to its place: the sounds that are linked to clips, and the brand's logo. Done before anything
 * is shown, played, copied or exported.
 */
export function vSyncLinks(project: VideoDocument = VX): void {
  endLogosWithVideo(project);
  if (!project.audio.some((sound) => sound.link !== undefined)) return;
  const main = v1Starts(project);
  const clips = new Map<ItemId, [clip: TimelineClip, start: number]>();
  for (const clip of project.ovl) clips.set(clip.id, [clip, clip.start]);
  for (const [i, clip] of project.v1.entries()) clips.set(clip.id, [clip, main[i] ?? 0]);
  for (const sound of project.audio) {
    if (sound.link === undefined) continue;
    const found = clips.get(sound.link);
    if (!found) {
      delete sound.link;
      continue;
    }
    const [clip, start] = found;
    const speed = sound.speed ?? 1;
    sound.start = start + (sound.in - clip.in) / speed;
    if (sound.start < 0) {
      sound.in = Math.max(sound.in, Math.min(sound.in - sound.start * speed, sound.out - LEAST));
      sound.start = 0;
    }
  }
}

/** Puts a clip's sound on a lane of its own, linked to the clip. */
export function vDetachAudio(ref: ItemRef | null = VX.sel): void {
  const kind = ref?.kind;
  if (kind !== 'v1' && kind !== 'ovl') return;
  const clip = vFind(ref) as TimelineClip | null;
  if (!clip) return;
  const media = mediaOf(clip);
  const refusal =
    media?.kind !== 'video' || !media.hasAudio
      ? 'This clip has no sound.'
      : linkedSounds(clip).length > 0
        ? 'The sound is already on its own track.'
        : Math.abs(clip.speed - 1) > 0.001 || clip.ramp || clip.rev
          ? 'Set the clip to normal speed first.'
          : null;
  if (refusal || !media) {
    showToast(refusal ?? '');
    return;
  }
  edit(() => {
    const start = itemStart(kind, clip as MainClip | OverlayClip);
    const { in: from, out, volume, fadeIn, fadeOut, vk, eq, comp } = clip;
    const range = { id: nextItemId(), mediaId: media.id, start, in: from, out };
    const sound: SoundItem = normItem(
      {
        ...range,
        lane: freeLane('audio', start, start + out - from),
        link: clip.id,
        volume,
        fadeIn,
        fadeOut,
        autoFade: false,
        voice: true,
        afx: { ...clip.afx },
        ...(vk ? { vk: structuredClone(vk) } : {}),
        ...(eq ? { eq: { ...eq } } : {}),
        ...(comp ? { comp } : {}),
      },
      'audio',
    );
    VX.audio.push(sound);
    clip.mute = true;
    clip.afx = defaultAudioFx();
    delete clip.vk;
    delete clip.eq;
    delete clip.comp;
    vSelect({ kind: 'audio', id: sound.id });
  });
  void loadPeaks(media);
  showToast(
    'Sound moved to its own track. Drag its edges to start it early or let it run on.',
    '',
    UNDO_ACTION,
  );
}

export function unlinkSound(sound: SoundItem): void {
  edit(() => {
    delete sound.link;
  });
  showToast('Unlinked. The sound now moves on its own.');
}
