/** Drawing on the pixels and masks of layers, in page coordinates. */
import { DEFAULT_ADJ } from '../content/photo';
import { addLayer, layerById, selectedLayers } from '../document';
import { type Box, boxThrough } from '../geometry';
import { addBitmap, paintBitmap } from '../pixels/bitmaps';
import { newCanvas } from '../pixels/canvas';
import { imSrcMat, maskMatrix } from '../render/matrices';
import { IM, IMB } from '../state';
import type { BitmapId, DesignLayer, LayerId, PixelLayer } from '../types';

export function isPixelLayer(layer: DesignLayer | undefined): layer is PixelLayer {
  return layer?.type === 'image' || layer?.type === 'raster';
}

export function pixelLayerById(id: LayerId): PixelLayer | null {
  const layer = layerById(id);
  return isPixelLayer(layer) ? layer : null;
}

/** The first selected layer, if it is a photo or a drawing. */
export function firstPixelLayer(): PixelLayer | null {
  const [first] = selectedLayers();
  return isPixelLayer(first) ? first : null;
}

/** Puts a drawing of the page's size on top. Takes no undo step. */
export function addDrawing(name: string, draw?: (context: CanvasRenderingContext2D) => void): PixelLayer {
  const { w, h } = IM.doc!;
  const canvas = newCanvas(w, h);
  draw?.(canvas.getContext('2d')!);
  const src = addBitmap(canvas);
  return addLayer({ type: 'raster', name, src, x: 0, y: 0, w, h, adj: { ...DEFAULT_ADJ } });
}

/** Whole pixels of a bitmap, one more on each side for soft edges; none outside of it. */
export function pixelsIn({ x, y, w, h }: Box, size: { w: number; h: number }): Box | null {
  const [left, top] = [Math.max(0, Math.floor(x) - 1), Math.max(0, Math.floor(y) - 1)];
  const [right, bottom] = [Math.min(size.w, Math.ceil(x + w) + 1), Math.min(size.h, Math.ceil(y + h) + 1)];
  return right > left && bottom > top ? { x: left, y: top, w: right - left, h: bottom - top } : null;
}

export interface LayerPainting {
  /** From the page to the pixels. */
  readonly toPixels: DOMMatrixReadOnly;
  /** Draws within a box of the page, in page coordinates. */
  draw(box: Box, draw: (context: CanvasRenderingContext2D) => void): void;
  /** The same, in the bitmap's own pixels. */
  drawPixels(box: Box, draw: (context: CanvasRenderingContext2D, box: Box) => void): void;
  end(): void;
}

function paintOn(
  before: BitmapId,
  toPage: DOMMatrixReadOnly,
  use: (id: BitmapId) => void,
): LayerPainting | null {
  const painting = paintBitmap(before);
  if (!painting) return null;
  use(painting.id);
  const { w, h } = IMB.get(painting.id)!;
  const toPixels = toPage.inverse();
  const drawPixels: LayerPainting['drawPixels'] = (box, draw) => {
    const pixels = pixelsIn(box, { w, h });
    if (pixels) painting.draw(pixels, (context) => draw(context, pixels));
  };
  return {
    toPixels,
    drawPixels,
    draw(box, draw) {
      drawPixels(boxThrough(toPixels, box), (context) => {
        context.setTransform(toPixels);
        draw(context);
      });
    },
    end: () => painting.end(),
  };
}

/** The layer gets new pixels to draw on. None while its picture is still on its way. */
export function paintLayer(layer: PixelLayer): LayerPainting | null {
  return paintOn(layer.src, imSrcMat(layer), (id) => {
    layer.src = id;
  });
}

/** What is painted counts from now on: refining the edge goes on from there, not from an older mask. */
export function paintMask(layer: DesignLayer): LayerPainting | null {
  const mask = IMB.get(layer.mask ?? '');
  if (!mask) return null;
  return paintOn(layer.mask!, maskMatrix(layer, mask.w, mask.h), (id) => {
    Object.assign(layer, { mask: id, maskRaw: null });
    delete layer.refine;
  });
}
