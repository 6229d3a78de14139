/** What can be done with the selected pixels. */
import { showToast } from '../../../shell';
import { DEFAULT_ADJ } from '../content/photo';
import { addLayer } from '../document';
import type { Box } from '../geometry';
import { editDesign } from '../history/undo';
import { addFill } from '../paint/fill-tools';
import { firstPixelLayer, paintLayer } from '../paint/layer-pixels';
import { addBitmap } from '../pixels/bitmaps';
import { newCanvas } from '../pixels/canvas';
import { cropPage } from '../pointer/crop';
import { imRender } from '../render/document';
import { IM } from '../state';
import type { Drawable, PixelLayer } from '../types';
import { imSetTool } from '../view/header';
import { alphaBounds, imSelNone } from './selection';

/** Takes the selected pixels out of a layer. False when there is nothing to draw on yet. */
function erase(layer: PixelLayer, selection: HTMLCanvasElement, box: Box): boolean {
  // Without a painting the optional calls below do nothing, and the null check turns that into the
  // answer false.
  const painting = paintLayer(layer);
  painting?.draw(box, (context) => {
    // What remains of each pixel is what the selection's alpha leaves over, so a soft edge of
    // alpha 128 takes away about half.
    context.globalCompositeOperation = 'destination-out';
    context.drawImage(selection, 0, 0);
  });
  painting?.end();
  return painting !== null;
}

/**
 * The selection stays in place afterwards, unlike in imSelToLayer, so the emptied area can still
 * be filled or inverted.
 */
export function imSelDelete(): void {
  const { selMask } = IM;
  const box = selMask && alphaBounds(selMask);
  if (!box) return;
  const layer = firstPixelLayer();
  if (layer) editDesign(() => erase(layer, selMask, box));
  else showToast('Select a photo or drawing first.');
}

/** The layer by itself, or the whole page without one. */
function sourceOf(page: Drawable, layer: PixelLayer | null): Drawable {
  if (!layer) return page;
  // The reset works on a copy, so a layer at opacity 0.4 is drawn at full strength while the
  // design keeps its own values.
  return { ...page, bg: null, layers: [{ ...layer, opacity: 1, blend: 'source-over', hidden: false }] };
}

/** Makes a layer of the selected pixels, and takes them out of their own layer with `cut`. */
export function imSelToLayer(cut: boolean): void {
  const { selMask } = IM;
  const box = selMask && alphaBounds(selMask);
  if (!box) return;
  const isDone = editDesign((doc) => {
    const layer = firstPixelLayer();
    const part = newCanvas(box.w, box.h);
    const context = part.getContext('2d')!;
    // Page and mask can then both be drawn in page coordinates: with a box at 300, 200 the mask's
    // pixel 310, 205 lands at 10, 5.
    context.translate(-box.x, -box.y);
    context.save();
    imRender(context, sourceOf(doc, layer), { full: true });
    context.restore();
    // This must come after the rendering, as it keeps what is already drawn only where the mask is
    // opaque.
    context.globalCompositeOperation = 'destination-in';
    context.drawImage(selMask, 0, 0);
    // The pixels are in `part` by now. Erasing them any sooner would leave nothing to copy.
    if (cut && layer && !erase(layer, selMask, box)) return false;
    const name = layer ? `${layer.name} (part)` : 'Selection';
    const added = addLayer({ type: 'image', name, src: addBitmap(part), ...box, adj: { ...DEFAULT_ADJ } });
    // addLayer has put the new layer last, and it moves to just above its source: from A, B, C
    // with source A comes A, new, B, C.
    if (layer) {
      doc.layers.pop();
      doc.layers.splice(doc.layers.indexOf(layer) + 1, 0, added);
    }
    return true;
  });
  if (!isDone) return;
  imSelNone();
  imSetTool('move');
}

export function fillSelection(): void {
  if (IM.selMask) addFill(IM.selMask);
}

export function cropToSelection(): void {
  const box = IM.selMask && alphaBounds(IM.selMask);
  if (!box) return;
  // The box has been measured by now, which matters because this drops the mask. The mask has the
  // old page's size and would not fit the cropped one.
  imSelNone();
  cropPage(box);
}
