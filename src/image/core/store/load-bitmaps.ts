/** The pixels of a saved design, read from their files. */
import * as v from 'valibot';
import { decodeToCanvas } from '../operations';
import { newCanvas } from '../render/document';
import { plainId } from '../tables/schemas';
import type { BitmapEntry, BitmapId } from '../types';

const Files = v.fallback(v.record(v.string(), v.unknown()), {});

export interface LoadedBitmaps {
  readonly entries: ReadonlyMap<BitmapId, BitmapEntry>;
  /** Those that can't be shown. Their files stay in the design. */
  readonly unreadable: number;
}

export async function loadBitmaps(
  raw: unknown,
  onProgress: (fraction: number) => void,
): Promise<LoadedBitmaps> {
  const files = Object.entries(v.parse(Files, raw)).filter(
    (entry): entry is [string, Blob] => v.is(plainId, entry[0]) && entry[1] instanceof Blob,
  );
  const entries = new Map<BitmapId, BitmapEntry>();
  let unreadable = 0;
  for (const [i, [id, blob]] of files.entries()) {
    const cv = await decodeToCanvas(blob).catch(() => null);
    if (!cv) unreadable++;
    const shown = cv ?? newCanvas(1, 1);
    entries.set(id, { cv: shown, w: shown.width, h: shown.height, blob });
    onProgress((i + 1) / files.length);
  }
  return { entries, unreadable };
}
