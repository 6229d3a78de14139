/** Masks: what of a layer shows. A mask is a bitmap of its own, and follows the layer wherever it goes. */
import { hintText, showToast } from '../../../shell';
import { selectedLayers } from '../document';
import { editDesign } from '../history/undo';
import { isPixelLayer, paintLayer } from '../paint/layer-pixels';
import { addBitmap, copyCanvas } from '../pixels/bitmaps';
import { newCanvas } from '../pixels/canvas';
import { maskMatrix, maskSizeFor, WHOLE } from '../render/matrices';
import { imSelNone } from '../select/selection';
import { IM, IMB } from '../state';
import { typeOf } from '../tables/layer-types';
import type { BitmapId, DesignLayer, Fractions, PixelLayer } from '../types';
import { imSetTool } from '../view/header';

/** A new mask for the layer; nothing of it shows where nothing is drawn. */
function newMask(layer: DesignLayer, draw: (context: CanvasRenderingContext2D) => void): BitmapId {
  // What works on the whole page can have a mask all over it, wherever its box was copied or moved to.
  if (typeOf(layer)?.untouchable && IM.doc) Object.assign(layer, { x: 0, y: 0, w: IM.doc.w, h: IM.doc.h });
  const { w, h } = maskSizeFor(layer);
  const canvas = newCanvas(w, h);
  const context = canvas.getContext('2d')!;
  context.fillStyle = '#fff';
  draw(context);
  return addBitmap(canvas);
}

/** Puts another mask in place; what was known of how the old one was made goes with it. */
export function setMask(layer: DesignLayer, mask: BitmapId | null): void {
  Object.assign(layer, { mask, maskRaw: null });
  delete layer.refine;
}

/** Along one side: the part that is taken over, and before and behind it more of its edges. */
function stretched(
  [from, length, whole]: readonly [from: number, length: number, whole: number],
  [to, size, all]: readonly [to: number, size: number, all: number],
) {
  const [start, end] = [from * whole, (from + length) * whole];
  // Between two pixels there would be a seam.
  const [first, last] = [Math.round(to * all), Math.round((to + size) * all)];
  return [
    [start, 1, 0, first],
    [start, end - start, first, last - first],
    [end - 1, 1, last, all - last],
  ] as const;
}

/**
 * Another picture fills the layer's box, and what shows of the box stays the same. `before` is the part that filled it
 * until now: masks lie on whole pictures, also on what is cut off.
 */
export function keepMaskInBox(layer: PixelLayer, before: Fractions = WHOLE): void {
  const mask = IMB.get(layer.mask ?? '');
  const { x, y, w, h } = layer.crop ?? WHOLE;
  if (!mask) return;
  const fitted = newMask(layer, (context) => {
    const { width, height } = context.canvas;
    for (const [sx, sw, dx, dw] of stretched([before.x, before.w, mask.w], [x, w, width])) {
      for (const [sy, sh, dy, dh] of stretched([before.y, before.h, mask.h], [y, h, height])) {
        context.drawImage(mask.cv, sx, sy, sw, sh, dx, dy, dw, dh);
      }
    }
  });
  setMask(layer, fitted);
}

/** All of it shows, until somebody paints on the mask. */
export function addWhiteMask(layer: DesignLayer): void {
  editDesign(() => {
    setMask(
      layer,
      newMask(layer, (context) => context.fillRect(0, 0, context.canvas.width, context.canvas.height)),
    );
    IM.opt.maskEdit = true;
  });
}

/** A mask of which the selected pixels of the page show. */
export function maskOfPixels(layer: DesignLayer, selection: HTMLCanvasElement): BitmapId {
  return newMask(layer, (context) => {
    const { width, height } = context.canvas;
    context.setTransform(maskMatrix(layer, width, height).inverse());
    context.drawImage(selection, 0, 0);
  });
}

/** The selected pixels are what will show of the selected layer. */
export function selectionToMask(): void {
  const { selMask } = IM;
  const [layer] = selectedLayers();
  if (!selMask || !layer) {
    showToast('Select a layer to mask.');
    return;
  }
  editDesign(() => {
    setMask(layer, maskOfPixels(layer, selMask));
  });
  imSelNone();
  tellOfMask();
}

function tellOfMask(): void {
  showToast(hintText('Mask added. Paint on it with the brush (show) and eraser (hide).'));
}

export function addMask(layer: DesignLayer): void {
  if (IM.selMask) {
    selectionToMask();
    return;
  }
  addWhiteMask(layer);
  tellOfMask();
}

export function paintOnMask(): void {
  IM.opt.maskEdit = true;
  imSetTool('brush');
}

export function invertMask(layer: DesignLayer): void {
  const mask = IMB.get(layer.mask ?? '');
  if (!mask) return;
  editDesign(() => {
    const inverted = copyCanvas(mask.cv);
    const context = inverted.getContext('2d')!;
    context.globalCompositeOperation = 'xor';
    context.fillStyle = '#fff';
    context.fillRect(0, 0, inverted.width, inverted.height);
    setMask(layer, addBitmap(inverted));
  });
}

/** Hidden pixels of a photo or drawing go for good, and the mask with them. */
export function applyLayerMask(layer: DesignLayer): void {
  const mask = IMB.get(layer.mask ?? '');
  if (!mask || !isPixelLayer(layer)) return;
  editDesign(() => {
    const painting = paintLayer(layer);
    if (!painting) return false;
    const { w, h } = IMB.get(layer.src)!;
    painting.drawPixels({ x: 0, y: 0, w, h }, (context) => {
      context.globalCompositeOperation = 'destination-in';
      context.drawImage(mask.cv, 0, 0, w, h);
    });
    painting.end();
    setMask(layer, null);
    IM.opt.maskEdit = false;
    return true;
  });
}

export function removeMask(layer: DesignLayer): void {
  editDesign(() => {
    setMask(layer, null);
    IM.opt.maskEdit = false;
  });
}
