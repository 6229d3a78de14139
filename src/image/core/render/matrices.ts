/** Where a layer's box and its bitmap lie on the page. */
import { IMB } from '../state';
import { typeOf } from '../tables/layer-types';
import type { BitmapId, DesignLayer, Fractions } from '../types';

export const WHOLE: Fractions = { x: 0, y: 0, w: 1, h: 1 };

type Placed = Pick<DesignLayer, 'x' | 'y' | 'w' | 'h' | 'rot' | 'flipX' | 'flipY'>;

/** From a space around the middle of the layer's box to the page. */
export function layerMatrix(layer: Placed): DOMMatrix {
  return new DOMMatrix()
    .translateSelf(layer.x + layer.w / 2, layer.y + layer.h / 2)
    .rotateSelf(layer.rot ?? 0)
    .scaleSelf(layer.flipX ? -1 : 1, layer.flipY ? -1 : 1);
}

/** From the pixels of a picture that fills the layer's box to the page. */
export function boxMatrix(layer: Placed, width: number, height: number): DOMMatrix {
  return layerMatrix(layer)
    .translateSelf(-layer.w / 2, -layer.h / 2)
    .scaleSelf(layer.w / width, layer.h / height);
}

/** The bitmap that painting tools work on, if the layer has one. */
export function pixelsOf(layer: DesignLayer): BitmapId | undefined {
  return typeOf(layer)?.pixels?.(layer);
}

/** From the pixels of the layer's whole bitmap to the page, so that the part in its `crop` fills the box. */
export function imSrcMat(layer: DesignLayer): DOMMatrix {
  const { w, h } = IMB.get(pixelsOf(layer) ?? '') ?? { w: layer.w, h: layer.h };
  const crop = ('crop' in layer && layer.crop) || WHOLE;
  return boxMatrix(layer, crop.w * w, crop.h * h).translateSelf(-crop.x * w, -crop.y * h);
}

/** From the pixels of the layer's mask to the page. A mask covers the whole bitmap, whatever the size of either. */
export function maskMatrix(layer: DesignLayer, width: number, height: number): DOMMatrix {
  const pixels = IMB.get(pixelsOf(layer) ?? '');
  return pixels
    ? imSrcMat(layer).scaleSelf(pixels.w / width, pixels.h / height)
    : boxMatrix(layer, width, height);
}

/** A point of the page in the pixels of the layer's bitmap, and how many of those make a page pixel. */
export function docToBitmap(layer: DesignLayer, px: number, py: number): [x: number, y: number, scale: number] {
  const { x, y } = imSrcMat(layer).inverse().transformPoint({ x: px, y: py });
  const { w } = IMB.get(pixelsOf(layer) ?? '') ?? layer;
  const crop = ('crop' in layer && layer.crop) || WHOLE;
  return [x, y, (w * crop.w) / layer.w];
}

const MOST_MASK_PX = 2048;

/** How many pixels a new mask of the layer has. */
export function maskSizeFor(layer: DesignLayer): { w: number; h: number } {
  const pixels = IMB.get(pixelsOf(layer) ?? '');
  if (pixels) return { w: pixels.w, h: pixels.h };
  const factor = Math.min(1, MOST_MASK_PX / Math.max(layer.w, layer.h));
  const side = (length: number) => Math.max(1, Math.round(length * factor));
  return { w: side(layer.w), h: side(layer.h) };
}
