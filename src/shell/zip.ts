/** ZIP archives whose entries are stored as they are: media is compressed already. */
import { yieldToEventLoop } from '../base';
import { DIRECTORY, END, LARGE_END, LARGE_FIELD, LOCAL, LOCATOR, MOST_BYTES, MOST_ENTRIES } from './zip-format';

export interface ZipEntry {
  /** The path inside the archive. */
  name: string;
  data: Uint8Array | Blob;
}

const NAMES_ARE_UTF8 = 0x0800;
const VERSION = 20;
/** Of readers that know the large form. */
const VERSION_64 = 45;
/** The systems that an entry can come from. Linux's unzip reads names from the first as code page 850, UTF-8 or not. */
const MS_DOS = 0;
const WINDOWS = 10;
/** Data is summed in pieces, so that the page goes on and a large file never lies in memory whole. */
const PIECE = 8 * 1024 * 1024;

let crcTables: Uint32Array | null = null;

/** Eight tables of 256: with one for each distance from the end, eight bytes are summed at once. */
function makeCrcTables(): Uint32Array {
  const tables = new Uint32Array(8 * 256);
  for (let n = 0; n < 256; n++) {
    let c = n;
    for (let bit = 0; bit < 8; bit++) c = c & 1 ? 0xedb88320 ^ (c >>> 1) : c >>> 1;
    tables[n] = c;
  }
  for (let n = 256; n < tables.length; n++) {
    const nearer = tables[n - 256]!;
    tables[n] = tables[nearer & 255]! ^ (nearer >>> 8);
  }
  return tables;
}

/** The checksum of ZIP and PNG. `before` is the result for the bytes that came first. */
export function crc32(bytes: Uint8Array, before = 0): number {
  crcTables ??= makeCrcTables();
  const t = crcTables;
  let c = ~before;
  let i = 0;
  for (; i + 8 <= bytes.length; i += 8) {
    c ^= bytes[i]! | (bytes[i + 1]! << 8) | (bytes[i + 2]! << 16) | (bytes[i + 3]! << 24);
    c =
      t[1792 + (c & 255)]! ^
      t[1536 + ((c >>> 8) & 255)]! ^
      t[1280 + ((c >>> 16) & 255)]! ^
      t[1024 + (c >>> 24)]! ^
      t[768 + bytes[i + 4]!]! ^
      t[512 + bytes[i + 5]!]! ^
      t[256 + bytes[i + 6]!]! ^
      t[bytes[i + 7]!]!;
  }
  for (; i < bytes.length; i++) c = t[(c ^ bytes[i]!) & 255]! ^ (c >>> 8);
  return ~c >>> 0;
}

/** The checksum, and the data for the archive: browsers take no more than 2 GB of memory at once. */
async function readData(
  data: Uint8Array | Blob,
  signal?: AbortSignal,
): Promise<{ crc: number; body: BlobPart[] }> {
  const size = data instanceof Blob ? data.size : data.length;
  const isLong = !(data instanceof Blob) && size > PIECE;
  const body: BlobPart[] = isLong ? [] : [data as BlobPart];
  let crc = 0;
  for (let at = 0; at < size; at += PIECE) {
    signal?.throwIfAborted();
    if (data instanceof Blob) {
      crc = crc32(new Uint8Array(await data.slice(at, at + PIECE).arrayBuffer()), crc);
    } else {
      const piece = data.subarray(at, at + PIECE);
      crc = crc32(piece, crc);
      if (!isLong) continue;
      body.push(new Blob([piece as BlobPart]));
      await yieldToEventLoop();
    }
  }
  return { crc, body };
}

/** "a.wav", "a.wav" becomes "a.wav", "a (2).wav". */
function distinctNames(names: readonly string[]): string[] {
  const taken = new Set<string>();
  return names.map((name) => {
    const dot = name.lastIndexOf('.');
    const cut = dot > name.lastIndexOf('/') + 1 ? dot : name.length;
    let free = name;
    for (let n = 2; taken.has(free); n++) free = `${name.slice(0, cut)} (${n})${name.slice(cut)}`;
    taken.add(free);
    return free;
  });
}

/** What a header has no room for, in the order that the format sets: nothing when it all fits. */
function largeField(...values: readonly number[]): Uint8Array<ArrayBuffer> {
  const large = values.filter((value) => value >= MOST_BYTES);
  if (large.length === 0) return new Uint8Array();
  const field = new DataView(new ArrayBuffer(4 + 8 * large.length));
  field.setUint16(0, LARGE_FIELD, true);
  field.setUint16(2, 8 * large.length, true);
  for (const [i, value] of large.entries()) field.setBigUint64(4 + 8 * i, BigInt(value), true);
  return new Uint8Array(field.buffer);
}

