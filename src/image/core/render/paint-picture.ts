/** Draws photos and drawings: the part of the bitmap that their box shows, cut to an outline. */
import { hasAdjust, imAdjusted, shownPicture } from '../photo/adjusted';
import { endShadow } from '../pixels/shadow';
import { IMB } from '../state';
import { shapeKinds } from '../tables/drawing';
import type { Drawing, LayerFrame } from '../tables/layer-types';
import type { PixelLayer } from '../types';
import { drawAsOne } from './draw-layer';
import { WHOLE } from './matrices';
import { cornerRadius } from './outlines';

type Framed = Pick<PixelLayer, 'w' | 'h' | 'clip' | 'seed' | 'radius'>;

/** The outline that a picture is cut to. */
export function frameOutline(path: CanvasPath, layer: Framed): void {
  const { w, h, clip, seed, radius } = layer;
  if (clip) shapeKinds.find(clip)?.outline(path, { w, h, seed });
  else path.roundRect(-w / 2, -h / 2, w, h, cornerRadius(layer, radius));
}

/** How long a copy of the bitmap has to be for that layer. One that is squeezed needs all of its other side. */
export function lengthNeeded(
  { w, h, crop }: Pick<PixelLayer, 'w' | 'h' | 'crop'>,
  bitmap: { w: number; h: number },
  scale: number,
): number {
  const part = crop ?? WHOLE;
  const factor = Math.max(w / part.w / bitmap.w, h / part.h / bitmap.h) * scale;
  return factor * Math.max(bitmap.w, bitmap.h);
}

function pictureFor(layer: PixelLayer, { full, scale, soon = false }: Drawing) {
  const { src, adj } = layer;
  const bitmap = IMB.get(src);
  if (!bitmap) return null;
  if (full && hasAdjust(adj)) return imAdjusted(src, adj);
  return shownPicture(src, adj, lengthNeeded(layer, bitmap, scale), soon);
}

type Cropped = Framed & Pick<PixelLayer, 'crop' | 'shadow'>;

/** Draws the part of a picture that the layer shows into its box, cut to its outline, with one shadow. */
export function paintFramed(
  context: CanvasRenderingContext2D,
  layer: Cropped,
  { img, w: width, h: height }: LayerFrame,
  quality: ImageSmoothingQuality = 'high',
): void {
  const { w, h, shadow } = layer;
  const { x, y, w: across, h: down } = layer.crop ?? WHOLE;
  const draw = (to: CanvasRenderingContext2D) => {
    if (layer.clip || layer.radius) {
      to.beginPath();
      frameOutline(to, layer);
      to.clip();
    }
    to.imageSmoothingQuality = quality;
    to.drawImage(img, x * width, y * height, across * width, down * height, -w / 2, -h / 2, w, h);
  };
  context.save();
  // A clip would cut the shadow away, too.
  if (shadow && (layer.clip || layer.radius)) drawAsOne(context, layer, draw);
  else draw(context);
  context.restore();
}

export function paintPicture(context: CanvasRenderingContext2D, layer: PixelLayer, drawing: Drawing): void {
  const { border } = layer;
  const picture = pictureFor(layer, drawing);
  if (picture) paintFramed(context, layer, { img: picture, w: picture.width, h: picture.height });
  if (!border?.w) return;
  endShadow(context);
  // Along the very edge: the outer half of a line twice as wide is cut away.
  context.beginPath();
  frameOutline(context, layer);
  context.save();
  context.clip();
  context.lineWidth = 2 * border.w;
  context.strokeStyle = border.c;
  context.stroke();
  context.restore();
}
