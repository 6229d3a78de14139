/**
 * The database behind the store, for the page and for the store's worker. A record rests under its key, its parts
 * under [key, part].
 */
import { Failure } from '../../base';
import { freeMemory } from '../free-memory';
import { type Bulk, type Part, putTogether, type Way } from './parts';
import type { Piece } from './pieces';

const DATABASE = 'velmoran';
const OBJECTS = 's';

/** Where an array or a file rests: it is a part of its own, or pieces of several. */
export type Place = string | readonly Piece[];

/** A record that was taken apart, as it rests. */
export interface PartedRecord {
  /** Tells it from a record that rests whole. */
  velmoranParts: 1;
  rest: unknown;
  parts: { id: Place /** "Blob", or the array's type. */; type: string; size: number; at: readonly Way[] }[];
}

let opening: Promise<IDBDatabase> | null = null;

/** The database as it is now: another version of the program may have upgraded it. */
function open(version?: number): Promise<IDBDatabase> {
  return new Promise((resolve, reject) => {
    const request = indexedDB.open(DATABASE, version);
    request.onupgradeneeded = () => {
      if (!request.result.objectStoreNames.contains(OBJECTS)) request.result.createObjectStore(OBJECTS);
    };
    request.onerror = () => reject(request.error ?? new Failure('store'));
    request.onsuccess = () => {
      const database = request.result;
      if (!database.objectStoreNames.contains(OBJECTS)) {
        // Somebody looked into the database before it was made, and so left an empty one.
        database.close();
        resolve(open(database.version + 1));
        return;
      }
      // Another tab that upgrades or deletes the database waits for this one to let go.
      database.onversionchange = () => {
        database.close();
        opening = null;
      };
      database.onclose = () => {
        opening = null;
      };
      resolve(database);
    };
  });
}

/** Opened once. After a failure, which may have been the disk's of a moment, the next caller tries again. */
function theDatabase(): Promise<IDBDatabase> {
  opening ??= open().catch((error) => {
    opening = null;
    throw error;
  });
  return opening;
}

/** Opens the database ahead of use: a page that closes has no time for it. */
export function prepareDatabase(): void {
  // A failure is told to whoever uses it.
  theDatabase().catch(() => {});
}

/**
 * Runs requests in a transaction of their own; completes with their results once it is committed. A writing
 * one is committed without waiting for the page, which may be closing.
 */
export async function transact(
  mode: 'readonly' | 'readwrite',
  ask: (objects: IDBObjectStore) => IDBRequest[],
): Promise<unknown[]> {
  const database = await theDatabase();
  let transaction: IDBTransaction;
  try {
    transaction = database.transaction(OBJECTS, mode);
  } catch (error) {
    if (!(error instanceof DOMException && error.name === 'InvalidStateError')) throw error;
    // The connection was closed a moment ago.
    opening = null;
    return transact(mode, ask);
  }
  return new Promise((resolve, reject) => {
    try {
      const requests = ask(transaction.objectStore(OBJECTS));
      transaction.oncomplete = () => resolve(requests.map((request) => request.result));
      let cause: DOMException | null = null;
      transaction.onerror = ({ target }) => {
        const { error } = target as IDBRequest;
        // Those that only go down with another one tell nothing.
        if (error?.name !== 'AbortError') cause ??= error;
      };
      // Firefox itself says of the whole only that it was aborted.
      transaction.onabort = () => reject(cause ?? transaction.error ?? new Failure('store'));
      if (mode === 'readwrite') transaction.commit?.();
    } catch (error) {
      // A value that can't be stored; what was asked before it must not happen either.
      transaction.abort();
      reject(error);
    }
  });
}

export function partKey(key: string, id: string): IDBValidKey {
  return [key, id];
}

/** Every part of a record. A list sorts behind every text, so that an empty one closes the range. */
export function partsOf(key: string): IDBKeyRange {
  return IDBKeyRange.bound([key], [key, []], true, true);
}

