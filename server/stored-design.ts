/** A synced design: what lists and uploads need to know of it. All else in it belongs to the editor. */
import { readFileSync } from 'node:fs';
import * as v from 'valibot';
import { parseJson } from './service';

/** The store of the browser has its list of designs under this name. */
export const DESIGN_ID = /^(?!index$)[\w-]{1,80}$/;

const Design = v.looseObject({
  doc: v.looseObject({}),
  meta: v.looseObject({ name: v.string(), thumb: v.string(), w: v.number(), h: v.number() }),
  /** Its pictures, clips and music. */
  bm: v.pipe(v.array(v.pipe(v.string(), v.regex(DESIGN_ID))), v.maxLength(10_000)),
  updated: v.pipe(v.number(), v.finite()),
});

export interface StoredDesign extends Pick<v.InferOutput<typeof Design>, 'bm' | 'updated'> {
  readonly name: string;
  readonly thumb: string;
  readonly w: number;
  readonly h: number;
}

/** `null` for what is no design. In one go, so that no two large ones are in memory at the same time. */
export function readStoredDesign(file: string): StoredDesign | null {
  const design = v.safeParse(Design, parseJson(readFileSync(file, 'utf8')));
  if (!design.success) return null;
  const { bm, updated, meta } = design.output;
  const { name, thumb, w, h } = meta;
  return { bm, updated, name, thumb, w, h };
}
