/** The long video: opening it, looking through it, and letting go of it. */
import type { TimedWord } from '../../audio/dsp';
import {
  arrive,
  counted,
  currentView,
  Failure,
  freeMemory,
  isCancel,
  isVideo,
  showToast,
  withBusy,
  withProgress,
} from '../../shell';
import { importMedia, type MediaRecord, releaseMedia, VX } from '../../video/core';
import { ckAnalyse, followFaces, hearAll, type Known, readClipSpeech } from './analyse';
import { clearPictures } from './card-pictures';
import { releasePlayer, seekPreview } from './preview';
import { ckSaveSoon, dropWork, keepAsNew, leaveWork, mayLeaveWork, openWork } from './saved';
import { pickClips } from './scoring';
import { ckRender } from './select';
import { CK } from './state';
import type { ClipAnalysis, OpenVideo } from './types';

const UNREADABLE = "Couldn't open that video. Use MP4, MOV or WebM.";

/** Finds the clips anew. The user's own stay. */
export function ckSuggest(): void {
  if (!CK.an) return;
  const found = pickClips(CK.an, CK.opts).map((clip) => ({ ...clip, id: CK.nextId++ }));
  CK.clips = [...CK.clips.filter(({ manual }) => manual), ...found];
  CK.sel = (found[0] ?? CK.clips[0])?.id ?? null;
}

/** A record of the clip maker's own: a project may have another one of the same file, and let go of it at any time. */
async function readSource(file: File): Promise<MediaRecord> {
  const media = await withBusy('Opening video', () => importMedia(file, `ck${Date.now()}`));
  if (media.kind !== 'video') {
    releaseMedia(media);
    throw new Failure('unsupported');
  }
  media.hiddenInBin = true;
  return media;
}

/** Opens a file as the long video. */
export async function ckOpen(file: File): Promise<void> {
  try {
    if (!isVideo(file)) throw new Failure('unsupported');
    await findClips(await readSource(file));
  } catch (error) {
    if (!isCancel(error)) showToast(UNREADABLE, 'warn');
  }
}

/** Takes a video of the open project. What was heard of it already needn't be heard again. */
export async function ckUse({ file, name, id }: MediaRecord): Promise<void> {
  const words = VX.trans[String(id)] ?? null;
  try {
    const media = await readSource(file);
    media.name = name;
    await findClips(media, words);
  } catch (error) {
    if (!isCancel(error)) showToast(UNREADABLE, 'warn');
  }
}

const NOTHING: OpenVideo = { src: null, media: null, an: null, clips: [], sel: null };

function opened(): OpenVideo {
  const { src, media, an, clips, sel } = CK;
  return { src, media, an, clips, sel };
}

/** The work on the video before can be had back while the message shows. `left` is where it is stored. */
function offerBack(told: string, before: OpenVideo, left: string | null): void {
  const { media } = CK;
  const release = () => {
    if (before.media) releaseMedia(before.media);
    void dropWork(left);
  };
  const undo = async () => {
    if (CK.media !== media) {
      release();
      return;
    }
    const replaced = leaveWork();
    releasePlayer();
    Object.assign(CK, before);
    if (media) releaseMedia(media);
    ckRender();
    void dropWork(replaced);
    if (await keepAsNew()) await dropWork(left);
  };
  showToast(told, '', { label: 'Undo', fn: () => void undo() }, release);
}

/** Looks through a video and goes on with it. What is open stays as it is until then. */
async function findClips(media: MediaRecord, words: TimedWord[] | null = null): Promise<void> {
  const looked: ClipAnalysis[] = [];
  const an = await lookThrough(media, { words, onLooked: (seen) => looked.push(seen) });
  if (an) {
    await goOnWith(media, an);
    return;
  }
  const [unheard] = looked;
  if (!unheard) {
    releaseMedia(media);
    return;
  }
  // Speech takes longest to be read, and clips can do without it.
  const goOn = { label: 'Find clips without speech', fn: () => void goOnWith(media, unheard) };
  showToast('Stopped.', '', goOn, () => releaseMedia(media));
}

/** Looks through a video. When that is stopped or fails, it says so and answers with nothing. */
export async function lookThrough(media: MediaRecord, known?: Known): Promise<ClipAnalysis | null> {
  try {
    return await withProgress('Finding the best moments', (dialog, signal) =>
      ckAnalyse(media, dialog, signal, known),
    );
  } catch (error) {
    if (isCancel(error)) {
      showToast('Stopped.');
    } else {
      console.error('[clips]', error);
      showToast("Couldn't analyse this video.", 'warn');
    }
    return null;
  }
}

/** Puts a video and its best moments into the place of the open one, which can be had back while the message shows. */
async function goOnWith(media: MediaRecord, an: ClipAnalysis): Promise<void> {
  const before = opened();
  const left = leaveWork();
  releasePlayer();
  Object.assign(CK, { ...NOTHING, src: media.id, media, an });
  ckSuggest();
  void keepAsNew();
  if (currentView() !== 'clips') await arrive('clips');
  ckRender();
  if (before.media) offerBack(foundText(), before, left);
  else showToast(foundText());
}

/** Picks clips anew. Those that it takes the place of may have been worked on: they can be had back. */
export function findAgain(change: () => void = () => {}): void {
  const { media, clips, sel, opts } = CK;
  const before = { clips, sel, opts: { ...opts } };
  change();
  clearPictures();
  ckSuggest();
  shown();
  // Another clip is selected now.
  seekPreview(0);
  const undo = () => {
    if (CK.media !== media) return;
    Object.assign(CK, before);
    clearPictures();
    shown();
  };
  showToast(foundText(), '', clips.length > 0 ? { label: 'Undo', fn: undo } : undefined);
}

function foundText(): string {
  const count = CK.clips.filter(({ manual }) => !manual).length;
  return count === 0 ? 'No clips found' : `Found ${counted(count, 'clip')}`;
}

function shown(): void {
  ckRender();
  ckSaveSoon();
}

/** Listens to a video whose words aren't known yet. */
export async function ckReadSpeech(): Promise<void> {
  const { an, media } = CK;
  if (!an || !media) return;
  try {
    await withProgress('Reading the speech', async (dialog, signal) => {
      const sound = await hearAll(media, signal, (fraction) => dialog.set(0.02 * fraction, 'Listening…'));
      if (!sound) throw new Failure('silent');
      await readClipSpeech(an, sound, dialog, signal, 0.02);
      freeMemory(sound);
    });
  } catch (error) {
    if (isCancel(error)) showToast('Stopped.');
    else showToast('This video has no sound to read.', 'warn');
    return;
  }
  if (CK.an !== an) return;
  if (an.words) {
    findAgain();
    return;
  }
  shown();
  showToast(an.unheard ?? '', 'warn');
}

/** Follows people in a video that was looked through without doing so. */
export async function findFaces(): Promise<void> {
  const { an, media } = CK;
  if (!an || !media || an.faces) return;
  try {
    await withProgress('Finding faces', (dialog, signal) => followFaces(an, media, dialog, signal));
  } catch {
    // The frame follows skin and movement then.
  }
}

/** Goes on with other work that is kept here. What was open stays kept, too. */
export async function openOther(id: string): Promise<void> {
  if (!(await mayLeaveWork())) return;
  if (await openWork(id)) ckRender();
  else showToast("This video couldn't be opened again.", 'warn');
}

export function closeVideo(): void {
  const before = opened();
  const left = leaveWork();
  releasePlayer();
  Object.assign(CK, { ...NOTHING, proj: null });
  ckRender();
  if (before.an) offerBack('Video closed', before, left);
  else if (before.media) releaseMedia(before.media);
}
