/** Photos as their sliders make them, kept from one frame to the next. */
import { DEFAULT_ADJ } from '../content/photo';
import { newCanvas } from '../render/document';
import { IMB } from '../state';
import type { AdjustKey, BitmapId, PhotoAdjust } from '../types';
import { adjustColours, applyTable, sharpen } from './adjust-pixels';
import { levelTable } from './levels';
import { adjustSums } from './sums';

const KEYS = Object.keys(DEFAULT_ADJ) as AdjustKey[];
const MOST_KEPT = 25;
const kept = new Map<string, HTMLCanvasElement>();

/** Applies all but the blur to the pixels of a context. */
export function applyPhotoAdjust(
  context: CanvasRenderingContext2D,
  width: number,
  height: number,
  adj: PhotoAdjust,
): void {
  const pixels = context.getImageData(0, 0, width, height);
  const { data } = pixels;
  const sums = adjustSums(adj);
  adjustColours({ data, width, height, left: 0, top: 0, wholeWidth: width, wholeHeight: height }, sums);
  if (sums.sharpen) sharpen({ data, width, height }, sums.sharpen);
  if (sums.table) applyTable(data, sums.table);
  context.putImageData(pixels, 0, 0);
}

export function hasAdjust(adj: PhotoAdjust | undefined): boolean {
  return adj !== undefined && (KEYS.some((key) => adj[key]) || levelTable(adj) !== null);
}

/** The bitmap with its adjustments, no longer than that on either side; null for an unknown one. */
export function imAdjusted(
  id: BitmapId,
  adj: PhotoAdjust | undefined,
  longest = Infinity,
): HTMLCanvasElement | null {
  const bitmap = IMB.get(id);
  if (!bitmap) return null;
  if (!adj || !hasAdjust(adj)) return bitmap.cv;
  const factor = Math.min(1, longest / Math.max(bitmap.w, bitmap.h));
  const canvas = newCanvas(bitmap.w * factor, bitmap.h * factor);
  const { width, height } = canvas;
  const key = `${id}|${width}|${JSON.stringify(adj)}`;
  const known = kept.get(key);
  if (known) return known;
  const context = canvas.getContext('2d')!;
  if (adj.blur) context.filter = `blur(${(adj.blur / 100) * Math.max(width, height) * 0.02}px)`;
  context.drawImage(bitmap.cv, 0, 0, width, height);
  context.filter = 'none';
  applyPhotoAdjust(context, width, height, adj);
  kept.set(key, canvas);
  for (const old of kept.keys()) {
    if (kept.size <= MOST_KEPT) break;
    kept.delete(old);
  }
  return canvas;
}
