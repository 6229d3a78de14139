/** Makes a video of a template and somebody's files. The open one isn't touched before the new one is whole. */
import { captionsFromWords } from '../../audio/dsp';
import type { SoundKind } from '../../library';
import { arrive, Failure, failureCode, isCancel, showToast, withProgress } from '../../shell';
import {
  captionItems,
  captionLane,
  emptyDocument,
  freeLane,
  importMade,
  type MediaRecord,
  mediaOf,
  nextItemId,
  normItem,
  openDocument,
  releaseMedia,
  type SoundItem,
  soundRole,
  timelineWords,
  type VideoDocument,
  vDuration,
} from '../../video/core';
import { defaultStrip, type MixRole } from '../../video/finish';
import { ensureFont } from '../../video/tools';
import { brandMade } from '../brand-made';
import { fitTexts } from '../fit-texts';
import { holdPeaks } from '../hold-peaks';
import { importSeen } from '../import-seen';
import { type LibrarySound, librarySound, musicUnder, SOUND_LOST } from '../library-sound';
import { listeningModel, mainTrackHasSound } from '../listening';
import { creditsOf, stockOf } from '../stock-file';
import { mainTrack, onTheirClips } from './main-track';
import type { TemplateText, VideoTemplate } from './record';

export interface MakeTools {
  report(fraction: number, text: string): void;
  signal: AbortSignal;
}

export interface MadeVideo {
  document: VideoDocument;
  /** Names of files that couldn't be opened, or have no picture. */
  leftOut: string[];
  /** Why there are no captions, though the template has some. */
  uncaptioned?: string;
  /** Music and effects of the library that couldn't be had, by their keys. */
  lostSounds: ReadonlySet<string>;
}

/** Decibels. */
const MUSIC_ALONE = -17;
const MUSIC_UNDER_SPEECH = -27;
const EFFECTS_ALONE = -19;
const EFFECTS_UNDER_VOICE = -23;

/** How loud a cue is that doesn't say it. */
const USUAL_CUE = 0.75;
const LOUDEST = 1.6;

/**
 * The whole video as a document of its own; hand it to `openDocument`. Fails with "cancel", or with "nothing" and their names
 * when none of the files can be used.
 */
export async function applyTemplate(
  template: VideoTemplate,
  files: readonly File[],
  tools: MakeTools,
): Promise<MadeVideo> {
  const document: VideoDocument = {
    ...emptyDocument(),
    aspect: template.aspect ?? '16:9',
    bg: template.bg ?? '#000000',
  };
  try {
    const { opened, leftOut } = await openFiles(document, files, template.vv !== undefined, tools);
    if (opened.length === 0) throw new Failure('nothing', { cause: leftOut.join(', ') });
    document.credits = creditsOf(opened.map(({ file }) => file));
    document.v1 = mainTrack(template, opened);
    layTexts(document, onTheirClips(template, document.v1));
    if (template.vv) hushClips(document, template.voice !== undefined);
    let uncaptioned: string | undefined;
    if (template.caps && mainTrackHasSound(document)) {
      uncaptioned = await addSpokenCaptions(document, template, tools).catch(() => {
        tools.signal.throwIfAborted();
        return "the speech couldn't be read";
      });
    }
    await fitTexts(document);
    const lostSounds = await addSounds(document, template, tools);
    if (template.vv) mixShort(document);
    holdPeaks(document);
    tools.signal.throwIfAborted();
    return { document, leftOut, lostSounds, ...(uncaptioned && { uncaptioned }) };
  } catch (error) {
    for (const media of document.media.values()) releaseMedia(media);
    throw error;
  }
}

async function openFiles(
  document: VideoDocument,
  files: readonly File[],
  /** Each file belongs to its slot: where one is missing, another comes again. */
  isByRows: boolean,
  { report, signal }: MakeTools,
) {
  /** A file may be there for several slots. */
  const known = new Map<File, MediaRecord | null>();
  const leftOut: string[] = [];
  for (const file of new Set(files)) {
    report(0.05 + (0.3 * known.size) / files.length, `Opening ${file.name}…`);
    try {
      const media = await importSeen(file, signal);
      document.media.set(media.id, media);
      known.set(file, media);
    } catch (error) {
      signal.throwIfAborted();
      known.set(file, null);
      leftOut.push(failureCode(error) === 'unseen' ? `${file.name} (only sound)` : file.name);
    }
  }
  const usable = [...known.values()].filter((media) => media !== null);
  const opened = files.flatMap((file, i) => known.get(file) ?? ((isByRows && usable[i % usable.length]) || []));
  return { opened, leftOut };
}

// ---------------------------------------------------------------- Picture and texts

function layTexts(document: VideoDocument, texts: readonly TemplateText[]): void {
  for (const text of texts) {
    if (text.font?.startsWith('g:')) void ensureFont(text.font.slice(2));
    const lane = freeLane('text', text.start, text.start + text.dur, 0, document);
    document.texts.push(normItem<'text'>({ ...structuredClone(text), id: nextItemId(), lane }, 'text'));
  }
}

/** Answers why there are none. */
async function addSpokenCaptions(
  document: VideoDocument,
  { caps, capStyle }: VideoTemplate,
  { report, signal }: MakeTools,
): Promise<string | undefined> {
  const listening = 'Listening for captions…';
  report(0.4, listening);
  const tell = (fraction: number) => report(0.4 + 0.4 * fraction, listening);
  const words = await timelineWords('', listeningModel(), tell, { signal, project: document });
  if (words.length === 0) return 'no speech was found';
  const mode = caps ?? 'lines';
  const lines = captionsFromWords(words, 0, vDuration(document), mode);
  const lane = captionLane(document);
  for (const item of captionItems(lines, mode, document.aspect)) {
    document.texts.push({ ...item, ...structuredClone(capStyle), lane });
  }
  return undefined;
}

