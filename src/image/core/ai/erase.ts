/** The magic eraser: what is painted over goes, and what may have been behind it is filled in. */
import { fillIn, loadEraser } from '../../../models';
import { clamp, isCancel, showToast } from '../../../shell';
import { type Box, boxThrough } from '../geometry';
import { editDesign } from '../history/undo';
import { imHealLayer } from '../paint/heal-tool';
import { firstPixelLayer, paintLayer, pixelsIn } from '../paint/layer-pixels';
import { type PageMark, pressMark } from '../paint/mark';
import { newCanvas } from '../pixels/canvas';
import { imSrcMat } from '../render/matrices';
import { alphaBounds } from '../select/selection';
import { IM, IMB } from '../state';
import type { Gesture, StagePoint } from '../tables/tools';
import type { PixelLayer } from '../types';
import { type Dialog, loading, workOnPhoto } from './work';

/** What the model sees: the marked place with as much around it, and no less than its own size. */
const AROUND = 2.2;
const LEAST_SIDE = 512;
const BLUR_REACH = 3;

/** What is to go from a picture, in the picture's pixels. */
interface Hole {
  readonly box: Box;
  draw(context: CanvasRenderingContext2D): void;
  /** How far its edge is softened. */
  readonly soft?: number;
}

/** New pixels for a part of a picture, and how much of each counts. */
interface Patch {
  readonly box: Box;
  readonly filled: HTMLCanvasElement;
  readonly share: HTMLCanvasElement;
}

function partAround({ x, y, w, h }: Box, { width, height }: HTMLCanvasElement): Box {
  const side = Math.min(Math.max(width, height), Math.max(LEAST_SIDE, Math.round(AROUND * Math.max(w, h))));
  const start = (middle: number, length: number) =>
    Math.round(clamp(middle - side / 2, 0, Math.max(0, length - side)));
  return {
    x: start(x + w / 2, width),
    y: start(y + h / 2, height),
    w: Math.min(side, width),
    h: Math.min(side, height),
  };
}

/** The hole as it lies in a part of the picture. Blurring has to know how it goes on beyond the edge. */
function holeIn(part: Box, hole: Hole, softer = 0): HTMLCanvasElement {
  const soft = Math.hypot(hole.soft ?? 0, softer);
  const room = Math.ceil(BLUR_REACH * soft);
  const sharp = newCanvas(part.w + 2 * room, part.h + 2 * room);
  const context = sharp.getContext('2d')!;
  context.translate(room - part.x, room - part.y);
  hole.draw(context);
  const canvas = newCanvas(part.w, part.h);
  const own = canvas.getContext('2d')!;
  if (soft > 0) own.filter = `blur(${soft}px)`;
  own.drawImage(sharp, -room, -room);
  return canvas;
}

async function patchFor(
  picture: HTMLCanvasElement,
  hole: Hole,
  dialog?: Partial<Dialog>,
  signal?: AbortSignal,
): Promise<Patch> {
  const own: Dialog = { set: (fraction, status) => dialog?.set?.(fraction, status) };
  await loadEraser(loading(own, signal, 0.77, 'Loading the AI eraser (about 200 MB, one time)…'));
  own.set(0.8, 'Removing…');
  const box = partAround(hole.box, picture);
  const part = newCanvas(box.w, box.h);
  part.getContext('2d')!.drawImage(picture, -box.x, -box.y);
  const square = await fillIn(part, holeIn(box, hole), { signal });
  const share = holeIn(box, hole, Math.max(1, Math.max(box.w, box.h) / 400));
  const filled = newCanvas(box.w, box.h);
  const context = filled.getContext('2d')!;
  context.imageSmoothingQuality = 'high';
  context.drawImage(square, 0, 0, box.w, box.h);
  square.close();
  context.globalCompositeOperation = 'destination-in';
  context.drawImage(share, 0, 0);
  return { box, filled, share };
}

/** Takes the place of what was there, where that was opaque and the new is not, too. */
function drawPatch(context: CanvasRenderingContext2D, { box, filled, share }: Patch): void {
  context.save();
  context.globalCompositeOperation = 'destination-out';
  context.drawImage(share, box.x, box.y);
  context.globalCompositeOperation = 'lighter';
  context.drawImage(filled, box.x, box.y);
  context.restore();
}

/** Draws into the picture. False when the mask, which has its size, marks nothing. */
export async function imInpaintAI(
  picture: HTMLCanvasElement,
  mask: HTMLCanvasElement,
  dialog?: Partial<Dialog>,
): Promise<boolean> {
  const box = alphaBounds(mask);
  if (!box) return false;
  const hole: Hole = { box, draw: (context) => context.drawImage(mask, 0, 0) };
  drawPatch(picture.getContext('2d')!, await patchFor(picture, hole, dialog));
  return true;
}

async function eraseMarked(layer: PixelLayer, mark: PageMark): Promise<void> {
  const toPixels = imSrcMat(layer).inverse();
  const pixels = IMB.get(layer.src);
  const box = pixels && pixelsIn(boxThrough(toPixels, mark.box), pixels);
  if (!box) return;
  const hole: Hole = {
    box,
    soft: Math.max(1, 0.08 * IM.brush.size),
    draw(context) {
      context.setTransform(context.getTransform().multiply(toPixels));
      mark.draw(context);
    },
  };
  try {
    const found = await workOnPhoto(layer, 'Magic eraser', ({ cv }, dialog, signal) =>
      patchFor(cv, hole, dialog, signal),
    );
    if (!found) return;
    const { photo, result } = found;
    editDesign(() => {
      const painting = paintLayer(photo);
      painting?.drawPixels(result.box, (context) => drawPatch(context, result));
      painting?.end();
      return painting !== null;
    });
  } catch (error) {
    if (isCancel(error)) return;
    showToast('The AI eraser could not load, so spot healing was used instead.');
    await imHealLayer(layer, mark);
  }
}

export function pressMagicEraser(from: StagePoint): Gesture | null {
  const layer = firstPixelLayer();
  if (!layer) {
    showToast('Select a photo to erase from.');
    return null;
  }
  return pressMark(from, (mark) => eraseMarked(layer, mark));
}
