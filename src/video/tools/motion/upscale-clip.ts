/** Clips with more pixels. */
import { loadUpscaler, upscalePicture } from '../../../models';
import {
  failureCode,
  isCancel,
  type ProgressModal,
  showToast,
  withProgress,
  yieldToEventLoop,
} from '../../../shell';
import {
  evenSide,
  type FrameImage,
  type MediaRecord,
  pictureRate,
  type TimelineClip,
  UNDO_ACTION,
  vPause,
} from '../../core';
import { QuickEnlarger } from './enlarge';
import { evenPictures } from './even-pictures';
import { checkMotionClip, makeFilm, replaceClipMedia } from './film';

const QUICK_MAX_SECONDS = 60;
const LONGEST_SIDE = 3840;
/** Less isn't worth the work. */
const LEAST_FACTOR = 1.2;
const SHARPNESS = 0.8;
const [LEAST_RATE, MOST_RATE] = [10, 60];
/**
 * Taken off before rounding up, in pictures. Otherwise 4.001 s at 30 a second, which is 120.03,
 * would ask for a 121st picture because of a tiny rest.
 */
const ROUNDING = 0.1;

/**
 * What largerFilm needs from either way of enlarging: enlarge() must have painted the canvas by
 * the time its promise resolves, for it is emitted right after.
 */
interface Enlarger {
  readonly canvas: OffscreenCanvas;
  enlarge(picture: FrameImage): Promise<void>;
}

interface Enlarging {
  clip: TimelineClip;
  media: MediaRecord;
  /** Without the extension. */
  name: string;
  enlarger: Enlarger;
  signal: AbortSignal;
  dialog: Omit<ProgressModal, 'close'>;
}

async function largerFilm({ clip, media, name, enlarger, signal, dialog }: Enlarging): Promise<MediaRecord> {
  // A rate within 10 to 60 is kept, so 24 stays 24, while 120 becomes 60 and 5 becomes 10.
  const fps = Math.min(MOST_RATE, Math.max(LEAST_RATE, await pictureRate(media, clip.in)));
  // No shorter than the clip, so that all that follows it stays in its place.
  const frames = Math.max(1, Math.ceil((clip.out - clip.in) * fps - ROUNDING));
  // The clip goes along as soundOf, unlike in slow motion: the length doesn't change here, so its
  // sound still fits.
  return makeFilm({ name, canvas: enlarger.canvas, fps, frames, soundOf: clip, signal }, async (emit) => {
    let written = 0;
    for await (const picture of evenPictures(clip, fps, frames)) {
      signal.throwIfAborted();
      // A repeated picture is still on the canvas from the time before, so it is emitted again
      // without enlarging. Skipping emit() as well would make the film too short.
      if (!picture.again) await enlarger.enlarge(picture);
      await emit();
      // Held at 99%, since makeFilm still has to finish the file after the last picture.
      const share = Math.min(0.99, ++written / frames);
      dialog.set(share, `${Math.round(100 * share)}%`);
      await yieldToEventLoop();
    }
  });
}

function tellDone(clip: TimelineClip | null, how: string, { width, height }: MediaRecord): void {
  // Without a clip nothing was replaced, so nothing is told.
  if (clip) showToast(`${how} to ${width}×${height}`, '', UNDO_ACTION);
}

function reportFailure(error: unknown): void {
  if (!isCancel(error)) showToast("Couldn't upscale this clip.", 'warn');
}

export async function vUpscale(clip: TimelineClip | null): Promise<void> {
  const media = checkMotionClip(clip, QUICK_MAX_SECONDS);
  if (!clip || !media) return;
  // Twice the size, or as much as fits into 3840: 1920 gives 2, 3000 gives 1.28, and 3500 gives
  // about 1.1, which is turned away below.
  const factor = Math.min(2, LONGEST_SIDE / Math.max(media.width, media.height));
  if (factor < LEAST_FACTOR) {
    showToast('This video is already 4K or close to it.');
    return;
  }
  // Comes after the checks, so playing goes on when nothing is made.
  vPause();
  try {
    const film = await withProgress('Upscaling', async (dialog, signal) => {
      const [width, height] = [evenSide(media.width * factor), evenSide(media.height * factor)];
      const enlarger = new QuickEnlarger(width, height, SHARPNESS);
      // An upright 1080×1920 becomes 2160×3840 and is called 4K by its height; 1280×720 becomes
      // 2560×1440 and is called 1440p.
      const size = height >= 2160 || width >= LONGEST_SIDE ? '4K' : `${height}p`;
      const name = `${media.name} ${size}`;
      // The enlarger owns the canvas that the film is made from, so it may close only when the
      // film has settled, well or badly.
      return largerFilm({ clip, media, name, enlarger, signal, dialog }).finally(() => enlarger.close());
    });
    tellDone(replaceClipMedia(clip, film), 'Upscaled', film);
  } catch (error) {
    reportFailure(error);
  }
}

export async function vUpscaleAI(clip: TimelineClip | null): Promise<void> {
  const media = checkMotionClip(clip);
  if (!clip || !media) return;
  vPause();
  // One canvas serves all pictures of the film, and makeFilm is given this same one.
  const canvas = new OffscreenCanvas(2 * media.width, 2 * media.height);
  const pen = canvas.getContext('2d', { alpha: false })!;
  try {
    const film = await withProgress('Upscaling with AI', async (dialog, signal) => {
      // Takes no share, so the bar stays at 1% during the download and starts to move with the
      // first picture.
      const load = () => dialog.set(0.01, 'Loading the AI model (about 5 MB, one time)…');
      load();
      await loadUpscaler({ signal, onProgress: load });
      const enlarger: Enlarger = {
        canvas,
        async enlarge({ img }) {
          const large = await upscalePicture(img, 2, { signal });
          // Stretched to the whole canvas, so the film keeps one size even if a decoded picture
          // differs from what the media record says.
          pen.drawImage(large, 0, 0, canvas.width, canvas.height);
          // Frees the bitmap now. Left to the garbage collector, those of a long clip could pile
          // up.
          large.close();
        },
      };
      const name = `${media.name} ${canvas.height}p AI`;
      return largerFilm({ clip, media, name, enlarger, signal, dialog });
    });
    tellDone(replaceClipMedia(clip, film), 'Upscaled with AI', film);
  } catch (error) {
    // Only a missing graphics card leads on to the quick version, which checks the clip anew and
    // has a limit of 60 s. After a cancel nothing more may start.
    if (failureCode(error) !== 'nogpu') {
      reportFailure(error);
      return;
    }
    showToast('AI upscaling needs graphics acceleration, so the quick version was used.');
    await vUpscale(clip);
  }
}
