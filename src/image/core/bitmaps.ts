/** The pixels of the open design. */
import { Failure } from '../../shell';
import { newId } from './ids';
import { newCanvas } from './render/canvas';
import { IMB } from './state';
import { typeOf } from './tables/layer-types';
import type { BitmapEntry, BitmapId, DesignLayer, Fractions } from './types';

/** Stores pixels that nobody draws into any more; `blob` is their file, where they came from one as it is. */
export function addBitmap(
  cv: HTMLCanvasElement,
  id: BitmapId = newId('b'),
  blob: Blob | null = null,
): BitmapId {
  IMB.set(id, { cv, w: cv.width, h: cv.height, blob });
  return id;
}

/** The file of these pixels: the one they came from, or a PNG that is made once. */
export async function bitmapFile(entry: BitmapEntry): Promise<Blob> {
  const made = await new Promise<Blob | null>((resolve) => {
    if (entry.blob) resolve(entry.blob);
    else entry.cv.toBlob(resolve);
  });
  if (!made) throw new Failure('encode');
  entry.blob ??= made;
  return entry.blob;
}

export async function bitmapBlob(id: BitmapId): Promise<Blob | null> {
  const entry = IMB.get(id);
  return entry ? bitmapFile(entry) : null;
}

/** A new canvas with the picture on it, stretched to a size when one is given. */
export function copyCanvas(source: HTMLCanvasElement, w = source.width, h = source.height): HTMLCanvasElement {
  const copy = newCanvas(w, h);
  copy.getContext('2d')!.drawImage(source, 0, 0, copy.width, copy.height);
  return copy;
}

/** Pixels that are being painted on. */
export interface BitmapPainting {
  /** Of the new pixels: the layer must name them from now on. */
  readonly id: BitmapId;
  /** Draws, and changes nothing outside that box. All is measured in pixels of the bitmap. */
  draw(box: Fractions, draw: (context: CanvasRenderingContext2D) => void): void;
  /** The pixels are as they will stay. */
  end(): void;
}

/**
 * For strokes and whatever else changes a part of a picture. The pixels from before stay under their id, for the steps
 * that can be undone.
 */
export function paintBitmap(id: BitmapId): BitmapPainting | null {
  const before = IMB.get(id);
  if (!before) return null;
  const cv = copyCanvas(before.cv);
  const context = cv.getContext('2d')!;
  return {
    id: addBitmap(cv),
    draw(_box, draw) {
      context.save();
      draw(context);
      context.restore();
    },
    end() {},
  };
}

/** Every bitmap that a layer names. */
export function usedBitmaps(layer: DesignLayer): BitmapId[] {
  const own = typeOf(layer)?.bitmaps?.(layer) ?? [];
  return [...own, layer.mask, layer.maskRaw].filter((id) => typeof id === 'string');
}