/** Every part of a record but these. */
export function partsExcept(key: string, ids: readonly string[]): IDBKeyRange[] {
  const ends: IDBValidKey[] = [[key], ...[...ids].sort().map((id) => partKey(key, id)), [key, []]];
  return ends.slice(1).map((end, i) => IDBKeyRange.bound(ends[i], end, true, true));
}

/** The parts that these places lie in, each once. */
export function partsAt(places: readonly Place[]): string[] {
  return [
    ...new Set(places.flatMap((place) => (typeof place === 'string' ? place : place.map(([part]) => part)))),
  ];
}

/** Deletes the parts that no record names: a page that closed while it wrote them has left them. */
export async function dropLostParts(): Promise<void> {
  const database = await theDatabase();
  const objects = database.transaction(OBJECTS, 'readwrite').objectStore(OBJECTS);
  // Lists sort behind every text.
  const parts = objects.getAllKeys(IDBKeyRange.lowerBound([]));
  parts.onsuccess = () => {
    for (const key of new Set((parts.result as [string, string][]).map(([record]) => record))) {
      const record = objects.get(key);
      record.onsuccess = () => {
        const { result } = record;
        const named = isParted(result) ? partsAt(result.parts.map(({ id }) => id)) : [];
        for (const range of partsExcept(key, named)) objects.delete(range);
      };
    }
  };
}

function isParted(record: unknown): record is PartedRecord {
  return typeof record === 'object' && record !== null && 'velmoranParts' in record;
}

/** A record put together again, with the place and the id of each part. */
export interface ReadRecord {
  value: unknown;
  parts: { id: Place; way: Way }[];
}

/** `null` when an array in it has more than so many bytes. */
export async function readRecord(key: string, longest: number): Promise<ReadRecord | null> {
  const [record, keys, rows] = (await transact('readonly', (objects) => [
    objects.get(key),
    objects.getAllKeys(partsOf(key)),
    objects.getAll(partsOf(key)),
  ])) as [unknown, [string, string][], Blob[][]];
  if (!isParted(record)) return { value: record, parts: [] };
  if (record.parts.some(({ type, size }) => type !== 'Blob' && size > longest)) return null;
  const stored = new Map(keys.map(([, id], i) => [id, rows[i]]));
  const blobsAt = (place: Place) => {
    if (partsAt([place]).some((id) => !stored.get(id)?.length)) throw new Failure('store');
    if (typeof place === 'string') return stored.get(place)!;
    return place.map(([id, from, to]) => new Blob(stored.get(id)).slice(from, to));
  };
  const parts: Part[] = [];
  for (const { id, type, size, at } of record.parts) {
    const blobs = blobsAt(id);
    parts.push({ data: type === 'Blob' ? blobs[0]! : await readArray(blobs, type, size), at });
  }
  return {
    value: putTogether({ rest: record.rest, parts }),
    parts: record.parts.map(({ id, at }) => ({ id, way: at[0] ?? [] })),
  };
}

type ArrayType = new (buffer: ArrayBuffer) => ArrayBufferView;

const ARRAYS = [
  Float32Array,
  Float64Array,
  Int8Array,
  Uint8Array,
  Uint8ClampedArray,
  Int16Array,
  Uint16Array,
  Int32Array,
  Uint32Array,
  BigInt64Array,
  BigUint64Array,
  DataView,
] as readonly ArrayType[];

/** The name under which an array's type rests. */
export function typeOf(data: Bulk): string {
  if (data instanceof Blob) return 'Blob';
  return ARRAYS.find((type) => data instanceof type)?.name ?? 'ArrayBuffer';
}

async function readArray(blobs: readonly Blob[], type: string, size: number): Promise<Bulk> {
  const bytes = new Uint8Array(size);
  let at = 0;
  for (const blob of blobs) {
    const piece = new Uint8Array(await blob.arrayBuffer());
    bytes.set(piece, at);
    at += blob.size;
    freeMemory(piece);
  }
  const made = ARRAYS.find((known) => known.name === type);
  return made ? new made(bytes.buffer) : bytes.buffer;
}
