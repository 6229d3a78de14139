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
  endUndoOffer,
  followLayer,
  IM,
  imRemoveBg,
  imSelNone,
  imUndo,
  isPixelLayer,
  joinLastSteps,
  layerMatrix,
  maskOfPixels,
  type PixelLayer,
  setMask,
  tellGone,
  toastWithUndo,
} from '../../core';
import { imObjSelect } from '../photo/objects';
import { tellAiFailure } from './failure';

/** The place that a photo takes, with its top at the top: one that was taken on its side is turned by quarters. */
function uprightBox({ x, y, w, h, rot }: Pick<DesignLayer, 'x' | 'y' | 'w' | 'h' | 'rot'>) {
  const turns = Math.round((rot ?? 0) / 90);
  const [across, down] = turns % 2 === 0 ? [w, h] : [h, w];
  return {
    ...{ x: x + (w - across) / 2, y: y + (h - down) / 2, w: across, h: down },
    rot: (rot ?? 0) - 90 * turns,
  };
}

/** Where a photo has its sky, if it has one: near the top of its middle, on the page. */
function skyPlace(photo: PixelLayer): [x: number, y: number] {
  const { w, h } = IM.doc!;
  const box = uprightBox(photo);
  const { x, y } = layerMatrix({ ...photo, ...box, flipX: false, flipY: false }).transformPoint({
    x: 0,
    y: Math.max(4, 0.04 * box.h) - box.h / 2,
  });
  return [clamp(x, 4, w - 4), clamp(y, 4, h - 4)];
}

/** Puts a picture right above or below a photo, in the same place and group. Only its upper part may have to be filled. */
function addBeside(
  photo: DesignLayer,
  name: string,
  picture: HTMLCanvasElement,
  isAbove: boolean,
  filled = 1,
): PixelLayer {
  const box = uprightBox(photo);
  const { group } = photo;
  const src = addBitmap(picture);
  const crop = coveringPart(picture, { w: box.w, h: filled * box.h });
  const added = addLayer(
    { type: 'image', name, src, crop, ...box, ...(group && { group }), adj: { ...DEFAULT_ADJ } },
    isAbove,
  );
  const { layers } = IM.doc!;
  layers.pop();
  layers.splice(layers.indexOf(photo) + (isAbove ? 1 : 0), 0, added);
  return added;
}

function paint(title: string, prompt: string, style: string, ratio: number): Promise<HTMLCanvasElement> {
  // What was done so far is only a part of it.
  endUndoOffer();
  const work = async (_: unknown, signal: AbortSignal) =>
    decodeToCanvas(await imAiImage(prompt, style, ratio, signal));
  return withBusy(title, work, { cancellable: true });
}

export async function imReplaceSky(layer: DesignLayer | undefined, prompt: string): Promise<void> {
  if (!isPixelLayer(layer)) {
    showToast('Select a photo first.');
    return;
  }
  const find = followLayer(layer);
  // What was selected before is no sky.
  imSelNone();
  const look = () => imObjSelect(...skyPlace(layer), 'new', layer);
  const couldLook = await withBusy('Finding the sky', look, { after: 300 });
  if (!couldLook) return;
  const { selMask: sky } = IM;
  if (!sky) {
    showToast("Couldn't find a sky in this photo.", 'warn');
    return;
  }
  // Left selected, it would be all that brushes reach.
  imSelNone();
  try {
    const { w, h } = uprightBox(layer);
    const ratio = Math.max(1.4, w / h);
    const picture = await paint('Painting a new sky', prompt, 'wide landscape, high quality', ratio);
    const photo = find();
    if (!photo) {
      tellGone('photo');
      return;
    }
    editDesign(() => {
      // It is stretched over the whole photo, of which a sky is only the upper part.
      const added = addBeside(photo, 'New sky', picture, true, 0.7);
      setMask(added, maskOfPixels(added, sky));
    });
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
    const { w, h } = uprightBox(layer);
    const picture = await paint('Making the new background', prompt, style, w / h);
    const photo = find();
    if (!photo) {
      tellGone('photo');
      return;
    }
    const isNext = isWhole && IM.undo.length === steps;
    editDesign(() => {
      addBeside(photo, 'AI background', picture, false);
    });
    if (isNext) joinLastSteps();
    toastWithUndo('New background added below your photo.');
  } catch (error) {
    // Without a new background, the photo gets its own again.
    if (isWhole && find() && IM.undo.length === steps) imUndo();
    tellAiFailure(error, "Couldn't make the background.");
  }
}
