/** Photos with more pixels, and detail that fits. */
import { loadUpscaler, type UpscaleFactor, upscalePicture } from '../../../models';
import { failureCode, isCancel, showToast } from '../../../shell';
import { afterPageResize } from '../commands/resize';
import { allLayers } from '../document';
import { scaleLengths } from '../fields';
import { editDesign, toastWithUndo } from '../history/undo';
import { isPixelLayer } from '../paint/layer-pixels';
import { addBitmap } from '../pixels/bitmaps';
import { newCanvas } from '../pixels/canvas';
import { IMB } from '../state';
import type { DesignDocument, DesignLayer, PixelLayer } from '../types';
import { loading, workOnPhoto } from './work';

/**
 * Longest side of a photo that may be enlarged, by factor. Both limits lead to the same largest
 * result: 2 × 2048 and 4 × 1024 are 4096 pixels.
 */
const MOST_SIDE: Readonly<Record<UpscaleFactor, number>> = { 2: 2048, 4: 1024 };
/** A box that misses the page's edge by less still covers it. */
const NEARLY = 2;

/** Whether the photo is all there is: then the page grows with it. */
function isWholeDesign(photo: PixelLayer, doc: DesignDocument): boolean {
  // On a page of 2000 × 1000, a photo of 1998 × 1002 still counts as covering it; one that is 3
  // units narrower doesn't.
  const covers = Math.abs(photo.w - doc.w) <= NEARLY && Math.abs(photo.h - doc.h) <= NEARLY;
  return covers && !photo.rot && allLayers(doc).length === 1;
}

/**
 * Serves both ways of enlarging: it copies the model's result at its own size, or stretches the
 * old pixels when the model can't run.
 */
function drawnLarge(picture: CanvasImageSource, w: number, h: number): HTMLCanvasElement {
  const canvas = newCanvas(w, h);
  const context = canvas.getContext('2d')!;
  context.imageSmoothingQuality = 'high';
  context.drawImage(picture, 0, 0, canvas.width, canvas.height);
  return canvas;
}

export async function imUpscale(layer: DesignLayer | undefined, factor: UpscaleFactor): Promise<void> {
  if (!isPixelLayer(layer)) {
    showToast('Select a photo first.');
    return;
  }
  // Refuses large photos before anything is downloaded. Pixels that aren't there yet pass, as
  // their size is unknown until the work below has waited for them.
  const pixels = IMB.get(layer.src);
  const most = MOST_SIDE[factor];
  if (pixels && Math.max(pixels.w, pixels.h) > most) {
    showToast(`This photo is already large. AI ${factor}× works on photos up to ${most} pixels wide.`);
    return;
  }
  // Set to false inside the work when it falls back to plain stretching, and read for the message
  // at the end.
  let hasDetail = true;
  try {
    const found = await workOnPhoto(layer, `Upscaling ${factor}× with AI`, async ({ cv }, dialog, signal) => {
      try {
        await loadUpscaler(loading(dialog, signal, 0.2, 'Loading the AI model (about 5 MB, one time)…'));
        dialog.set(0.2, 'Adding detail…');
        // The download had the first fifth of the bar, so half of the upscaling shows as 0.6.
        const onProgress = (share: number) => dialog.set(0.2 + 0.8 * share);
        const large = await upscalePicture(cv, factor, { signal, onProgress });
        const canvas = drawnLarge(large, large.width, large.height);
        large.close();
        return canvas;
      } catch (error) {
        // A missing GPU is the one failure with a substitute. Others, cancelling included, go on
        // to the outer handler.
        if (failureCode(error) !== 'nogpu') throw error;
        hasDetail = false;
        return drawnLarge(cv, factor * cv.width, factor * cv.height);
      }
    });
    if (!found) return;
    const { photo, result } = found;
    let hasGrown = false;
    editDesign((doc) => {
      // Has to be decided before the page changes size, because it compares the photo with the
      // page as it was.
      hasGrown = isWholeDesign(photo, doc);
      photo.src = addBitmap(result);
      // In a design with more in it, the photo keeps its box and merely has more pixels within it.
      if (!hasGrown) return;
      // The page grows by the same factor as the pixels: 1000 × 800 becomes 2000 × 1600 at 2×. The
      // photo is set to exactly that box, which also removes a small gap at the edge, and its
      // other lengths are scaled to match.
      const [w, h] = [Math.round(doc.w * factor), Math.round(doc.h * factor)];
      Object.assign(doc, { w, h });
      Object.assign(photo, { x: 0, y: 0, w, h });
      scaleLengths(photo, factor);
    });
    if (hasGrown) afterPageResize();
    const size = `${result.width} × ${result.height}`;
    toastWithUndo(
      hasDetail
        ? `Upscaled to ${size}.`
        : `Enlarged to ${size}, without new detail: AI upscaling needs graphics acceleration.`,
    );
  } catch (error) {
    if (!isCancel(error)) showToast("Couldn't upscale this photo.", 'warn');
  }
}
