/**
 * A record's large arrays and files rest under keys of their own, so that storing it again writes only what has
 * changed. Here a record is taken apart and put together.
 */

/** What can be large in a record. */
export type Bulk = ArrayBuffer | ArrayBufferView | Blob;

/** The properties that lead from the record to a place in it; none for the record itself. */
export type Way = readonly (string | number)[];

export interface Part {
  readonly data: Bulk;
  /** Each place in the record that holds this very object. */
  readonly at: readonly Way[];
}

export interface Apart {
  /** The record with `null` in place of its parts. */
  readonly rest: unknown;
  readonly parts: readonly Part[];
}

/** A record stays whole when its arrays come to less than this, in bytes, and it has no files. */
const WHOLE = 1024 * 1024;
/** Smaller arrays stay in the record. */
const LEAST = 64 * 1024;

export function sizeOf(data: Bulk): number {
  return data instanceof Blob ? data.size : data.byteLength;
}

function isBulk(item: object): item is Bulk {
  return ArrayBuffer.isView(item) || item instanceof ArrayBuffer || item instanceof Blob;
}

/** A short view of a long buffer would drag the whole buffer along. */
function withoutSurroundings(data: Bulk): Bulk {
  if (!ArrayBuffer.isView(data) || data.buffer.byteLength - data.byteLength < LEAST) return data;
  const own = data.buffer.slice(data.byteOffset, data.byteOffset + data.byteLength);
  return new (data.constructor as new (buffer: ArrayBufferLike) => ArrayBufferView)(own);
}

function isObject(item: unknown): item is object {
  return typeof item === 'object' && item !== null;
}

function isPlain(item: object): boolean {
  const prototype = Object.getPrototypeOf(item);
  return prototype === Object.prototype || prototype === null;
}

export function takeApart(record: unknown): Apart {
  const parts = new Map<Bulk, Way[]>();
  const copies = new Map<object, unknown>();
  let size = 0;
  let hasFiles = false;

  const visit = (item: object, way: Way): unknown => {
    if (isBulk(item)) {
      // Files always go apart: one that is written while the page closes may be cut off, and the record with it.
      const isFile = item instanceof Blob;
      if (!isFile && sizeOf(item) < LEAST) return withoutSurroundings(item);
      hasFiles ||= isFile;
      const places = parts.get(item);
      if (places) {
        places.push(way);
      } else {
        parts.set(item, [way]);
        size += sizeOf(item);
      }
      return null;
    }
    if (copies.has(item)) return copies.get(item);
    if (Array.isArray(item)) {
      const list: unknown[] = new Array(item.length);
      copies.set(item, list);
      item.forEach((member, i) => {
        list[i] = isObject(member) ? visit(member, [...way, i]) : member;
      });
      return list;
    }
    if (!isPlain(item)) return item;
    const copy: Record<string, unknown> = {};
    copies.set(item, copy);
    for (const [key, member] of Object.entries(item)) {
      copy[key] = isObject(member) ? visit(member, [...way, key]) : member;
    }
    return copy;
  };

  const rest = isObject(record) ? visit(record, []) : record;
  const found = [...parts].map(([data, at]) => ({ data, at }));
  if (size >= WHOLE || hasFiles) return { rest, parts: found };
  const small = found.map(({ data, at }) => ({ data: withoutSurroundings(data), at }));
  return { rest: putTogether({ rest, parts: small }), parts: [] };
}

/** Puts the parts back in their places; changes `rest`. */
export function putTogether({ rest, parts }: Apart): unknown {
  const whole = { record: rest } as Record<string, unknown>;
  for (const { data, at } of parts) {
    for (const way of at) {
      const steps = ['record', ...way];
      const last = steps.pop() as string;
      let holder = whole;
      for (const step of steps) holder = holder[step] as Record<string, unknown>;
      holder[last] = data;
    }
  }
  return whole['record'];
}
