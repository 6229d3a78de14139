/** Which bitmaps a design needs. */
import { allLayers } from '../document';
import { IM } from '../state';
import { documentBitmaps } from '../tables/drawing';
import type { BitmapId, DesignDocument } from '../types';
import { ownBitmaps, usedBitmaps } from './bitmaps';

/** Those that are drawn, on whatever page. */
export function drawnBitmaps(doc: DesignDocument): Set<BitmapId> {
  return new Set(allLayers(doc).flatMap(usedBitmaps));
}

/** Those, and its other files: all that another device needs of it. */
export function designFileIds(doc: DesignDocument): Set<BitmapId> {
  const others = documentBitmaps.rows().flatMap(({ ids }) => [...ids(doc)]);
  const own = allLayers(doc).flatMap(ownBitmaps);
  return new Set([...own, ...others, ...(doc.music ? [doc.music.id] : [])]);
}

/** Those that are saved with the open design. */
export function keptBitmaps(doc: DesignDocument): Set<BitmapId> {
  return new Set([...designFileIds(doc), ...IM.verIds]);
}
