/** A new sky over a photo, and a new background behind what it shows. */
import { clamp, imAiImage, showToast, withBusy } from '../../../shell';
import {
  addBitmap,
  addLayer,
  coveringPart,
  DEFAULT_ADJ,
  type DesignLayer,
  decodeToCanvas,
  editDesign,
  followLayer,
  IM,
  imRemoveBg,
  imSelNone,
  imUndo,
  isPixelLayer,
  layerMatrix,
  maskOfPixels,
  type PixelLayer,
  setMask,
  toastWithUndo,
} from '../../core';
import { imObjSelect } from '../photo/objects';
import { tellAiFailure } from './failure';

/** Where a photo has its sky, if it has one: near the top of its middle, on the page. */
function skyPlace(photo: PixelLayer): [x: number, y: number] {
  const { w, h } = IM.doc!;
  const { x, y } = layerMatrix({ ...photo, flipX: false, flipY: false }).transformPoint({
    x: 0,
    y: Math.max(4, 0.04 * photo.h) - photo.h / 2,
  });
  return [clamp(x, 4, w - 4), clamp(y, 4, h - 4)];
}

/** Puts a picture right above or below a photo, in the same place. It fills a box of that shape. */
function addBeside(
  photo: DesignLayer,
  name: string,
  picture: HTMLCanvasElement,
  isAbove: boolean,
  shape: { w: number; h: number },
): PixelLayer {
  const { x, y, w, h, rot } = photo;
  const src = addBitmap(picture);
  const crop = coveringPart(picture, shape);
  const added = addLayer({ type: 'image', name, src, crop, x, y, w, h, rot, adj: { ...DEFAULT_ADJ } }, isAbove);
  const { layers } = IM.doc!;
  layers.pop();
  layers.splice(layers.indexOf(photo) + (isAbove ? 1 : 0), 0, added);
  return added;
}

const paint = (title: string, prompt: string, style: string, ratio: number) =>
  withBusy(title, async (_, signal) => decodeToCanvas(await imAiImage(prompt, style, ratio, signal)), {
    cancellable: true,
  });

const tellGone = () => showToast('That photo has gone meanwhile, so nothing was changed.', 'warn');

export async function imReplaceSky(layer: DesignLayer | undefined, prompt: string): Promise<void> {
  if (!isPixelLayer(layer)) {
    showToast('Select a photo first.');
    return;
  }
  const find = followLayer(layer);
  // What was selected before is no sky.
  imSelNone();
  const couldLook = await withBusy('Finding the sky', () => imObjSelect(...skyPlace(layer)), { after: 300 });
  if (!couldLook) return;
  const { selMask: sky } = IM;
  if (!sky) {
    showToast("Couldn't find a sky in this photo.", 'warn');
    return;
  }
  try {
    const ratio = Math.max(1.4, layer.w / layer.h);
    const picture = await paint('Painting a new sky', prompt, 'wide landscape, high quality', ratio);
    const photo = find();
    if (!photo) {
      tellGone();
      return;
    }
    editDesign(() => {
      // It is stretched over the whole photo, of which a sky is only the upper part.
      const added = addBeside(photo, 'New sky', picture, true, { w: photo.w, h: 0.7 * photo.h });
      setMask(added, maskOfPixels(added, sky));
    });
    imSelNone();
    toastWithUndo('New sky added on its own layer. Paint its mask to fix any edge.');
  } catch (error) {
    tellAiFailure(error, "Couldn't make the sky.");
  }
}

export async function imNewBackground(layer: DesignLayer | undefined, prompt: string): Promise<void> {
  if (!isPixelLayer(layer)) {
    showToast('Select a photo first.');
    return;
  }
  const find = followLayer(layer);
  const isWhole = !layer.mask;
  if (isWhole) await imRemoveBg(layer);
  if (!find()?.mask) return;
  const steps = IM.undo.length;
  try {
    const style = 'background scene, no people, photo, high quality';
    const picture = await paint('Making the new background', prompt, style, layer.w / layer.h);
    const photo = find();
    if (!photo) {
      tellGone();
      return;
    }
    editDesign(() => {
      addBeside(photo, 'AI background', picture, false, photo);
    });
    toastWithUndo('New background added below your photo.');
  } catch (error) {
    // Without a new background, the photo gets its own again.
    if (isWhole && find() && IM.undo.length === steps) imUndo();
    tellAiFailure(error, "Couldn't make the background.");
  }
}
