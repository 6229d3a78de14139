/**
 * The one way in which layers get onto a canvas, for the view, files and thumbnails alike: the type's painter draws
 * it, `layerEffects` change the picture in their order, and opacity and blend come once, at the very end.
 */
import { layerEffects } from '../tables/drawing';
import { type Drawing, typeOf } from '../tables/layer-types';
import type { DesignLayer } from '../types';
import { layerMatrix } from './matrices';

/** Draws a layer. The context leads from page pixels to device pixels. */
export function imDrawLayer(context: CanvasRenderingContext2D, layer: DesignLayer, drawing: Drawing): void {
  const type = typeOf(layer);
  if (!type || (layer.hidden && !drawing.force) || drawing.typing === layer.id) return;
  const effects = layerEffects.rows().filter((effect) => effect.suits(layer, drawing));
  const opacity = layer.opacity ?? 1;
  context.save();
  context.globalAlpha = opacity;
  context.globalCompositeOperation = layer.blend || 'source-over';
  if (effects.length === 0) {
    paintLayer(context, layer, drawing);
  } else {
    const toTarget = context.getTransform();
    const plain = document.createElement('canvas');
    plain.width = context.canvas.width;
    plain.height = context.canvas.height;
    const own = plain.getContext('2d')!;
    own.setTransform(toTarget);
    paintLayer(own, layer, drawing);
    const picture = effects.reduce((before, effect) => effect.apply(before, layer, toTarget, drawing), {
      cv: plain,
      x: 0,
      y: 0,
    });
    context.resetTransform();
    context.drawImage(picture.cv, picture.x, picture.y);
  }
  context.restore();
}

/** Turn, flips and shadow, then the type's own painter. */
function paintLayer(context: CanvasRenderingContext2D, layer: DesignLayer, drawing: Drawing): void {
  const { a, b, c, d, e, f } = layerMatrix(layer);
  context.transform(a, b, c, d, e, f);
  if (layer.shadow) setShadow(context, layer.shadow, drawing.scale);
  typeOf(layer)?.paint(context, layer, drawing);
}

/** The canvas measures shadows in device pixels, whatever its transform. */
export function setShadow(
  context: CanvasRenderingContext2D,
  { x, y, b, c }: { x: number; y: number; b: number; c: string },
  scale: number,
): void {
  context.shadowColor = c;
  context.shadowBlur = b * scale;
  context.shadowOffsetX = x * scale;
  context.shadowOffsetY = y * scale;
}

export function endShadow(context: CanvasRenderingContext2D): void {
  context.shadowColor = 'transparent';
}
