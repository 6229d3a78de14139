/** What makes a person's designs look like theirs, kept in this browser. */
import * as v from 'valibot';
import { readSetting, writeSetting } from '../../../shell';
import { colour } from '../tables/schemas';

const KEY = 'velmoran.ibrand';
const COLOURS = ['#111827', '#e3c58c', '#ffffff'];

const text = v.fallback(v.optional(v.string()), undefined);
const kit = v.looseObject({
  colors: v.fallback(v.array(colour), COLOURS),
  fonts: v.fallback(v.array(v.string()), ['Inter']),
  /** Families for headings and for all other text, once they are chosen. */
  heading: text,
  body: text,
  /** Of the brand itself. */
  name: text,
});

export type DesignBrandKit = v.InferOutput<typeof kit>;

export function getBrandKit(): DesignBrandKit {
  return structuredClone(readSetting(KEY, kit, v.parse(kit, {})));
}

export function saveBrandKit(changed: DesignBrandKit): void {
  writeSetting(KEY, changed);
}
