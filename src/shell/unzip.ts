/** Reads ZIP archives, also large ones: entries are taken from the file when they are asked for. */
import { Failure, yieldToEventLoop } from '../base';
import { DIRECTORY, END, LARGE_END, LARGE_FIELD, LOCAL, LOCATOR, MOST_BYTES, MOST_ENTRIES } from './zip-format';

export interface ZipArchive {
  /** In the order of the archive's directory. */
  readonly names: readonly string[];
  /** The entry's data; none for a name that isn't there, or for more bytes than were asked for. */
  get(name: string, most?: number): Promise<Blob | null>;
}

interface Entry {
  method: number;
  /** As it lies in the archive, and unpacked. */
  packed: number;
  size: number;
  /** Where its local header lies. */
  at: number;
}

const LARGE_END_BYTES = 56;
const LOCATOR_BYTES = 20;
const END_BYTES = 22;
const LONGEST_COMMENT = 0xffff;
/** What is unpacked goes from memory to the browser's files in pieces of this size. */
const PIECE = 8 * 1024 * 1024;

async function view(file: Blob, from: number, to: number): Promise<DataView> {
  return new DataView(await file.slice(from, to).arrayBuffer());
}

function findEnd(tail: DataView): number {
  for (let at = tail.byteLength - END_BYTES; at >= 0; at--) if (tail.getUint32(at, true) === END) return at;
  throw new Failure('zip');
}

interface Directory {
  count: number;
  length: number;
  start: number;
}

/** A 64-bit number; those that no file reaches are refused. */
function largeNumber(data: DataView, at: number): number {
  const value = at + 8 <= data.byteLength ? Number(data.getBigUint64(at, true)) : Number.NaN;
  if (!Number.isSafeInteger(value)) throw new Failure('zip');
  return value;
}

async function findDirectory(file: Blob): Promise<Directory> {
  const from = Math.max(0, file.size - END_BYTES - LONGEST_COMMENT - LOCATOR_BYTES);
  const tail = await view(file, from, file.size);
  const end = findEnd(tail);
  const plain = {
    count: tail.getUint16(end + 10, true),
    length: tail.getUint32(end + 12, true),
    start: tail.getUint32(end + 16, true),
  };
  const locator = end - LOCATOR_BYTES;
  const isFull = plain.count === MOST_ENTRIES || plain.length === MOST_BYTES || plain.start === MOST_BYTES;
  // A plain archive may hold exactly as many.
  if (!isFull || locator < 0 || tail.getUint32(locator, true) !== LOCATOR) return plain;
  const at = largeNumber(tail, locator + 8);
  const record = await view(file, at, at + LARGE_END_BYTES);
  if (record.byteLength < LARGE_END_BYTES || record.getUint32(0, true) !== LARGE_END) throw new Failure('zip');
  return {
    count: largeNumber(record, 32),
    length: largeNumber(record, 40),
    start: largeNumber(record, 48),
  };
}

/** An entry of the directory, whose extra fields lie between these places; they tell what is too large for it. */
function readEntry(directory: DataView, at: number, extra: number, end: number): Entry {
  const entry = {
    size: directory.getUint32(at + 24, true),
    packed: directory.getUint32(at + 20, true),
    at: directory.getUint32(at + 42, true),
  };
  for (let field = extra; field + 4 <= end; field += 4 + directory.getUint16(field + 2, true)) {
    if (directory.getUint16(field, true) !== LARGE_FIELD) continue;
    let next = field + 4;
    for (const key of ['size', 'packed', 'at'] as const) {
      if (entry[key] !== MOST_BYTES) continue;
      entry[key] = largeNumber(directory, next);
      next += 8;
    }
  }
  return { ...entry, method: directory.getUint16(at + 10, true) };
}

/** Fails with "zip" when the file is no archive, or one that was cut short. */
export async function openZip(given: Blob | Uint8Array): Promise<ZipArchive> {
  const file = given instanceof Blob ? given : new Blob([given as Uint8Array<ArrayBuffer>]);
  const { count, length, start } = await findDirectory(file);
  if (start + length > file.size) throw new Failure('zip');

  const entries = new Map<string, Entry>();
  const directory = await view(file, start, start + length);
  const decoder = new TextDecoder();
  for (let i = 0, at = 0; i < count; i++) {
    if (at + 46 > directory.byteLength || directory.getUint32(at, true) !== DIRECTORY) throw new Failure('zip');
    const nameEnd = at + 46 + directory.getUint16(at + 28, true);
    const end = nameEnd + directory.getUint16(at + 30, true);
    if (end > directory.byteLength) throw new Failure('zip');
    const name = decoder.decode(new Uint8Array(directory.buffer, at + 46, nameEnd - at - 46));
    entries.set(name, readEntry(directory, at, nameEnd, end));
    at = end + directory.getUint16(at + 32, true);
  }
  // Entries that share their data could unpack to any size.
  const packed = [...entries.values()].reduce((sum, entry) => sum + entry.packed, 0);
  if (packed > file.size) throw new Failure('zip');
  const unpacked = new Map<Entry, Promise<Blob>>();
  return {
    names: [...entries.keys()],
    async get(name, most = Infinity) {
      const entry = entries.get(name);
      if (!entry || entry.size > most) return null;
      const data = unpacked.get(entry) ?? read(file, entry);
      unpacked.set(entry, data);
      return data;
    },
  };
}

async function read(file: Blob, { method, packed, size, at }: Entry): Promise<Blob> {
  const header = await view(file, at, at + 30);
  if (header.byteLength < 30 || header.getUint32(0, true) !== LOCAL) throw new Failure('zip');
  const from = at + 30 + header.getUint16(26, true) + header.getUint16(28, true);
  if (from + packed > file.size) throw new Failure('zip');
  const data = file.slice(from, from + packed);
  if (method === 0) return data;
  if (method !== 8) throw new Failure('method');
  return inflate(data, size);
}

/** Stops at the size that the archive states. */
async function inflate(data: Blob, size: number): Promise<Blob> {
  const pieces: Blob[] = [];
  let parts: Uint8Array<ArrayBuffer>[] = [];
  let waiting = 0;
  let length = 0;
  const putAway = async () => {
    pieces.push(new Blob(parts));
    parts = [];
    waiting = 0;
    // What is read comes so fast that nothing else would have its turn.
    await yieldToEventLoop();
  };
  const reader = data.stream().pipeThrough(new DecompressionStream('deflate-raw')).getReader();
  for (;;) {
    const { done, value } = await reader.read();
    if (done) break;
    length += value.length;
    waiting += value.length;
    if (length > size) {
      await reader.cancel();
      throw new Failure('zip');
    }
    parts.push(value as Uint8Array<ArrayBuffer>);
    if (waiting >= PIECE) await putAway();
  }
  if (length !== size) throw new Failure('zip');
  await putAway();
  return new Blob(pieces);
}
