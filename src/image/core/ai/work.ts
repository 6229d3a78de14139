/** What all tools with models have in common: they take their time, and the design may be another one afterwards. */
import { showToast, withProgress } from '../../../shell';
import { followLayer } from '../document';
import { isPixelLayer } from '../paint/layer-pixels';
import { bitmapReady } from '../pixels/bitmaps';
import { imRender, pageReady, scaledCanvas } from '../render/document';
import { IMB } from '../state';
import type { BitmapEntry, Drawable, PixelLayer } from '../types';

export type Dialog = Parameters<Parameters<typeof withProgress>[1]>[0];

/** The options of a job whose download takes this part of the bar. */
export function loading(dialog: Dialog, signal: AbortSignal | undefined, to: number, status: string) {
  const from = 0.02;
  dialog.set(from, status);
  return { signal, onProgress: (share: number) => dialog.set(from + (to - from) * share) };
}

/** Models see no more of a page. */
const MOST_SEEN = 1024;

/** What a page shows, no larger than models see it. */
export async function smallPage(page: Drawable): Promise<HTMLCanvasElement> {
  await pageReady(page);
  const { w, h } = page;
  const scale = Math.min(1, MOST_SEEN / Math.max(w, h));
  const canvas = scaledCanvas(page, scale);
  imRender(canvas.getContext('2d')!, page, { scale });
  return canvas;
}

export const tellGone = (what: 'photo' | 'page' | 'text') =>
  showToast(`That ${what} has gone meanwhile, so nothing was changed.`, 'warn');

/** Works on the pixels of a photo or drawing. None when it has gone meanwhile, or shows others by now. */
export async function workOnPhoto<T>(
  layer: PixelLayer,
  title: string,
  work: (pixels: BitmapEntry, dialog: Dialog, signal: AbortSignal) => Promise<T>,
): Promise<{ photo: PixelLayer; result: T } | null> {
  const { src } = layer;
  const find = followLayer(layer);
  const result = await withProgress(title, async (dialog, signal) => {
    await bitmapReady(src);
    return work(IMB.get(src)!, dialog, signal);
  });
  const photo = find();
  if (isPixelLayer(photo) && photo.src === src) return { photo, result };
  tellGone('photo');
  return null;
}
