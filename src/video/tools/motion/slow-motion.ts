/** Slow motion that stays smooth: the pictures in between are made anew. */
import {
  clamp,
  failureCode,
  formatTime,
  isCancel,
  type ProgressModal,
  showToast,
  withProgress,
  yieldToEventLoop,
} from '../../../shell';
import {
  evenSide,
  itemDur,
  type MediaRecord,
  pictureRate,
  type TimelineClip,
  UNDO_ACTION,
  vPause,
} from '../../core';
import { evenPictures } from './even-pictures';
import { checkMotionClip, makeFilm, replaceClipMedia } from './film';
import { imaginedPictures } from './imagined';
import { bentPictures, type InBetween } from './in-between';

const QUICK_MAX_SECONDS = 60;
const LONGEST_SIDE = 1920;
const [LEAST_RATE, MOST_RATE] = [10, 60];
/** A picture that shows on for longer stands still, and doesn't slowly turn into the next one. */
const MOST_LEFT_OUT = 3;
/** Rounding. */
const NEARLY = 1e-6;

interface Slowing {
  clip: TimelineClip;
  media: MediaRecord;
  factor: number;
  between: InBetween;
  signal: AbortSignal;
  /** Gets the share that is done. */
  tell(share: number): void;
}

/**
 * Larger videos shrink to 1920 on the longer side, so 3840×2160 becomes 1920×1080. Smaller ones
 * are never enlarged.
 */
function slowSize({ width, height }: Pick<MediaRecord, 'width' | 'height'>): [number, number] {
  const scale = Math.min(1, LONGEST_SIDE / Math.max(width, height));
  return [evenSide(width * scale), evenSide(height * scale)];
}

/** A film of the clip's part of its source, so many times as long. Cameras that film fast have many of its pictures. */
async function slowFilm({ clip, media, factor, between, signal, tell }: Slowing): Promise<MediaRecord> {
  // The rate at which the source is read may be above 60; only that of the film is limited. So the
  // extra pictures of a fast camera are used instead of made.
  const rate = Math.max(LEAST_RATE, await pictureRate(media, clip.in));
  const fps = Math.min(MOST_RATE, rate);
  const count = Math.max(1, Math.round((clip.out - clip.in) * rate));
  /** Pictures of the source from one of the film to the next. */
  const step = rate / (fps * factor);
  // With 30 a second and 4×, step is 0.25, and 120 source pictures give 119 / 0.25 + 1 = 477. At
  // 120 a second and 2×, step is 1 and nothing has to be made. NEARLY keeps a quotient just below
  // a whole number from losing a picture.
  const frames = Math.floor((count - 1) / step + NEARLY) + 1;
  const name = `${media.name} slow ${factor}x`;
  return makeFilm({ name, canvas: between.canvas, fps, frames, signal }, async (emit) => {
    let written = 0;
    // The order matters: emit() takes what the canvas shows, so the drawing must be done by then.
    // The count rises last, as the place of a picture is worked out from it.
    const write = async (part: number) => {
      signal.throwIfAborted();
      await between.draw(part);
      await emit();
      tell(++written / frames);
    };
    // Both count pictures of the source: place is the one being read, last the latest that
    // differed from the one before it.
    let [place, last] = [0, 0];
    for await (const picture of evenPictures(clip, rate, count)) {
      // A repeated picture only moves place on. The gap is filled when the next different one
      // comes, so movement runs evenly across it.
      if (!picture.again) {
        await between.next(picture);
        // After a gap of ten, from 10 to 20, this is 17. Pictures up to there are clamped to 0 and
        // show the former one; the change happens in the last three.
        const from = Math.max(last, place - MOST_LEFT_OUT);
        // Stops short of place itself, which the next pair writes as its part 0. With a step of
        // 0.25 the first pair gets 0, 0.25, 0.5 and 0.75.
        while (written * step < place - NEARLY) {
          await write(clamp((written * step - from) / (place - from), 0, 1));
        }
        last = place;
      }
      place++;
      await yieldToEventLoop();
    }
    // Nothing follows the last picture, so what is still owed, such as a repeat at the end of the
    // clip, shows that one.
    while (written < frames) await write(1);
  });
}

type Prepare = (
  size: [width: number, height: number],
  dialog: Omit<ProgressModal, 'close'>,
  signal: AbortSignal,
) => Promise<InBetween> | InBetween;

/** Makes the film and shows it in place of the clip. */
async function slowDown(
  clip: TimelineClip,
  media: MediaRecord,
  factor: number,
  title: string,
  begin: number,
  prepare: Prepare,
): Promise<TimelineClip | null> {
  vPause();
  const film = await withProgress(title, async (dialog, signal) => {
    // Runs inside the dialog, so that loading a model shows there and can be cancelled too.
    const between = await prepare(slowSize(media), dialog, signal);
    try {
      const tell = (share: number) => {
        // The film fills what preparing left of the bar: with begin at 0.05, a share of 0.4 shows
        // 43%. It stops at 99% as the file still has to be finished.
        const all = Math.min(0.99, begin + (1 - begin) * share);
        dialog.set(all, `${Math.round(100 * all)}%`);
      };
      return await slowFilm({ clip, media, factor, between, signal, tell });
    } finally {
      // Also after a failure or a cancel, or the surfaces behind it would stay in use.
      between.close();
    }
  });
  // The timeline is touched only once the film is complete, so a cancel or failure before this
  // leaves the clip as it was.
  return replaceClipMedia(clip, film, factor);
}

const lengthText = (clip: TimelineClip) => formatTime(itemDur(clip), 1);

function reportFailure(error: unknown): void {
  if (!isCancel(error)) showToast("Couldn't make slow motion from this clip.", 'warn');
}

export async function vSlowMo(clip: TimelineClip | null, factor: number): Promise<void> {
  const media = checkMotionClip(clip, QUICK_MAX_SECONDS);
  if (!clip || !media) return;
  try {
    const title = `Making ${factor}× slow motion`;
    const slow = await slowDown(clip, media, factor, title, 0, (size, _, signal) =>
      bentPictures(...size, signal),
    );
    // Null means that the clip wasn't replaced, so there is no success to tell of.
    if (!slow) return;
    const text = `Smooth ${factor}× slow motion ready (${lengthText(slow)}). The sound was left out.`;
    showToast(text, '', UNDO_ACTION);
  } catch (error) {
    reportFailure(error);
  }
}

/** The share of downloading the model. */
const LOADING = 0.05;

export async function vSlowMoAI(clip: TimelineClip | null, factor: number): Promise<void> {
  const media = checkMotionClip(clip);
  if (!clip || !media) return;
  try {
    const title = `Making ${factor}× slow motion with AI`;
    const slow = await slowDown(clip, media, factor, title, LOADING, (size, dialog, signal) => {
      const load = (share: number) =>
        dialog.set(Math.max(0.01, LOADING * share), 'Loading the AI model (about 22 MB, one time)…');
      // Shows the text at once, before the first report of the download comes.
      load(0);
      return imaginedPictures(...size, signal, load);
    });
    if (!slow) return;
    showToast(`${factor}× slow motion ready (${lengthText(slow)}). The sound was left out.`, '', UNDO_ACTION);
  } catch (error) {
    // Only a missing graphics card leads to the quick version. A cancel or another failure must
    // not start a second run. vSlowMo checks the clip again, with its own limit of 60 s.
    if (failureCode(error) !== 'nogpu') {
      reportFailure(error);
      return;
    }
    showToast('AI slow motion needs graphics acceleration, so the quick version was used.');
    await vSlowMo(clip, factor);
  }
}