// ---------------------------------------------------------------- Sound

/** A sound of the library for the video. One that can't be had is no reason to have no video. */
async function soundFor(
  document: VideoDocument,
  kind: SoundKind,
  key: string,
  level: number,
  lost: Set<string>,
  signal: AbortSignal,
): Promise<LibrarySound | null> {
  const sound = await librarySound(kind, key, level, signal).catch((error: unknown) => {
    console.warn('[template] no sound', error);
    lost.add(key);
    return null;
  });
  signal.throwIfAborted();
  if (sound) document.media.set(sound.media.id, sound.media);
  return sound;
}

/** Answers which of the library couldn't be had. */
async function addSounds(
  document: VideoDocument,
  { music, voice, sfx = [] }: VideoTemplate,
  { report, signal }: MakeTools,
): Promise<ReadonlySet<string>> {
  const length = vDuration(document);
  const lost = new Set<string>();
  if (music) {
    report(0.85, 'Adding music…');
    const isUnder = voice !== undefined || mainTrackHasSound(document);
    const level = isUnder ? MUSIC_UNDER_SPEECH : MUSIC_ALONE;
    const sound = await soundFor(document, 'music', music, level, lost, signal);
    // Clips that pulse do it to the music.
    const beats = document.v1.some(({ efx }) => efx?.pulse) ? sound?.beats : undefined;
    const look = { ...(isUnder && { duck: true, duckDb: 6 }), ...(beats && { beats, beatSnap: true }) };
    if (sound) document.audio.push(...musicUnder(sound, length, look));
  }
  if (voice) {
    report(0.9, 'Adding the voice…');
    const media = await importMade(voice, signal);
    document.media.set(media.id, media);
    layOver(document, media, 0, { volume: 1, voice: true, inStep: true, autoFade: false });
  }
  if (sfx.length > 0) report(0.92, 'Adding sound effects…');
  const level = voice ? EFFECTS_UNDER_VOICE : EFFECTS_ALONE;
  const made = new Map<string, LibrarySound | null>();
  for (const { k, t, vol = USUAL_CUE } of sfx) {
    if (t >= length) continue;
    if (!made.has(k)) made.set(k, await soundFor(document, 'sfx', k, level, lost, signal));
    const sound = made.get(k);
    if (!sound) continue;
    const volume = Math.min(LOUDEST, (sound.volume * vol) / USUAL_CUE);
    layOver(document, sound.media, t, { volume: Number(volume.toFixed(3)), sfx: true });
  }
  return lost;
}

/** Music has the first lane for itself. */
function layOver(
  document: VideoDocument,
  { id: mediaId, duration }: MediaRecord,
  start: number,
  look: Partial<SoundItem>,
): void {
  const lane = freeLane('audio', start, start + duration, 1, document);
  const item = { ...look, id: nextItemId(), mediaId, start, in: 0, out: duration, lane };
  document.audio.push(normItem<'audio'>(item, 'audio'));
}

/** In shorts the clips are pictures for a voice or music: what was filmed is heard softly, found clips aren't. */
function hushClips(document: VideoDocument, hasVoice: boolean): void {
  for (const clip of document.v1) {
    const media = mediaOf(clip, document);
    clip.mute = media !== undefined && stockOf(media.file) !== undefined;
    clip.volume = clip.mute ? 0 : hasVoice ? 0.25 : 0.7;
  }
}

function mixShort(document: VideoDocument): void {
  const strip = (role: MixRole) => ({ ...defaultStrip(), role });
  const lanes = document.audio.map((item) => [`a${item.lane}`, strip(soundRole(item, document))]);
  document.mix = {
    t: { v1: strip('sfx'), ...Object.fromEntries(lanes) },
    bus: { dia: 0, mus: 0, sfx: 0 },
    master: 0,
    limit: true,
  };
}

// ---------------------------------------------------------------- With a dialog

export interface ApplyOptions {
  /** What the user reads when the video is there. */
  ready?: string;
  /** Brings back what the video was asked for with. A dialog that opens takes messages away, so they come after it. */
  back?: () => void;
}

/**
 * Makes the video under a progress dialog and opens it. Says by itself what goes wrong; `false` means that the open video
 * is as it was.
 */
export async function tplApply(
  template: VideoTemplate,
  files: readonly File[],
  {
    ready = `“${template.name}” is ready. Press play, then change anything you like.`,
    back,
  }: ApplyOptions = {},
): Promise<boolean> {
  try {
    const { document, leftOut, uncaptioned, lostSounds } = await withProgress(
      `Making “${template.name}”`,
      (dialog, signal) => applyTemplate(template, files, { report: dialog.set, signal }),
    );
    if (!(await openDocument(template.name, document))) {
      for (const media of document.media.values()) releaseMedia(media);
      return false;
    }
    await arrive('video');
    await brandMade();
    if (lostSounds.size > 0) showToast(SOUND_LOST, 'warn');
    if (leftOut.length > 0)
      showToast(`“${template.name}” is ready, without what couldn't be used: ${leftOut.join(', ')}`, 'warn');
    else if (uncaptioned)
      showToast(`“${template.name}” is ready, but without captions: ${uncaptioned}.`, 'warn');
    else showToast(ready);
    return true;
  } catch (error) {
    back?.();
    if (isCancel(error)) {
      showToast('Cancelled.');
      return false;
    }
    if (error instanceof Failure && failureCode(error) === 'nothing') {
      showToast(`Nothing to see in what was chosen: ${error.cause}. Choose videos or photos.`, 'warn');
      return false;
    }
    console.error('[template]', error);
    showToast("Couldn't make the video from this template.", 'warn');
    return false;
  }
}
