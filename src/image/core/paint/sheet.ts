/** The sheet that a drawing is on: people paint all over the page, wherever they have moved what they drew before. */
import { fitsCanvas } from '../../../shell';
import { boxThrough } from '../geometry';
import { hasAdjust } from '../photo/adjusted';
import { addBitmap, storedBitmap } from '../pixels/bitmaps';
import { newCanvas } from '../pixels/canvas';
import { imSrcMat } from '../render/matrices';
import type { Drawable, PixelLayer } from '../types';

/** A drawing that was made much smaller would need more than this many times the page's pixels. */
const MOST_PAGES = 4;
/** A sheet that misses the page's edge by less, in its own pixels, still covers it. */
const NEARLY = 0.01;

/** Whether it would look otherwise if its sheet ended elsewhere. */
const isBound = ({ mask, warp, crop, clip, radius, border, adj }: PixelLayer) =>
  Boolean(mask || warp || crop || clip || radius || border?.w) || hasAdjust(adj);

/** Adds empty pixels up to the page's edges. False when there are none to add, or they can't be added. */
export function growSheet(layer: PixelLayer, { w: across, h: down }: Pick<Drawable, 'w' | 'h'>): boolean {
  const bitmap = storedBitmap(layer.src);
  if (!bitmap?.isAtHand || isBound(layer)) return false;
  const toPage = imSrcMat(layer);
  const page = boxThrough(toPage.inverse(), { x: 0, y: 0, w: across, h: down });
  const left = Math.min(0, Math.floor(page.x + NEARLY));
  const top = Math.min(0, Math.floor(page.y + NEARLY));
  const w = Math.max(bitmap.w, Math.ceil(page.x + page.w - NEARLY)) - left;
  const h = Math.max(bitmap.h, Math.ceil(page.y + page.h - NEARLY)) - top;
  if (w === bitmap.w && h === bitmap.h) return false;
  if (!fitsCanvas(w, h) || w * h > MOST_PAGES * across * down) return false;
  const sheet = newCanvas(w, h);
  sheet.getContext('2d')!.drawImage(bitmap.cv, -left, -top);
  const middle = toPage.transformPoint({ x: left + w / 2, y: top + h / 2 });
  layer.src = addBitmap(sheet);
  layer.w = (layer.w * w) / bitmap.w;
  layer.h = (layer.h * h) / bitmap.h;
  layer.x = middle.x - layer.w / 2;
  layer.y = middle.y - layer.h / 2;
  return true;
}
