/** Reads a project's timeline from its JSON text, which may come from a file of anybody's making. */
import * as v from 'valibot';
import { itemFields, type SavedField, SNAPSHOT_KEYS } from '../tables/saved';
import type { ItemId, ItemKind, ItemOf, VideoProject } from '../types';
import { type ItemDraft, normItem } from '../vx';

/** What an item can't do without: it is left out when one of these is missing. */
const NEEDED: Readonly<Record<ItemKind, readonly string[]>> = {
  v1: ['mediaId', 'in', 'out'],
  ovl: ['in', 'out', 'start'],
  text: ['start', 'dur'],
  audio: ['mediaId', 'in', 'out', 'start'],
};

type Fields = Record<string, unknown>;

function isRecord(value: unknown): value is Fields {
  return typeof value === 'object' && value !== null && !Array.isArray(value);
}

/** What was read of a value, with those of its fields that no schema knows. */
function withOthers(value: unknown, read: unknown): unknown {
  if (Array.isArray(value) && Array.isArray(read)) {
    const isSame = value.length === read.length && isRecord(read[0]);
    return isSame ? read.map((item, i) => withOthers(value[i], item)) : read;
  }
  if (!isRecord(value) || !isRecord(read)) return read;
  const known = Object.entries(read).map(([key, item]) => [key, withOthers(value[key], item)]);
  return { ...value, ...Object.fromEntries(known) };
}

/** Where a text comes from. The store may hold fields of other versions, which are kept as they are. */
export type Origin = 'store' | 'file';

/** The fields of a record that have a row, each as its schema reads it. What doesn't fit is left out. */
export function readFields(raw: Readonly<Fields>, rows: readonly SavedField[], origin: Origin): Fields {
  const readable = rows.filter(({ onlyStored }) => !onlyStored || origin === 'store');
  const schemas = new Map(readable.map(({ id, schema }) => [id, schema]));
  const entries = Object.entries(raw).flatMap(([key, value]): [string, unknown][] => {
    const schema = schemas.get(key);
    if (!schema) return origin === 'store' ? [[key, value]] : [];
    const read = v.safeParse(schema, value);
    if (!read.success) return [];
    return [[key, origin === 'store' ? withOthers(value, read.output) : read.output]];
  });
  return Object.fromEntries(entries);
}

/**
 * No project comes near a million by itself. Higher ids in a file get new ones: they would leave none for what is added
 * to it, nor to the projects that are opened after it.
 */
const HIGHEST_ID: Readonly<Record<Origin, number>> = { store: Number.MAX_SAFE_INTEGER - 1, file: 1e6 };

/** 0 for what can't be an id. */
export function usableId(value: unknown, origin: Origin): ItemId {
  return Number.isInteger(value) && Number(value) > 0 && Number(value) <= HIGHEST_ID[origin]
    ? Number(value)
    : 0;
}

function readItem<K extends ItemKind>(
  raw: unknown,
  kind: K,
  freeId: () => ItemId,
  origin: Origin,
): ItemOf[K] | null {
  if (!isRecord(raw)) return null;
  const item = readFields(raw, itemFields.rows(), origin);
  if (NEEDED[kind].some((key) => item[key] === undefined)) return null;
  const length = kind === 'text' ? Number(item['dur']) : Number(item['out']) - Number(item['in']);
  if (!(length > 0)) return null;
  item['id'] = usableId(raw['id'], origin) || freeId();
  return normItem(item as unknown as ItemDraft<K>, kind);
}

export interface ReadState {
  /** Every field that is saved with a project. */
  fields: Partial<VideoProject>;
  /** Above every id in use. */
  nextId: ItemId;
}

/** Fails when the text is no project at all. */
export function readState(state: string, nextId = 1, origin: Origin = 'store'): ReadState {
  const raw: unknown = JSON.parse(state);
  if (!isRecord(raw)) throw new Error('This is no project.');
  const rows = SNAPSHOT_KEYS.rows();
  let next = Math.max(1, usableId(nextId, origin));
  const taken = new Set<ItemId>();
  const listed = (key: string): unknown[] => (Array.isArray(raw[key]) ? (raw[key] as unknown[]) : []);
  for (const row of rows) {
    if (!('items' in row)) continue;
    for (const item of listed(row.id)) {
      if (!isRecord(item)) continue;
      const media = row.items === 'text' ? 0 : usableId(item['mediaId'], origin);
      next = Math.max(next, usableId(item['id'], origin) + 1, media + 1);
    }
  }
  const freeId = () => next++;

  const fields: Fields = {};
  for (const row of rows) {
    if ('items' in row) {
      const items = listed(row.id).map((item) => readItem(item, row.items, freeId, origin));
      fields[row.id] = items.filter((item) => item !== null);
      for (const item of fields[row.id] as { id: ItemId }[]) {
        if (taken.has(item.id)) item.id = freeId();
        taken.add(item.id);
      }
    } else {
      const read = v.safeParse(row.schema, raw[row.id]);
      fields[row.id] = read.success ? read.output : row.initial();
    }
  }
  return { fields: fields as Partial<VideoProject>, nextId: next };
}
