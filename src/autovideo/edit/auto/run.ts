/** Turns raw clips into a finished video, in any document. */
import { captionsFromWords, type TimedWord } from '../../../audio/dsp';
import { orCancelled } from '../../../shell';
import {
  applyPauseCuts,
  captionItems,
  captionLane,
  isClipHeard,
  isNarrated,
  prepareRender,
  type VideoDocument,
  VX,
  vDuration,
} from '../../../video/core';
import { clearLogo } from '../../fit-texts';
import { holdPeaks } from '../../hold-peaks';
import { mainTrackHasSound, spokenWords } from '../../listening';
import type { MakeTools } from '../../templates/apply';
import { brandMedia, goneFromLibrary, layBrand, removeBrand } from '../brand/apply';
import { brandGet, brandIsEmpty } from '../brand/kit';
import { vAutoBroll } from '../broll/add';
import { copyOfOpen, dropCopy, putInPlace } from '../copy';
import type { Missing } from '../missing';
import { chooseMusic, layMusic, type Music } from './music';
import { type AutoEditOptions, SOCIAL_LUFS } from './options';
import { hearLanes } from './own-sound';
import { reframe } from './reframe';

/** Seconds. */
const SHORTEST_PAUSE = 0.45;
const AROUND_WORDS = 0.1;

/**
 * Leaves out clips that aren't heard and those of the brand, and changes the project in place. It
 * takes no signal, so the caller has to wrap it to make it cancellable.
 */
async function cutPauses(project: VideoDocument): Promise<void> {
  const talking = project.v1.filter((clip) => isClipHeard(clip, project) && !clip.brand);
  await applyPauseCuts(talking, SHORTEST_PAUSE, AROUND_WORDS, false, project);
}

// ---------------------------------------------------------------- What is said

function replaceCaptions(words: readonly TimedWord[], mode: 'words' | 'lines', project: VideoDocument): void {
  // The new captions share one lane, which is looked up while the former ones are still in the
  // project.
  const lane = captionLane(project);
  const lines = captionsFromWords(words, 0, vDuration(project), mode);
  const said = captionItems(lines, mode, project.aspect).map((item) => ({ ...item, lane }));
  // Only texts marked as captions are replaced. Titles and other texts stay, and a second run
  // doesn't double the captions.
  project.texts = [...project.texts.filter(({ cap }) => !cap), ...said];
}

async function addBroll(
  words: readonly TimedWord[],
  project: VideoDocument,
  tools: MakeTools,
): Promise<Missing[]> {
  tools.report(0.55, 'Finding B-roll…');
  // This reason holds unless the callback below replaces it, and it is told only if the project
  // has no B-roll at the end.
  let why = 'no clips matched what is said';
  const onFailure = () => {
    why = "free clips couldn't be loaded";
  };
  await vAutoBroll(words, { p0: 0.55, p1: 0.2, onFailure }, tools, project);
  return project.ovl.some(({ broll }) => broll) ? [] : [{ what: 'B-roll', why }];
}

interface Listened {
  /** Whoever speaks must be understood over the music. */
  isSpoken: boolean;
  missing: Missing[];
}

/** Adds what needs the words that are said: captions and B-roll. */
async function followSpeech(
  { caps, broll }: AutoEditOptions,
  project: VideoDocument,
  { report, signal }: MakeTools,
): Promise<Listened> {
  // A first assumption: sound on the main track counts as speech. It is taken back only when
  // listening succeeds and finds no words.
  const isSpoken = mainTrackHasSound(project);
  if (!isSpoken || !(caps || broll)) return { isSpoken, missing: [] };
  // Makes one entry for each thing that was asked for: with captions chosen and B-roll off, the
  // list holds captions alone.
  const without = (why: string) =>
    [caps && 'captions', broll && 'B-roll'].flatMap((what) => (what ? { what, why } : []));

  report(0.2, 'Listening…');
  // Maps the progress of listening onto the range from 0.2 to 0.5, so half done is reported as
  // 0.35.
  const tell = (fraction: number, text: string) => report(0.2 + 0.3 * fraction, text || 'Listening…');
  let words: TimedWord[];
  try {
    words = await spokenWords(project, tell, signal);
  } catch (error) {
    // A cancelled run must fail as a whole. Any other error only costs the captions and B-roll,
    // and `isSpoken` stays true so that music is still kept low.
    signal.throwIfAborted();
    console.warn('[auto edit] no words', error);
    return { isSpoken, missing: without("the speech couldn't be read, check your connection") };
  }
  if (words.length === 0) return { isSpoken: false, missing: without('no speech was found') };
  if (caps) replaceCaptions(words, caps, project);
  return { isSpoken, missing: broll ? await addBroll(words, project, { report, signal }) : [] };
}

