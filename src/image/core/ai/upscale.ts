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

const MOST_SIDE: Readonly<Record<UpscaleFactor, number>> = { 2: 2048, 4: 1024 };
/** A box that misses the page's edge by less still covers it. */
const NEARLY = 2;

/** Whether the photo is all there is: then the page grows with it. */
function isWholeDesign(photo: PixelLayer, doc: DesignDocument): boolean {
  const covers = Math.abs(photo.w - doc.w) <= NEARLY && Math.abs(photo.h - doc.h) <= NEARLY;
  return covers && !photo.rot && allLayers(doc).length === 1;
}

export async function imUpscale(layer: DesignLayer | undefined, factor: UpscaleFactor): Promise<void> {
  if (!isPixelLayer(layer)) {
    showToast('Select a photo first.');
    return;
  }
  const pixels = IMB.get(layer.src);
  const most = MOST_SIDE[factor];
  if (pixels && Math.max(pixels.w, pixels.h) > most) {
    showToast(`This photo is already large. AI ${factor}× works on photos up to ${most} pixels wide.`);
    return;
  }
  try {
    const found = await workOnPhoto(layer, `Upscaling ${factor}× with AI`, async ({ cv }, dialog, signal) => {
      await loadUpscaler(loading(dialog, signal, 0.2, 'Loading the AI model (about 5 MB, one time)…'));
      dialog.set(0.2, 'Adding detail…');
      const onProgress = (share: number) => dialog.set(0.2 + 0.8 * share);
      const large = await upscalePicture(cv, factor, { signal, onProgress });
      const canvas = newCanvas(large.width, large.height);
      canvas.getContext('2d')!.drawImage(large, 0, 0);
      large.close();
      return canvas;
    });
    if (!found) return;
    const { photo, result } = found;
    let hasGrown = false;
    editDesign((doc) => {
      hasGrown = isWholeDesign(photo, doc);
      photo.src = addBitmap(result);
      if (!hasGrown) return;
      const [w, h] = [Math.round(doc.w * factor), Math.round(doc.h * factor)];
      Object.assign(doc, { w, h });
      Object.assign(photo, { x: 0, y: 0, w, h });
      scaleLengths(photo, factor);
    });
    if (hasGrown) afterPageResize();
    toastWithUndo(`Upscaled to ${result.width} × ${result.height}.`);
  } catch (error) {
    if (isCancel(error)) return;
    showToast(
      failureCode(error) === 'nogpu'
        ? 'AI upscaling needs graphics acceleration, which this browser does not have.'
        : "Couldn't upscale this photo.",
      'warn',
    );
  }
}
