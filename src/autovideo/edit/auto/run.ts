/** Turns raw clips into a finished video, in any document. */
import { captionsFromWords } from '../../../audio/dsp';
import { MUSIC } from '../../../library';
import { orCancelled } from '../../../shell';
import {
  applyPauseCuts,
  captionItems,
  captionLane,
  findBeats,
  freeLane,
  type ItemId,
  mainTrackEnd,
  mediaOf,
  nextItemId,
  normItem,
  type SoundItem,
  timelineWords,
  type VideoDocument,
  VX,
  v1Starts,
  vDuration,
  vFitToBeat,
} from '../../../video/core';
import { type LibrarySound, librarySound, musicUnder } from '../../library-sound';
import { listeningModel, mainTrackHasSound } from '../../listening';
import type { MakeTools } from '../../templates/apply';
import { removeBrand, vApplyBrand } from '../brand/apply';
import { brandGet, brandIsEmpty } from '../brand/kit';
import { vAutoBroll } from '../broll/add';
import { copyOfOpen, dropCopy, putInPlace } from '../copy';
import { type AutoEditOptions, SOCIAL_LUFS } from './options';
import { reframe } from './reframe';

/** Seconds. */
const SHORTEST_PAUSE = 0.45;
const AROUND_WORDS = 0.1;

/** A narrator's voice, text to video's say, lies over the clips and has its own pauses; a dub is cut with them. */
const isNarrated = ({ audio }: VideoDocument) => audio.some(({ voice, inStep }) => voice && !inStep);

/** Cuts that texts, sounds or other pictures are timed to stay where they are. */
const isTimed = ({ texts, audio, ovl }: VideoDocument) => texts.length + audio.length + ovl.length > 0;

async function cutPauses(project: VideoDocument): Promise<void> {
  const talking = project.v1.filter((clip) => {
    const media = mediaOf(clip, project);
    return media?.kind === 'video' && media.hasAudio && !clip.mute && !clip.brand;
  });
  await applyPauseCuts(talking, SHORTEST_PAUSE, AROUND_WORDS, false, project);
}

// ---------------------------------------------------------------- Music

/** Linear, as is right for most pieces; loud ones are brought down to so many decibels where somebody speaks. */
const UNDER_SPEECH = 0.35;
const LOUDEST_UNDER_SPEECH = -26;
const ALONE = 0.8;
const EVERY = 2;

interface Music {
  sound: LibrarySound;
  look: Partial<SoundItem>;
  /** The clip with which it begins, where the clips are cut to it. */
  first?: ItemId;
}

/** Gets the music, and cuts the clips to it where nobody speaks. */
async function chooseMusic(
  { music }: AutoEditOptions,
  isSpoken: boolean,
  project: VideoDocument,
  { report, signal }: MakeTools,
): Promise<Music | null> {
  const { k } = MUSIC.find((entry) => entry.k === music) ?? MUSIC[0]!;
  // Without music the video is there, too.
  const sound = await librarySound('music', k, LOUDEST_UNDER_SPEECH, signal).catch(() => null);
  signal.throwIfAborted();
  if (!sound) return null;
  const { media } = sound;
  project.media.set(media.id, media);
  project.audio = project.audio.filter(({ autoMusic }) => !autoMusic);
  const volume = isSpoken ? Math.min(UNDER_SPEECH, sound.volume) : ALONE;
  const look: Partial<SoundItem> = { volume, duck: isSpoken, duckDb: 6 };
  const [first, second] = project.v1;
  if (isSpoken || !first || !second || isTimed(project)) return { sound, look };
  report(0.86, 'Cutting on the beat…');
  const range = { id: nextItemId(), mediaId: media.id, start: 0, in: 0, out: media.duration };
  const piece = normItem<'audio'>(range, 'audio');
  const found = await findBeats(piece, project).catch(() => null);
  signal.throwIfAborted();
  if (!found) return { sound, look };
  const beats = { bpm: found.bpm, beat0: found.beat0 };
  // As long as the video, since a piece that is too short begins again.
  vFitToBeat({ ...piece, out: mainTrackEnd(project), beats }, EVERY, project);
  return { sound, look: { ...look, beats, beatSnap: true }, first: first.id };
}