// ---------------------------------------------------------------- All steps

/** Does what the options say, and answers what of it couldn't be done. Fails with "cancel". */
export async function autoEdit(
  options: AutoEditOptions,
  project: VideoDocument,
  { report, signal }: MakeTools,
): Promise<Missing[]> {
  // Each step that begins here is also a place to stop: after a cancel it throws before anything
  // is reported.
  const step = (fraction: number, text: string) => {
    signal.throwIfAborted();
    report(fraction, text);
  };
  const { pauses, shape, music } = options;
  const kit = brandGet();
  const isBranded = options.brand && !brandIsEmpty(kit);
  // It comes back in the end, and is neither cut nor reframed meanwhile.
  if (isBranded) removeBrand(project);
  // Lengths are judged against the main track before pauses are cut. With 12 seconds of clips the
  // limit is the smaller of 10 and 6, so a sound of 7 seconds can count as music.
  const ownMusic = hearLanes(project);
  // What the clips say themselves is cut with them, and so is a dub of that.
  const undubbed = { ...project, audio: project.audio.filter(({ dub }) => dub === undefined) };
  // Where a narrator other than a dub speaks over the clips, the pauses stay, because cutting the
  // clips would shift them against that voice.
  if (pauses && mainTrackHasSound(project) && !isNarrated(undubbed)) {
    step(0.03, 'Cutting the pauses…');
    await orCancelled(cutPauses(project), signal);
  }
  if (shape !== 'keep' && shape !== project.aspect) {
    step(0.12, 'Reframing…');
    await reframe(project, shape, signal);
  }
  signal.throwIfAborted();
  // Comes after cutting and reframing, because the captions are made for the duration and the
  // shape that the video has now.
  const { isSpoken, missing } = await followSpeech(options, project, { report, signal });

  // Asked of the whole project this time, dubs included: music must step back for them too, even
  // where the clips themselves hold no words.
  const isUnderVoice = isSpoken || isNarrated(project);
  let chosen: Music | null = null;
  // Music of the user's own takes precedence over the chosen piece: none is loaded, and one from
  // an earlier run is removed.
  if (ownMusic.size > 0) {
    project.audio = project.audio.filter(({ autoMusic }) => !autoMusic);
    for (const sound of project.audio) {
      if (isUnderVoice && ownMusic.has(sound.id) && !sound.inStep) sound.duck = true;
    }
  } else if (music !== 'none') {
    step(0.78, 'Adding music…');
    // This may already cut the clips to the beat, but the music itself is laid later, when the
    // brand has been added.
    chosen = await chooseMusic(music, isUnderVoice, project, { report, signal });
    if (!chosen) missing.push({ what: 'music', why: "it couldn't be loaded" });
  }
  if (isBranded) {
    step(0.92, 'Adding your brand…');
    try {
      const media = await brandMedia(kit, project, signal);
      layBrand(kit, media, project);
      await prepareRender(project);
      clearLogo(project);
      missing.push(...goneFromLibrary(kit, media));
    } catch (error) {
      // As with speech, only a cancel ends the edit here; otherwise it goes on without the brand
      // and says so.
      signal.throwIfAborted();
      console.warn('[auto edit] no brand', error);
      missing.push({ what: 'your brand', why: "one of its files couldn't be opened" });
    }
  }
  // Has to follow the brand: the music is as long as the whole video, and its start is shifted to
  // suit an intro.
  if (chosen) layMusic(chosen, project);
  holdPeaks(project);
  step(1, 'Done');
  return missing;
}

/**
 * Edits the open video, as one step to undo, and answers what couldn't be done. Until then, and if it fails, that stays as it
 * was.
 */
export async function vAutoEditRun(options: AutoEditOptions, tools: MakeTools): Promise<Missing[]> {
  // The work is done on a copy, which takes the place of the open video only when every step is
  // through. On failure the copy is dropped and the error passed on.
  const copy = copyOfOpen();
  try {
    const missing = await autoEdit(options, copy, tools);
    putInPlace(copy);
    // `autoEdit` doesn't deal with loudness. It is remembered here for a later export, whereas the
    // batch hands it to its export directly.
    if (options.lufs) VX.exportMem = { ...VX.exportMem, lufs: SOCIAL_LUFS };
    return missing;
  } catch (error) {
    dropCopy(copy);
    throw error;
  }
}
