/**
 * The one way in which layers get onto a canvas, for the view, files and thumbnails alike: the type's painter draws
 * it, `layerEffects` change the picture in their order, and opacity and blend come once, at the very end.
 */
import { boxThrough } from '../geometry';
import { newCanvas } from '../pixels/canvas';
import { setShadow } from '../pixels/shadow';
import type { LayerEffect } from '../tables/drawing';
import { type Drawing, type LayerPicture, typeOf } from '../tables/layer-types';
import type { DesignLayer, Drawable } from '../types';
import { effectsOf, layerPicture } from './layer-picture';
import { layerMatrix } from './matrices';
import { isWarped } from './styles';

/** Draws a layer. The context leads from page pixels to device pixels. */
export function imDrawLayer(
  context: CanvasRenderingContext2D,
  layer: DesignLayer,
  drawing: Drawing,
  page: Pick<Drawable, 'w' | 'h'> = layer,
): void {
  const type = typeOf(layer);
  if (!type || (layer.hidden && !drawing.force) || drawing.typing === layer.id) return;
  const opacity = layer.opacity ?? 1;
  const blend = layer.blend || 'source-over';
  const effects = effectsOf(layer, drawing);
  // In the view, layers of several strokes are drawn once and then moved around.
  const isPlain = type.single?.(layer) || (!drawing.soon && opacity === 1 && blend === 'source-over');
  context.save();
  context.globalAlpha = opacity;
  // What changes the page below it leaves the page as see-through as it was.
  context.globalCompositeOperation = type.above && blend === 'source-over' ? 'source-atop' : blend;
  if (effects.length === 0 && isPlain && !type.above) {
    paintLayer(context, layer, drawing);
  } else {
    const picture = type.above
      ? throughEffects(type.above(context, layer, page, drawing), context, layer, drawing, effects)
      : layerPicture(context, layer, drawing, effects, (own) => paintLayer(own, layer, drawing));
    context.resetTransform();
    if (picture) context.drawImage(picture.cv, picture.x, picture.y);
  }
  context.restore();
}

function throughEffects(
  first: LayerPicture | null,
  context: CanvasRenderingContext2D,
  layer: DesignLayer,
  drawing: Drawing,
  effects: readonly LayerEffect[],
): LayerPicture | null {
  const toTarget = context.getTransform();
  return first && effects.reduce((picture, effect) => effect.apply(picture, layer, toTarget, drawing), first);
}

/** Turn, flips and shadow, then the type's own painter. */
function paintLayer(context: CanvasRenderingContext2D, layer: DesignLayer, drawing: Drawing): void {
  const { a, b, c, d, e, f } = layerMatrix(layer);
  context.transform(a, b, c, d, e, f);
  if (layer.shadow && !isWarped(layer)) setShadow(context, layer.shadow, drawing.scale);
  typeOf(layer)?.paint(context, layer, drawing);
}

/**
 * Draws what takes several steps as one thing, which casts one shadow. `draw` has the layer's box around its origin;
 * what stands out of it may be cut off.
 */
export function drawAsOne(
  context: CanvasRenderingContext2D,
  { w, h }: Pick<DesignLayer, 'w' | 'h'>,
  draw: (context: CanvasRenderingContext2D) => void,
): void {
  const { canvas, shadowBlur, shadowOffsetX, shadowOffsetY } = context;
  const toTarget = context.getTransform();
  const box = boxThrough(toTarget, { x: -w / 2, y: -h / 2, w, h });
  // A layer may be far larger than the view. What lies beside that still casts its shadow there.
  const reach = Math.max(Math.abs(shadowOffsetX), Math.abs(shadowOffsetY)) + 2 * shadowBlur;
  const [left, top] = [Math.floor(Math.max(box.x, -reach)), Math.floor(Math.max(box.y, -reach))];
  const right = Math.ceil(Math.min(box.x + box.w, canvas.width + reach));
  const bottom = Math.ceil(Math.min(box.y + box.h, canvas.height + reach));
  if (right <= left || bottom <= top) return;
  const cut = newCanvas(right - left, bottom - top);
  const own = cut.getContext('2d')!;
  own.setTransform(new DOMMatrix([1, 0, 0, 1, -left, -top]).multiply(toTarget));
  draw(own);
  context.save();
  context.resetTransform();
  context.drawImage(cut, left, top);
  context.restore();
}
