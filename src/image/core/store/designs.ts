/** The saved designs, and the one that is open. */
import * as v from 'valibot';
import { recordFamily } from '../../../shell';
import { IM } from '../state';
import type { DesignDocument, DesignIndexEntry } from '../types';

export const savedDesigns = recordFamily<DesignIndexEntry>({
  prefix: 'iproj',
  idStart: 'i',
  openKey: 'velmoran.iproj',
  entry: v.looseObject({
    id: v.string(),
    name: v.fallback(v.string(), ''),
    w: v.fallback(v.number(), 0),
    h: v.fallback(v.number(), 0),
    updated: v.fallback(v.number(), 0),
    thumb: v.fallback(v.pipe(v.string(), v.startsWith('data:image/')), ''),
  }),
});

let last: DesignDocument | null = null;

/**
 * The open design, also while `IM.doc` is null because somebody wants the next picture to begin one: until that has
 * happened, this one must not get lost.
 */
export function openDesign(): DesignDocument | null {
  if (IM.doc) last = IM.doc;
  else if (IM.pid === null) last = null;
  return last;
}

/** After a picture that was to begin a design couldn't be read. */
export function bringBackDesign(): void {
  IM.doc ??= openDesign();
}
