/** Which bitmaps a design needs. */
import type { Close } from '../../../shell';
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

const held = new Set<DesignDocument>();

/** A state of the open design that somebody still needs: its bitmaps stay, whatever becomes of the design meanwhile. */
export function holdDesign(state: DesignDocument): Close {
  held.add(state);
  return () => void held.delete(state);
}

/** Those that are drawn now, also where a state of the design is still being shown. */
export function shownBitmaps(doc: DesignDocument): Set<BitmapId> {
  return new Set([doc, ...held].flatMap((one) => [...drawnBitmaps(one)]));
}

/** Those that are saved with the open design. */
export function keptBitmaps(doc: DesignDocument): Set<BitmapId> {
  return new Set([...[doc, ...held].flatMap((one) => [...designFileIds(one)]), ...IM.verIds]);
}
