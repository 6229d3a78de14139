/** The sound of the open video that was changed elsewhere: whether it still fits, and what it takes the place of. */
import {
  type MediaRecord,
  mainTrackEnd,
  mediaOf,
  type SoundItem,
  type TimelineClip,
  usedMedia,
  type VideoDocument,
  VX,
  v1Starts,
  vDuration,
} from '../../video/core';
import { type TakenSound, takenSound } from './taken-sound';

/** Seconds by which a sound is out of time. */
const NOTICED = 0.05;

/** A number for what the main track shows when, wherever it is split. */
function signOf(project: VideoDocument): number {
  const starts = v1Starts(project);
  let [sign, last] = [0, Number.NaN];
  for (const [i, clip] of project.v1.entries()) {
    // Two parts of a film that were only split have this in common.
    const moved = Math.round((starts[i]! - clip.in / clip.speed) / NOTICED);
    if (moved === last) continue;
    last = moved;
    sign = (Math.imul(sign, 31) + Math.round(starts[i]! / NOTICED)) | 0;
    sign = (Math.imul(sign, 31) + moved) | 0;
  }
  return sign;
}

/** What has to be known of a video whose sound is taken now. */
export const takenNow = (project: VideoDocument): TakenSound => ({
  video: VX.pid ?? '',
  at: Date.now(),
  seconds: vDuration(project),
  film: { seconds: mainTrackEnd(project), sign: signOf(project) },
  heard: [...usedMedia(project)],
});

/** What people are told when the film was cut while its sound was away. */
export function filmChange({ seconds, film = { seconds, sign: signOf(VX) } }: TakenSound): string | null {
  if (Math.abs(mainTrackEnd() - film.seconds) > NOTICED) return 'Its length has changed';
  return film.sign === signOf(VX) ? null : 'It was cut meanwhile';
}

/** Another sound has taken its place, other than a dub, which speaks for it. */
export function isSilent({ id }: MediaRecord): boolean {
  const items = VX.audio.filter(({ mediaId }) => mediaId === id);
  return items.length > 0 && items.every(({ volume, dubbed }) => volume === 0 && !dubbed);
}

/** Clips and music that have come in since the sound was taken aren't in that, and stay. */
export function muteOldSounds({ heard, video }: TakenSound): void {
  const isOld = ({ mediaId }: TimelineClip | SoundItem) => !heard || heard.includes(mediaId!);
  for (const clip of [...VX.v1, ...VX.ovl]) if (isOld(clip)) clip.mute = true;
  for (const item of VX.audio) {
    const isBack = takenSound(mediaOf(item)?.from?.key)?.video === video;
    if (!isBack && !isOld(item)) continue;
    item.volume = 0;
    delete item.dubbed;
  }
}

/**
 * How such a sound plays, now that it is so many seconds long: cut with the film. Music that goes on behind that fades out
 * there, as it does elsewhere.
 */
export function asFilmSound({ seconds }: TakenSound, now: number, before = seconds): Partial<SoundItem> {
  const goesOn = (length: number) => length > seconds + NOTICED;
  return { inStep: true, ...(goesOn(now) && !goesOn(before) ? { autoFade: true } : {}) };
}

/** The same sound, where all of it has come back another way, and alone. It has been cut with the film since. */
export function backAnotherWay({ at, seconds }: TakenSound): MediaRecord | undefined {
  const used = usedMedia();
  const same = [...VX.media.values()].filter(
    (media) => at && used.has(media.id) && takenSound(media.from?.key)?.at === at && !isSilent(media),
  );
  const [one] = same;
  return one && same.length === 1 && one.duration > seconds - NOTICED ? one : undefined;
}
