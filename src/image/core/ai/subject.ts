/** Finding what a picture shows, to cut it out, to blur what lies behind it, or to select it. */
import { findSubject, loadCutout } from '../../../models';
import { isCancel, showToast, withProgress } from '../../../shell';
import { DEFAULT_ADJ } from '../content/photo';
import { followPage } from '../document';
import { editDesign, toastWithUndo } from '../history/undo';
import { newId } from '../ids';
import { setMask } from '../masks/mask-commands';
import { isPixelLayer } from '../paint/layer-pixels';
import { addBitmap } from '../pixels/bitmaps';
import { newCanvas } from '../pixels/canvas';
import { imSetSel, pageArea } from '../select/selection';
import { IM } from '../state';
import type { DesignLayer, PixelLayer } from '../types';
import { imSetTool } from '../view/header';
import { type Dialog, loading, smallPage, workOnPhoto } from './work';

/**
 * Replaces any blur the photo already has, in the copy that serves as its background.
 */
const BACKGROUND_BLUR = 35;

/**
 * Loads the model and then runs it on the picture. Loading moves the bar up to 0.82, where it
 * stays during the search, which reports no progress. The caller owns the bitmap that comes back
 * and has to close it.
 */
async function subjectOf(
  picture: HTMLCanvasElement,
  dialog: Dialog,
  signal: AbortSignal,
): Promise<ImageBitmap> {
  await loadCutout(loading(dialog, signal, 0.82, 'Loading the AI model (about 180 MB, one time)…'));
  dialog.set(0.82, 'Finding the subject…');
  return findSubject(picture, { signal });
}

/**
 * Brings the model's answer to the size asked for and closes the bitmap, so the caller must not
 * use it again.
 */
function stretched(picture: ImageBitmap, w: number, h: number): HTMLCanvasElement {
  const canvas = newCanvas(w, h);
  const context = canvas.getContext('2d')!;
  context.imageSmoothingQuality = 'high';
  context.drawImage(picture, 0, 0, w, h);
  picture.close();
  return canvas;
}

/** A canvas of the same size, as opaque as it is sure that the subject is there. */
export async function imSubjectMask(
  picture: HTMLCanvasElement,
  onProgress?: (fraction: number) => void,
): Promise<HTMLCanvasElement> {
  await loadCutout({ onProgress });
  return stretched(await findSubject(picture), picture.width, picture.height);
}

/** A copy right below the photo, blurred and whole. */
function blurredCopy(photo: PixelLayer): PixelLayer {
  // The deep clone keeps later edits of one layer from reaching nested values of the other. A new
  // id tells the two apart, and clearing the masks leaves the background uncut.
  return {
    ...structuredClone(photo),
    id: newId('l'),
    name: `${photo.name} (background)`,
    adj: { ...DEFAULT_ADJ, ...photo.adj, blur: BACKGROUND_BLUR },
    mask: null,
    maskRaw: null,
    refine: undefined,
  };
}

export async function removeBackground(
  layer: DesignLayer | undefined,
  mode: 'mask' | 'blur' = 'mask',
): Promise<void> {
  if (!isPixelLayer(layer)) {
    showToast('Select a photo first.');
    return;
  }
  // The design stays untouched until the mask is ready, so cancelling or a failed download leaves
  // nothing to take back.
  try {
    const found = await workOnPhoto(layer, 'Removing the background', async ({ cv, w, h }, dialog, signal) =>
      stretched(await subjectOf(cv, dialog, signal), w, h),
    );
    // The user has already been told that the photo is gone.
    if (!found) return;
    const { photo, result } = found;
    // Both changes belong to one edit. Inserting at the photo's own index puts the copy below it:
    // with the photo at index 2, the copy takes 2 and the photo moves to 3, where the mask then
    // cuts it out.
    editDesign(({ layers }) => {
      if (mode === 'blur') layers.splice(layers.indexOf(photo), 0, blurredCopy(photo));
      setMask(photo, addBitmap(result));
    });
    toastWithUndo(
      mode === 'blur'
        ? 'Background blurred. The person stays sharp.'
        : 'Background removed. Fix any edge with the brush and eraser on the mask.',
    );
  } catch (error) {
    if (isCancel(error)) return;
    showToast("Couldn't load the background remover. Check your connection and try again.", 'warn');
  }
}

/** Selects the pixels of what the page shows. */
export async function imSelectSubject(): Promise<void> {
  const { doc } = IM;
  if (!doc) return;
  // Remembers the page before the wait, since a selection found on one page means nothing on
  // another.
  const isSamePage = followPage();
  const { w, h } = doc;
  try {
    const found = await withProgress('Finding the subject', async (dialog, signal) => {
      return subjectOf(await smallPage(doc), dialog, signal);
    });
    // The bitmap holds memory outside the normal heap, so it is closed on this early way out, too.
    if (!isSamePage()) {
      found.close();
      return;
    }
    imSetTool('select');
    // The model saw a reduced page, so its answer is stretched back: for a page of 4096 × 2048 it
    // got 1024 × 512, and the selection covers the full size again.
    imSetSel(
      pageArea({ x: 0, y: 0, w, h }, (context) => {
        context.imageSmoothingQuality = 'high';
        context.drawImage(found, 0, 0, w, h);
      }),
    );
    found.close();
    showToast('Subject selected.');
  } catch (error) {
    if (isCancel(error)) return;
    showToast("Couldn't load the AI model. Check your connection and try again.", 'warn');
  }
}
