/**
 * Designs from outside: from the store, a file, another person. Whatever they hold, what comes out can be drawn, and a
 * damaged field costs no more than itself.
 */
import * as v from 'valibot';
import { BLEND_MODES } from '../content/colours';
import { newId } from '../ids';
import { layerTypes } from '../tables/layer-types';
import {
  bitmapId,
  colour,
  fontName,
  gradientFill,
  loudness,
  plainId,
  someNumber,
  someReach,
} from '../tables/schemas';
import type { DesignDocument, DesignLayer, DesignPage } from '../types';

/** No page of ours is larger, and no canvas holds one that is. */
const MOST_SIDE = 65_535;
const LONGEST_NAME = 300;
/** For lengths that are no numbers. */
const SOME_LENGTH = 100;

const name = v.pipe(
  v.string(),
  v.transform((text) => text.slice(0, LONGEST_NAME)),
);
const shadow = v.object({ x: someReach, y: someReach, b: someReach, c: colour });
const style = v.looseObject({
  on: v.boolean(),
  c: colour,
  b: v.optional(someReach),
  x: v.optional(someReach),
  y: v.optional(someReach),
  w: v.optional(someReach),
});
const corner = v.tuple([someNumber, someNumber]);

/** What every layer may have. */
const COMMON: v.ObjectEntries = {
  name: v.fallback(name, ''),
  x: someNumber,
  y: someNumber,
  w: someNumber,
  h: someNumber,
  rot: v.optional(someNumber),
  opacity: v.optional(v.pipe(someNumber, v.toMinValue(0), v.toMaxValue(1))),
  blend: v.optional(v.picklist(['lighter', ...BLEND_MODES.map(([mode]) => mode)])),
  hidden: v.optional(v.boolean()),
  locked: v.optional(v.boolean()),
  flipX: v.optional(v.boolean()),
  flipY: v.optional(v.boolean()),
  shadow: v.nullish(shadow),
  mask: v.nullish(bitmapId),
  maskRaw: v.nullish(bitmapId),
  refine: v.optional(v.record(v.string(), someNumber)),
  group: v.nullish(plainId),
  // Whatever the layer is, its font gets loaded.
  font: v.nullish(fontName),
  fx: v.optional(v.record(v.picklist(['shadow', 'glow', 'stroke', 'inner']), style)),
  warp: v.nullish(
    v.looseObject({ mode: v.string(), amt: v.optional(someNumber), c: v.optional(v.array(corner)) }),
  ),
  anim: v.optional(
    v.looseObject({
      in: v.optional(v.string()),
      dur: v.optional(someNumber),
      delay: v.nullish(someNumber),
      loop: v.optional(v.string()),
    }),
  ),
};

/** What is bent is drawn in pieces, however little of it shows: of larger layers, many times the page, for seconds. */
const MOST_BENT = 8;

type Fields = Record<string, unknown>;

const isRecord = (value: unknown): value is Fields =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

/** The fields as their schemas read them; those that no schema knows stay. None when one that counts is damaged. */
function readFields(raw: Fields, entries: v.ObjectEntries): Fields | null {
  const read: Fields = { ...raw };
  for (const [key, schema] of Object.entries(entries)) {
    const attempts = [raw[key], undefined, SOME_LENGTH].map((value) => v.safeParse(schema, value));
    const fitting = attempts.find(({ success }) => success);
    if (!fitting) return null;
    if (fitting.output === undefined) delete read[key];
    else read[key] = fitting.output;
  }
  return read;
}

export function readLayers(raw: unknown): DesignLayer[] {
  const taken = new Set<string>();
  return (Array.isArray(raw) ? (raw as unknown[]) : []).flatMap((item): DesignLayer[] => {
    if (!isRecord(item) || typeof item['type'] !== 'string') return [];
    // A type that only a later version knows stays in the file.
    const own = layerTypes.find(item['type'])?.fields ?? {};
    const layer = readFields(item, { ...COMMON, ...own });
    if (!layer) return [];
    const id = v.safeParse(plainId, item['id']);
    layer['id'] = id.success && !taken.has(id.output) ? id.output : newId('l');
    taken.add(layer['id'] as string);
    return [layer as unknown as DesignLayer];
  });
}

const page = v.pipe(
  v.looseObject({
    id: v.fallback(v.optional(plainId), undefined),
    layers: v.pipe(v.unknown(), v.transform(readLayers)),
    bg: v.fallback(v.nullable(gradientFill), null),
    dur: v.fallback(v.optional(someNumber), undefined),
    trans: v.fallback(v.optional(v.string()), undefined),
  }),
  v.transform(({ id, ...read }) => (id ? { id, ...read } : read) as DesignPage),
);

const side = v.pipe(someNumber, v.toMinValue(1), v.toMaxValue(MOST_SIDE), v.transform(Math.round));

const design = v.pipe(
  v.looseObject({
    name: v.fallback(name, ''),
    w: side,
    h: side,
    bg: v.fallback(v.nullable(gradientFill), null),
    layers: v.pipe(v.unknown(), v.transform(readLayers)),
    pages: v.fallback(v.optional(v.array(page)), undefined),
    cur: v.fallback(v.optional(v.pipe(v.number(), v.integer(), v.minValue(0))), undefined),
    music: v.fallback(
      v.nullish(
        v.looseObject({
          id: bitmapId,
          name: v.string(),
          vol: v.optional(loudness),
          credit: v.fallback(v.optional(v.string()), undefined),
        }),
      ),
      undefined,
    ),
    room: v.fallback(v.optional(plainId), undefined),
  }),
  v.transform((read): DesignDocument => {
    const doc = { ...read, v: 1 } as DesignDocument;
    if (!doc.pages?.length) {
      delete doc.pages;
      delete doc.cur;
    } else {
      const cur = Math.min(doc.cur ?? 0, doc.pages.length - 1);
      const { layers, bg } = doc.pages[cur]!;
      // The page that is edited may stand in the list alone.
      if (doc.cur !== cur || doc.layers.length === 0) Object.assign(doc, { cur, layers, bg });
    }
    if (!doc.room) delete doc.room;
    const longest = MOST_BENT * Math.max(doc.w, doc.h);
    for (const layer of [doc, ...(doc.pages ?? [])].flatMap(({ layers }) => layers)) {
      if (Math.max(Math.abs(layer.w), Math.abs(layer.h)) > longest) delete layer.warp;
    }
    return doc;
  }),
);

/** Fails only for what is no design at all. */
export function readDesign(raw: unknown): DesignDocument {
  return v.parse(design, raw);
}
