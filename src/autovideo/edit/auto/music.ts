/** Music for a video that edits itself. Where nobody speaks, the clips are cut to it. */
import { MUSIC } from '../../../library';
import {
  freeLane,
  type ItemId,
  mainTrackEnd,
  nextItemId,
  normItem,
  type SoundItem,
  type VideoDocument,
  v1Starts,
  vDuration,
  vFitToBeat,
} from '../../../video/core';
import { type LibrarySound, librarySound, musicUnder } from '../../library-sound';
import type { MakeTools } from '../../templates/apply';

/** Linear, as is right for most pieces; loud ones are brought down to so many decibels where somebody speaks. */
const UNDER_SPEECH = 0.35;
const LOUDEST_UNDER_SPEECH = -26;
const ALONE = 0.8;
const EVERY = 2;

export interface Music {
  sound: LibrarySound;
  look: Partial<SoundItem>;
  /** The clip with which it begins, where the clips are cut to it. */
  first?: ItemId;
}

/** Cuts that texts, sounds or other pictures are timed to stay where they are. */
const isTimed = ({ texts, audio, ovl }: VideoDocument) => texts.length + audio.length + ovl.length > 0;

/** Gets the music, and cuts the clips to it where nobody speaks. `null` when it can't be had. */
export async function chooseMusic(
  music: string,
  isSpoken: boolean,
  project: VideoDocument,
  { report, signal }: MakeTools,
): Promise<Music | null> {
  const { k } = MUSIC.find((entry) => entry.k === music) ?? MUSIC[0]!;
  const sound = await librarySound('music', k, LOUDEST_UNDER_SPEECH, signal).catch(() => null);
  signal.throwIfAborted();
  if (!sound) return null;
  const { media, beats } = sound;
  project.media.set(media.id, media);
  project.audio = project.audio.filter(({ autoMusic }) => !autoMusic);
  const volume = isSpoken ? Math.min(UNDER_SPEECH, sound.volume) : ALONE;
  const look: Partial<SoundItem> = { volume, duck: isSpoken, duckDb: 6 };
  const [first, second] = project.v1;
  if (isSpoken || !beats || !first || !second || isTimed(project)) return { sound, look };
  report(0.86, 'Cutting on the beat…');
  // As long as the video: where the piece repeats, its beat goes on.
  const range = { id: nextItemId(), mediaId: media.id, start: 0, in: 0, out: mainTrackEnd(project), beats };
  vFitToBeat(normItem<'audio'>(range, 'audio'), EVERY, project);
  return { sound, look: { ...look, beats, beatSnap: true }, first: first.id };
}

/** Lays it under the whole video, an intro and an outro included. */
export function layMusic({ sound, look, first }: Music, project: VideoDocument): void {
  const step = look.beats ? (EVERY * 60) / look.beats.bpm : 0;
  // Where an intro came before the clips, the music begins within a bar: the cuts are still on its beats.
  const moved = v1Starts(project)[project.v1.findIndex(({ id }) => id === first)] ?? 0;
  const lead = step > 0 ? (step - (moved % step)) % step : 0;
  const length = vDuration(project);
  const lane = freeLane('audio', 0, length, 0, project);
  for (const item of musicUnder(sound, length + lead, look)) {
    const start = item.start - lead;
    project.audio.push({ ...item, lane, start: Math.max(0, start), in: item.in + (start < 0 ? lead : 0) });
  }
}