/** Lays it under the whole video, an intro and an outro included. */
function layMusic({ sound, look, first }: Music, project: VideoDocument): void {
  const step = look.beats ? (EVERY * 60) / look.beats.bpm : 0;
  // Where an intro came before the clips, the music begins within a bar: the cuts are still on its beats.
  const moved = v1Starts(project)[project.v1.findIndex(({ id }) => id === first)] ?? 0;
  const lead = step > 0 ? (step - (moved % step)) % step : 0;
  const length = vDuration(project);
  const lane = freeLane('audio', 0, length, 0, project);
  for (const item of musicUnder(sound, length + lead, look)) {
    const start = item.start - lead;
    project.audio.push({ ...item, lane, start: Math.max(0, start), in: start < 0 ? lead : 0 });
  }
}

// ---------------------------------------------------------------- All steps

/** Does what the options say. Fails with "cancel". */
export async function autoEdit(
  options: AutoEditOptions,
  project: VideoDocument,
  { report, signal }: MakeTools,
): Promise<void> {
  const step = (fraction: number, text: string) => {
    signal.throwIfAborted();
    report(fraction, text);
  };
  const { pauses, shape, caps, broll, music } = options;
  const kit = brandGet();
  const isBranded = options.brand && !brandIsEmpty(kit);
  // It comes back in the end, and is neither cut nor reframed meanwhile.
  if (isBranded) removeBrand(project);
  if (pauses && mainTrackHasSound(project) && !isNarrated(project)) {
    step(0.03, 'Cutting the pauses…');
    await orCancelled(cutPauses(project), signal);
  }
  if (shape !== 'keep' && shape !== project.aspect) {
    step(0.12, 'Reframing…');
    await reframe(project, shape, signal);
  }

  let isSpoken = mainTrackHasSound(project);
  if ((caps || broll) && isSpoken) {
    step(0.2, 'Listening…');
    const tell = (fraction: number, text: string) => report(0.2 + 0.3 * fraction, text || 'Listening…');
    const words = await timelineWords('', listeningModel(), tell, { signal, project });
    isSpoken = words.length > 0;
    if (caps && isSpoken) {
      const lane = captionLane(project);
      const lines = captionsFromWords(words, 0, vDuration(project), caps);
      const said = captionItems(lines, caps, project.aspect).map((item) => ({ ...item, lane }));
      project.texts = [...project.texts.filter(({ cap }) => !cap), ...said];
    }
    if (broll && isSpoken) {
      step(0.55, 'Finding B-roll…');
      await vAutoBroll(words, { p0: 0.55, p1: 0.2 }, { report, signal }, project);
    }
  }

  let chosen: Music | null = null;
  if (music !== 'none') {
    step(0.78, 'Adding music…');
    chosen = await chooseMusic(options, isSpoken || isNarrated(project), project, { report, signal });
  }
  if (isBranded) {
    step(0.92, 'Adding your brand…');
    await vApplyBrand(kit, true, project, signal);
  }
  if (chosen) layMusic(chosen, project);
  step(1, 'Done');
}

/** Edits the open video, as one step to undo. Until then, and if it fails, that stays as it was. */
export async function vAutoEditRun(options: AutoEditOptions, tools: MakeTools): Promise<void> {
  const copy = copyOfOpen();
  try {
    await autoEdit(options, copy, tools);
    putInPlace(copy);
    if (options.lufs) VX.exportMem = { ...VX.exportMem, lufs: SOCIAL_LUFS };
  } catch (error) {
    dropCopy(copy);
    throw error;
  }
}
