/** The pixels of a saved design, read from their files. */
import * as v from 'valibot';
import { decodeToCanvas } from '../operations';
import { StoredBitmap } from '../pixels/stored-bitmap';
import { newCanvas } from '../render/document';
import { plainId } from '../tables/schemas';
import type { BitmapId } from '../types';

const Files = v.fallback(v.record(v.string(), v.unknown()), {});

export interface LoadedBitmaps {
  readonly entries: ReadonlyMap<BitmapId, StoredBitmap>;
  /** Those that can't be shown. Their files stay in the design. */
  readonly unreadable: number;
}

export function readFiles(raw: unknown): Record<BitmapId, Blob> {
  const files = Object.entries(v.parse(Files, raw)).filter(
    (entry): entry is [string, Blob] => v.is(plainId, entry[0]) && entry[1] instanceof Blob,
  );
  return Object.fromEntries(files);
}

/** Those that no page shows are read when somebody asks for them. */
export async function loadBitmaps(
  raw: unknown,
  isShown: (id: BitmapId) => boolean,
  onProgress: (fraction: number) => void,
): Promise<LoadedBitmaps> {
  const files = Object.entries(readFiles(raw));
  const entries = new Map<BitmapId, StoredBitmap>();
  let unreadable = 0;
  for (const [i, [id, blob]] of files.entries()) {
    const isNeeded = isShown(id);
    const cv = isNeeded ? await decodeToCanvas(blob).catch(() => null) : null;
    if (isNeeded && !cv) unreadable++;
    entries.set(id, new StoredBitmap(id, isNeeded ? (cv ?? newCanvas(1, 1)) : null, blob));
    onProgress((i + 1) / files.length);
  }
  return { entries, unreadable };
}