/** Where the directory lies, for archives that the plain record at the end can't describe. */
function largeEnd(count: number, size: number, start: number): ArrayBuffer[] {
  const record = new DataView(new ArrayBuffer(52));
  record.setBigUint64(0, 44n, true);
  record.setUint16(8, VERSION_64, true);
  record.setUint16(10, VERSION_64, true);
  for (const [i, value] of [count, count, size, start].entries()) {
    record.setBigUint64(20 + 8 * i, BigInt(value), true);
  }
  const locator = new DataView(new ArrayBuffer(16));
  locator.setBigUint64(4, BigInt(start + size), true);
  locator.setUint32(12, 1, true);
  return [signature(LARGE_END), record.buffer, signature(LOCATOR), locator.buffer];
}

/**
 * Writes the archive as a sequence of headers and the callers' own data, without joining them in memory. Of any size:
 * what goes beyond 4 GB or 65,534 entries is told in the format's large form.
 */
export async function zipMany(entries: readonly ZipEntry[], signal?: AbortSignal): Promise<Blob> {
  const encoder = new TextEncoder();
  const names = distinctNames(entries.map((entry) => entry.name)).map((name) => encoder.encode(name));

  const now = new Date();
  const time = now.getHours() * 2048 + now.getMinutes() * 32 + (now.getSeconds() >> 1);
  const date = (now.getFullYear() - 1980) * 512 + (now.getMonth() + 1) * 32 + now.getDate();

  const parts: BlobPart[] = [];
  const directory: BlobPart[] = [];
  let offset = 0;
  let directorySize = 0;
  for (const [i, { data }] of entries.entries()) {
    const name = names[i]!;
    const size = data instanceof Blob ? data.size : data.byteLength;
    // Unpacked and packed.
    const sizes = largeField(size, size);
    const inDirectory = largeField(size, size, offset);
    const version = inDirectory.length > 0 ? VERSION_64 : VERSION;
    // The 26 bytes that both headers share: version needed to the length of the extra field.
    const shared = (extra: Uint8Array) => {
      const view = new DataView(new ArrayBuffer(26));
      view.setUint16(0, version, true);
      view.setUint16(2, NAMES_ARE_UTF8, true);
      view.setUint16(6, time, true);
      view.setUint16(8, date, true);
      view.setUint32(10, crc, true);
      view.setUint32(14, Math.min(size, MOST_BYTES), true);
      view.setUint32(18, Math.min(size, MOST_BYTES), true);
      view.setUint16(22, name.length, true);
      view.setUint16(24, extra.length, true);
      return view.buffer;
    };
    const { crc, body } = await readData(data, signal);

    parts.push(signature(LOCAL), shared(sizes), name, sizes, ...body);

    const central = new DataView(new ArrayBuffer(14));
    central.setUint32(10, Math.min(offset, MOST_BYTES), true);
    const madeBy = new Uint8Array([version, name.every((byte) => byte < 128) ? MS_DOS : WINDOWS]);
    directory.push(signature(DIRECTORY), madeBy, shared(inDirectory), central.buffer, name, inDirectory);
    directorySize += 46 + name.length + inDirectory.length;
    offset += 30 + name.length + sizes.length + size;
  }

  const isLarge = entries.length >= MOST_ENTRIES || directorySize >= MOST_BYTES || offset >= MOST_BYTES;
  if (isLarge) directory.push(...largeEnd(entries.length, directorySize, offset));
  const end = new DataView(new ArrayBuffer(18));
  end.setUint16(4, Math.min(entries.length, MOST_ENTRIES), true);
  end.setUint16(6, Math.min(entries.length, MOST_ENTRIES), true);
  end.setUint32(8, Math.min(directorySize, MOST_BYTES), true);
  end.setUint32(12, Math.min(offset, MOST_BYTES), true);
  return new Blob([...parts, ...directory, signature(END), end.buffer], { type: 'application/zip' });
}

export function zipOne(name: string, data: Uint8Array | Blob): Promise<Blob> {
  return zipMany([{ name, data }]);
}

function signature(value: number): ArrayBuffer {
  const view = new DataView(new ArrayBuffer(4));
  view.setUint32(0, value, true);
  return view.buffer;
}
