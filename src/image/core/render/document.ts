/** Draws whole pages, at any size, once everything on them is ready. */
import { Failure, fitsCanvas } from '../../../shell';
import { bitmapReady, usedBitmaps } from '../pixels/bitmaps';
import { newCanvas } from '../pixels/canvas';
import { paintFill } from '../pixels/fill';
import { IM } from '../state';
import { type Drawing, typeOf } from '../tables/layer-types';
import type { Drawable, LayerId } from '../types';
import { imDrawLayer } from './draw-layer';

export { newCanvas } from '../pixels/canvas';

/** Draws background and layers. The context leads from page pixels to device pixels. */
export function imRender(
  context: CanvasRenderingContext2D,
  page: Drawable,
  drawing: Partial<Drawing> = {},
): void {
  if (page.bg) {
    context.fillStyle = paintFill(context, page.bg, 0, 0, page.w, page.h);
    context.fillRect(0, 0, page.w, page.h);
  }
  const how = { scale: 1, full: false, ...drawing };
  for (const layer of page.layers) imDrawLayer(context, layer, how, page);
}

/** For a page at that scale. The page fills whole pixels: half of one would show as a line along its edge. */
export function scaledCanvas({ w, h }: Pick<Drawable, 'w' | 'h'>, scale: number): HTMLCanvasElement {
  const canvas = newCanvas(w * scale, h * scale);
  canvas.getContext('2d')!.scale(canvas.width / w, canvas.height / h);
  return canvas;
}

/** The open page as it looks, in its own pixels, for tools that read its colours. */
export function imComposite(exceptId?: LayerId, page: Drawable | null = IM.doc): HTMLCanvasElement {
  const canvas = newCanvas(page?.w ?? 1, page?.h ?? 1);
  const context = canvas.getContext('2d', { willReadFrequently: true })!;
  if (page) imRender(context, { ...page, layers: page.layers.filter(({ id }) => id !== exceptId) });
  return canvas;
}

/** Completes when every layer can be drawn for good: fonts, icons and codes are there, or can't be had. */
export async function pageReady(page: Pick<Drawable, 'layers'>): Promise<void> {
  await Promise.all(
    page.layers.flatMap((layer) => [typeOf(layer)?.ready?.(layer), ...usedBitmaps(layer).map(bitmapReady)]),
  );
}

/** The page as a picture, in full quality. Fails when no canvas can hold it. */
export async function imExportCanvas(
  page: Drawable,
  scale = 1,
  transparent = false,
): Promise<HTMLCanvasElement> {
  if (!fitsCanvas(page.w * scale, page.h * scale)) throw new Failure('too_large');
  await pageReady(page);
  const canvas = scaledCanvas(page, scale);
  const context = canvas.getContext('2d')!;
  const how = { full: true, scale };
  imRender(context, { ...page, bg: transparent ? null : page.bg, layers: [] }, how);
  // One by one, so that only one photo is there at full size at a time.
  for (const layer of page.layers) {
    if (!layer.hidden) await typeOf(layer)?.prepare?.(layer);
    imDrawLayer(context, layer, how, page);
  }
  return canvas;
}
