/** Draws photos and drawings: the part of the bitmap that their box shows, cut to an outline. */

import { imAdjusted } from '../photo/adjusted';
import { shapeKinds } from '../tables/drawing';
import type { Drawing } from '../tables/layer-types';
import type { PixelLayer } from '../types';
import { endShadow } from './draw-layer';
import { WHOLE } from './matrices';
import { cornerRadius } from './outlines';

/** What the view shows needs no more than this on its longer side. */
const MOST_SHOWN = 2600;

type Framed = Pick<PixelLayer, 'w' | 'h' | 'clip' | 'radius'>;

/** The outline that a picture is cut to; `inset` draws it that far inside the box. */
export function frameOutline(path: CanvasPath, layer: Framed, inset = 0): void {
  const [w, h] = [layer.w - 2 * inset, layer.h - 2 * inset];
  if (w <= 0 || h <= 0) return;
  if (layer.clip) {
    shapeKinds.find(layer.clip)?.outline(path, { w, h });
    return;
  }
  path.roundRect(-w / 2, -h / 2, w, h, Math.max(0, cornerRadius(layer, layer.radius)));
}

export function paintPicture(context: CanvasRenderingContext2D, layer: PixelLayer, drawing: Drawing): void {
  const { w, h, src, adj, crop, border } = layer;
  const picture = imAdjusted(src, adj, drawing.full ? Infinity : MOST_SHOWN);
  const isCut = Boolean(layer.clip || layer.radius);
  context.beginPath();
  frameOutline(context, layer);
  if (picture) {
    const { width, height } = picture;
    const part = crop ?? WHOLE;
    context.save();
    if (isCut) context.clip();
    context.drawImage(
      picture,
      part.x * width,
      part.y * height,
      part.w * width,
      part.h * height,
      -w / 2,
      -h / 2,
      w,
      h,
    );
    context.restore();
  }
  if (!border?.w) return;
  endShadow(context);
  context.lineWidth = border.w;
  context.strokeStyle = border.c;
  context.beginPath();
  frameOutline(context, layer, border.w / 2);
  context.stroke();
}
