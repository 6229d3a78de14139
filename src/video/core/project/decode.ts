/**
 * Reads a project's timeline from its JSON text, which may come from a file of anybody's making. Every field that
 * this version knows has its type or its default afterwards; fields of other versions are kept as they are.
 */
import * as v from 'valibot';
import { isAspect } from '../frame-size';
import type { ItemId, ItemKind, ItemOf, VideoProject } from '../types';
import { type ItemDraft, normItem, SNAPSHOT_KEYS } from '../vx';

/** No number of a video comes near this; what lies beyond would stop the editor that draws it. */
const MOST = 1e9;
const finite = v.pipe(v.number(), v.minValue(-MOST), v.maxValue(MOST));
const size = v.pipe(finite, v.minValue(0));
const text = v.string();
const flag = v.boolean();
const record = v.record(v.string(), v.unknown());
const numbers = v.record(v.string(), v.union([finite, text, flag]));
const listOf = <S extends v.GenericSchema>(item: S) => v.array(item);
const word = v.looseObject({ w: text, s: finite, e: finite });
/** It becomes a part of file names. */
export const mediaId = v.union([finite, v.pipe(text, v.regex(/^ck[^/\\]*$/))]);
const colour = v.pipe(text, v.regex(/^(#[0-9a-f]{3,8}|(rgb|hsl)a?\([\d\s.,%/]+\))$/i));

/** Types of the fields that may be missing from an item. What has another type is taken out. */
const FIELDS: Readonly<Record<string, v.GenericSchema>> = {
  mediaId,
  in: finite,
  out: finite,
  start: finite,
  dur: finite,
  lane: v.pipe(finite, v.integer(), v.minValue(0), v.maxValue(999)),
  speed: v.pipe(finite, v.minValue(0.01), v.maxValue(100)),
  ramp: v.object({ a: finite, b: finite, c: finite }),
  rev: flag,
  mute: flag,
  fit: text,
  xf: record,
  kf: v.record(v.string(), listOf(v.looseObject({ t: finite, v: finite }))),
  turn: finite,
  flipH: flag,
  flipV: flag,
  fx: record,
  key: record,
  efx: numbers,
  mask: numbers,
  blend: text,
  nodes: listOf(record),
  seg: record,
  faces: record,
  stab: v.looseObject({ on: flag, t0: finite, fps: finite, dx: listOf(finite), dy: listOf(finite) }),
  tr: v.looseObject({ type: text, dur: finite }),
  adj: flag,
  volume: finite,
  fadeIn: finite,
  fadeOut: finite,
  afx: record,
  eq: numbers,
  comp: finite,
  vk: listOf(v.looseObject({ t: finite, v: finite })),
  text,
  font: text,
  weight: finite,
  size: text,
  color: colour,
  boxColor: colour,
  bar: colour,
  outline: colour,
  hl: colour,
  kwc: v.nullable(colour),
  style: text,
  pos: text,
  align: text,
  anim: text,
  words: listOf(word),
  shape: text,
  sw: size,
  sh: size,
  radius: size,
  link: finite,
  duck: flag,
  duckDb: finite,
  beats: v.looseObject({ bpm: v.pipe(finite, v.minValue(1)), beat0: finite }),
};

/** What an item can't do without: it is left out when one of these is missing. */
const NEEDED: Readonly<Record<ItemKind, readonly string[]>> = {
  v1: ['mediaId', 'in', 'out'],
  ovl: ['in', 'out', 'start'],
  text: ['start', 'dur'],
  audio: ['mediaId', 'in', 'out', 'start'],
};

const KINDS = { v1: 'v1', ovl: 'ovl', texts: 'text', audio: 'audio' } as const;

function isRecord(value: unknown): value is Record<string, unknown> {
  return typeof value === 'object' && value !== null && !Array.isArray(value);
}

/** The parts of a grade that have no default. */
const GRADE: Readonly<Record<string, v.GenericSchema>> = {
  lut: v.nullable(text),
  curves: v.record(text, listOf(v.tuple([finite, finite]))),
  wheels: v.record(text, v.object({ x: finite, y: finite, l: finite })),
};

/** Takes out what has another type than its schema says. */
function fitting(raw: object, schemas: Readonly<Record<string, v.GenericSchema>>): Record<string, unknown> {
  const fits = ([key, value]: [string, unknown]) => !Object.hasOwn(schemas, key) || v.is(schemas[key]!, value);
  return Object.fromEntries(Object.entries(raw).filter(fits));
}

/** A record whose values have the same types as the defaults; others take their place. */
function likeDefaults(given: unknown, defaults: object): void {
  if (!isRecord(given)) return;
  for (const [key, standard] of Object.entries(defaults)) {
    const value = given[key];
    if (typeof standard === 'number' && !v.is(finite, value)) given[key] = standard;
    else if (typeof standard === 'string' && typeof value !== 'string') given[key] = standard;
    else if (typeof standard === 'boolean' && typeof value !== 'boolean') given[key] = standard;
  }
}

/** 0 for what can't be an id. Beyond the limit there is no next one. */
function usableId(value: unknown): ItemId {
  return Number.isInteger(value) && v.is(size, value) ? value : 0;
}

function readItem<K extends ItemKind>(raw: unknown, kind: K, freeId: () => ItemId): ItemOf[K] | null {
  if (!isRecord(raw)) return null;
  const item = fitting(raw, FIELDS);
  if (isRecord(item['fx'])) item['fx'] = fitting(item['fx'], GRADE);
  if (NEEDED[kind].some((key) => item[key] === undefined)) return null;
  const length = kind === 'text' ? Number(item['dur']) : Number(item['out']) - Number(item['in']);
  if (!(length > 0)) return null;
  item['id'] = usableId(raw['id']) || freeId();
  const whole = normItem(item as unknown as ItemDraft<K>, kind);
  const standard = normItem(
    { id: 1, in: 0, out: 1, start: 0, dur: 1, mediaId: 1 } as unknown as ItemDraft<K>,
    kind,
  );
  for (const key of ['xf', 'fx', 'key', 'afx'] as const) {
    if (key in standard) likeDefaults((whole as never)[key], (standard as never)[key]);
  }
  return whole;
}

const OTHERS: Readonly<Record<string, v.GenericSchema>> = {
  markers: listOf(v.pipe(finite, v.minValue(0))),
  aspect: v.custom(isAspect),
  bg: colour,
  tracks: v.record(v.string(), flag),
  inPt: v.nullable(finite),
  outPt: v.nullable(finite),
};

export interface ReadState {
  /** Every field that is saved with a project. */
  fields: Partial<VideoProject>;
  /** Above every id in use. */
  nextId: ItemId;
}

/** Fails when the text is no project at all. */
export function readState(state: string, nextId = 1): ReadState {
  const raw: unknown = JSON.parse(state);
  if (!isRecord(raw)) throw new Error('This is no project.');
  let next = Math.max(1, usableId(nextId));
  const taken = new Set<ItemId>();
  const given = Object.keys(KINDS).flatMap((key) => (Array.isArray(raw[key]) ? (raw[key] as unknown[]) : []));
  for (const item of given) {
    if (isRecord(item)) next = Math.max(next, usableId(item['id']) + 1, usableId(item['mediaId']) + 1);
  }
  const freeId = () => next++;

  const fields: Record<string, unknown> = {};
  for (const { id, initial } of SNAPSHOT_KEYS.rows()) {
    const value = raw[id];
    const kind = KINDS[id as keyof typeof KINDS];
    if (kind) {
      const items = (Array.isArray(value) ? value : []).map((item) => readItem(item, kind, freeId));
      fields[id] = items.filter((item) => item !== null);
      for (const item of fields[id] as { id: ItemId }[]) {
        if (taken.has(item.id)) item.id = freeId();
        taken.add(item.id);
      }
    } else {
      const schema = OTHERS[id];
      const fits = value !== undefined && (!schema || v.safeParse(schema, value).success);
      fields[id] = fits ? value : initial();
    }
  }
  return { fields: fields as Partial<VideoProject>, nextId: next };
}
