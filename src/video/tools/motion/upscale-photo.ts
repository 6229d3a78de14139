/** Photos with more pixels. */
import {
  enlargePhoto,
  loadPhotoUpscaler,
  loadUpscaler,
  type UpscaleFactor,
  upscalePicture,
} from '../../../models';
import {
  Failure,
  failureCode,
  isCancel,
  type ProgressModal,
  showToast,
  withBusy,
  withProgress,
} from '../../../shell';
import {
  type FrameImage,
  importMade,
  type MediaRecord,
  mediaOf,
  openFrameSource,
  type TimelineClip,
  UNDO_ACTION,
  vPause,
} from '../../core';
import { QuickEnlarger } from './enlarge';
import { replaceClipMedia } from './film';

const SHARPNESS = 0.9;
/** Larger photos take the slower model too long. */
const MOST_SIDE = 1024;
/** The share of downloading a model. */
const LOADING = 0.1;

/**
 * Gives nothing for no clip, for video or sound, and for a photo whose file is missing, so callers
 * need just one check.
 */
function photoOf(clip: TimelineClip | null): MediaRecord | undefined {
  const media = clip ? mediaOf(clip) : undefined;
  return media?.kind === 'image' && !media.missing ? media : undefined;
}

/** The photo in full size. */
async function withPicture<T>(clip: TimelineClip, work: (picture: FrameImage) => Promise<T>): Promise<T> {
  const source = await openFrameSource(clip);
  try {
    const picture = await source?.at(0);
    // Covers both a source that didn't open and one without a picture, so work() can rely on
    // having one.
    if (!picture) throw new Failure('photo');
    // The await is needed: returning the bare promise would run the finally block, and close the
    // source, while the picture is still in use.
    return await work(picture);
  } finally {
    source?.close();
  }
}

async function newPhoto(canvas: OffscreenCanvas, name: string, signal: AbortSignal): Promise<MediaRecord> {
  const type = 'image/png';
  // PNG loses no detail and keeps transparent parts. The result is imported as media of its own,
  // so the original photo stays as it is.
  return importMade(new File([await canvas.convertToBlob({ type })], `${name}.png`, { type }), signal);
}

function finish(clip: TimelineClip, photo: MediaRecord, how: string): void {
  // Says nothing when the clip wasn't replaced. The size comes from the imported photo, so it is
  // the real one.
  if (replaceClipMedia(clip, photo)) {
    showToast(`Photo ${how} to ${photo.width}×${photo.height}`, '', UNDO_ACTION);
  }
}

export async function vUpscaleImageQuick(clip: TimelineClip | null): Promise<void> {
  const media = photoOf(clip);
  if (!clip || !media) return;
  try {
    const photo = await withBusy('Upscaling', (_job, signal) =>
      withPicture(clip, async (picture) => {
        // Sized by the decoded picture and not by the media record, so the result is exactly twice
        // what is drawn.
        const card = new QuickEnlarger(2 * picture.iw, 2 * picture.ih, SHARPNESS);
        try {
          await card.enlarge(picture);
          // Has to be awaited, because the canvas is still being encoded and the card closes right
          // after.
          return await newPhoto(card.canvas, `${media.name} 2x`, signal);
        } finally {
          card.close();
        }
      }),
    );
    finish(clip, photo, 'upscaled');
  } catch (error) {
    // The code "gl" gets a text of its own, as trying again wouldn't help there.
    const isUnable = failureCode(error) === 'gl';
    showToast(isUnable ? "This browser can't do this." : "Couldn't upscale this photo.", 'warn');
  }
}

type Dialog = Omit<ProgressModal, 'close'>;

/**
 * The shared path of both models: open the photo, let upscale() load its model and work, then
 * store the result and put it in place. The clip changes only in the last step.
 */
async function upscaleWithAi(
  clip: TimelineClip,
  { name }: MediaRecord,
  factor: UpscaleFactor,
  upscale: (picture: FrameImage, dialog: Dialog, signal: AbortSignal) => Promise<ImageBitmap>,
): Promise<void> {
  vPause();
  const photo = await withProgress('Upscaling the photo with AI', (dialog, signal) =>
    withPicture(clip, async (picture) => {
      const large = await upscale(picture, dialog, signal);
      const canvas = new OffscreenCanvas(large.width, large.height);
      // This context keeps its alpha channel, unlike those for video, so transparent parts of the
      // result stay so.
      canvas.getContext('2d')!.drawImage(large, 0, 0);
      large.close();
      // Encoding can't be stopped once it has begun, so a cancel is looked for just before.
      signal.throwIfAborted();
      return newPhoto(canvas, `${name} ${factor}x`, signal);
    }),
  );
  finish(clip, photo, 'upscaled with AI');
}

function reportFailure(error: unknown): void {
  if (!isCancel(error)) showToast("Couldn't upscale this photo. Check your connection.", 'warn');
}

/** Tells how far the download of a model is, then how far the work. */
const progress = (dialog: Dialog, size: string) => ({
  // The standard value lets load() without a share show the text before the download reports
  // anything.
  load(share = 0) {
    dialog.set(Math.max(0.01, LOADING * share), `Loading the AI model (about ${size})…`);
  },
  work(share: number, text = 'Adding detail…') {
    // Loading has the first tenth, and the work runs from there to 98%: half of it shows 0.1 +
    // 0.88 × 0.5 = 54%. The rest is for encoding and import.
    dialog.set(LOADING + (0.98 - LOADING) * share, text);
  },
});

export async function vUpscaleImageAI(clip: TimelineClip | null, factor: UpscaleFactor): Promise<void> {
  const media = photoOf(clip);
  if (!clip || !media) return;
  try {
    await upscaleWithAi(clip, media, factor, async ({ img }, dialog, signal) => {
      const { load, work } = progress(dialog, '5 MB, one time');
      load();
      await loadUpscaler({ signal, onProgress: load });
      // Hands on the share alone, so the text stays the usual one whatever else is reported.
      return upscalePicture(img, factor, { signal, onProgress: (share) => work(share) });
    });
  } catch (error) {
    if (failureCode(error) !== 'nogpu') {
      reportFailure(error);
      return;
    }
    // The quick version makes 2× even when 4× was asked for, and the toast at its end tells the
    // size that came out.
    showToast('AI upscaling needs graphics acceleration, so the quick version was used.');
    await vUpscaleImageQuick(clip);
  }
}

/** With a model that also runs on the processor. */
export async function vUpscaleImage(clip: TimelineClip | null): Promise<void> {
  const media = photoOf(clip);
  if (!clip || !media) return;
  // Goes by the longer side: 1024×700 still gets the model, 1025×700 the quick way.
  if (Math.max(media.width, media.height) > MOST_SIDE) {
    await vUpscaleImageQuick(clip);
    return;
  }
  try {
    await upscaleWithAi(clip, media, 2, async ({ img }, dialog, signal) => {
      const { load, work } = progress(dialog, '4 MB');
      load();
      await loadPhotoUpscaler({ signal, onProgress: load });
      // Passed as it is, so a text that comes with the share would replace the usual one.
      return enlargePhoto(img, { signal, onProgress: work });
    });
  } catch (error) {
    reportFailure(error);
  }
}
