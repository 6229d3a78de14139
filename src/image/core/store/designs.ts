/** The saved designs. */
import * as v from 'valibot';
import { recordFamily } from '../../../shell';
import type { DesignIndexEntry } from '../types';

export const savedDesigns = recordFamily<DesignIndexEntry>({
  prefix: 'iproj',
  idStart: 'i',
  openKey: 'velmoran.iproj',
  isSynced: ({ synced }) => synced !== undefined,
  entry: v.looseObject({
    id: v.string(),
    name: v.fallback(v.string(), ''),
    w: v.fallback(v.number(), 0),
    h: v.fallback(v.number(), 0),
    updated: v.fallback(v.number(), 0),
    thumb: v.fallback(v.pipe(v.string(), v.startsWith('data:image/')), ''),
  }),
});
