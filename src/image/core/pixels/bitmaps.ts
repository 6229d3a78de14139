/** The pixels of the open design. */
import { newId } from '../ids';
import { IMB } from '../state';
import { typeOf } from '../tables/layer-types';
import type { BitmapId, DesignLayer, Fractions } from '../types';
import { newCanvas } from './canvas';
import { bitmapFollows, touchBitmap } from './kept';
import { forgetCopies } from './photo-copies';
import { StoredBitmap } from './stored-bitmap';

/** Stores pixels that nobody draws into any more; `blob` is their file, where they came from one as it is. */
export function addBitmap(
  pixels: HTMLCanvasElement | ImageBitmap,
  id: BitmapId = newId('b'),
  blob: Blob | null = null,
): BitmapId {
  IMB.set(id, new StoredBitmap(id, pixels, blob));
  return id;
}

/** Keeps a file that nobody draws. */
export function addFile(file: Blob, id: BitmapId = newId('b')): BitmapId {
  IMB.set(id, new StoredBitmap(id, null, file));
  return id;
}

/** Neither the pixels nor what was made of them are needed any more. */
export function dropBitmap(id: BitmapId): void {
  IMB.delete(id);
  forgetCopies(id);
}

/** Others may put plain entries there. */
export function storedBitmap(id: BitmapId): StoredBitmap | undefined {
  const entry = IMB.get(id);
  if (!entry || entry instanceof StoredBitmap) return entry;
  const stored = new StoredBitmap(id, entry.cv, entry.blob);
  IMB.set(id, stored);
  return stored;
}

/** The file of a bitmap: the one it came from, or a PNG that is made once. */
export async function bitmapBlob(id: BitmapId): Promise<Blob | null> {
  return (await storedBitmap(id)?.file()) ?? null;
}

/** Completes when the bitmap can be drawn, or can't be had. Those that only undo needed wait in files. */
export async function bitmapReady(id: BitmapId): Promise<void> {
  await storedBitmap(id)
    ?.load()
    .catch(() => {});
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
 * that can be undone. None while the picture is still on its way.
 */
export function paintBitmap(before: BitmapId): BitmapPainting | null {
  const source = storedBitmap(before);
  if (!source?.isAtHand) {
    void source?.load().catch(() => {});
    return null;
  }
  const id = newId('b');
  const { bitmap, covered } = source.paintOn(id);
  IMB.set(id, bitmap);
  bitmapFollows(id, before);
  const canvas = bitmap.cv;
  const context = canvas.getContext('2d')!;
  return {
    id,
    draw(box, draw) {
      // A cancelled stroke has given the canvas back.
      if (!bitmap.isOpen || !bitmap.owns(canvas)) return;
      covered.keep(context, box);
      context.save();
      context.beginPath();
      context.rect(box.x, box.y, box.w, box.h);
      context.clip();
      draw(context);
      context.restore();
      bitmap.content = {};
      touchBitmap(id, box);
    },
    end() {
      bitmap.isOpen = false;
      covered.end();
    },
  };
}

/** Those of the open design that a text names: a step to undo, or an older version. */
export function bitmapsNamedIn(text: string): BitmapId[] {
  const names = [...text.matchAll(/"([\w-]+)"/g)].map(([, name]) => name!);
  return [...new Set(names)].filter((name) => IMB.has(name));
}

/** Every bitmap that a layer is drawn with. */
export function usedBitmaps(layer: DesignLayer): BitmapId[] {
  const own = typeOf(layer)?.bitmaps?.(layer) ?? [];
  return [...own, layer.mask, layer.maskRaw].filter((id) => typeof id === 'string');
}

/** Those, and the files that it keeps. */
export function ownBitmaps(layer: DesignLayer): BitmapId[] {
  const files = typeOf(layer)?.files?.(layer) ?? [];
  return [...usedBitmaps(layer), ...files.filter((id) => typeof id === 'string')];
}
