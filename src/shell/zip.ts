/** ZIP archives whose entries are stored as they are: media is compressed already. */
import { Failure } from './failure';
import { yieldToEventLoop } from './waiting';

export interface ZipEntry {
  /** The path inside the archive. */
  name: string;
  data: Uint8Array | Blob;
}

const NAMES_ARE_UTF8 = 0x0800;
const VERSION = 20;
/** The systems that an entry can come from. Linux's unzip reads names from the first as code page 850, UTF-8 or not. */
const MS_DOS = 0;
const WINDOWS = 10;
/** The format's plain form counts entries in 16 bits and bytes in 32. */
const MOST_ENTRIES = 0xffff;
const MOST_BYTES = 0xffffffff;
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

async function crcOf(data: Uint8Array | Blob): Promise<number> {
  const size = data instanceof Blob ? data.size : data.length;
  let crc = 0;
  for (let at = 0; at < size; at += PIECE) {
    if (data instanceof Blob) {
      crc = crc32(new Uint8Array(await data.slice(at, at + PIECE).arrayBuffer()), crc);
    } else {
      crc = crc32(data.subarray(at, at + PIECE), crc);
      if (size > PIECE) await yieldToEventLoop();
    }
  }
  return crc;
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

/** Writes the archive as a sequence of headers and the callers' own data, without joining them in memory. */
export async function zipMany(entries: readonly ZipEntry[]): Promise<Blob> {
  if (entries.length >= MOST_ENTRIES) throw new Failure('too_large');
  const encoder = new TextEncoder();
  const names = distinctNames(entries.map((entry) => entry.name)).map((name) => encoder.encode(name));
  const sizes = entries.map(({ data }) => (data instanceof Blob ? data.size : data.byteLength));
  const total = sizes.reduce((sum, size, i) => sum + size + 76 + 2 * names[i]!.length, 22);
  if (total >= MOST_BYTES) throw new Failure('too_large');

  const now = new Date();
  const time = now.getHours() * 2048 + now.getMinutes() * 32 + (now.getSeconds() >> 1);
  const date = (now.getFullYear() - 1980) * 512 + (now.getMonth() + 1) * 32 + now.getDate();

  const parts: BlobPart[] = [];
  const directory: BlobPart[] = [];
  let offset = 0;
  let directorySize = 0;
  for (const [i, { data }] of entries.entries()) {
    const name = names[i]!;
    // The 26 bytes that both headers share: version needed to name length and no extra field.
    const shared = new DataView(new ArrayBuffer(26));
    shared.setUint16(0, VERSION, true);
    shared.setUint16(2, NAMES_ARE_UTF8, true);
    shared.setUint16(6, time, true);
    shared.setUint16(8, date, true);
    shared.setUint32(10, await crcOf(data), true);
    shared.setUint32(14, sizes[i]!, true);
    shared.setUint32(18, sizes[i]!, true);
    shared.setUint16(22, name.length, true);

    parts.push(signature(0x04034b50), shared.buffer, name, data as BlobPart);

    const central = new DataView(new ArrayBuffer(14));
    central.setUint32(10, offset, true);
    const madeBy = new Uint8Array([VERSION, name.every((byte) => byte < 128) ? MS_DOS : WINDOWS]);
    directory.push(signature(0x02014b50), madeBy, shared.buffer, central.buffer, name);
    directorySize += 46 + name.length;
    offset += 30 + name.length + sizes[i]!;
  }

  const end = new DataView(new ArrayBuffer(18));
  end.setUint16(4, entries.length, true);
  end.setUint16(6, entries.length, true);
  end.setUint32(8, directorySize, true);
  end.setUint32(12, offset, true);
  return new Blob([...parts, ...directory, signature(0x06054b50), end.buffer], { type: 'application/zip' });
}

export function zipOne(name: string, data: Uint8Array | Blob): Promise<Blob> {
  return zipMany([{ name, data }]);
}

function signature(value: number): ArrayBuffer {
  const view = new DataView(new ArrayBuffer(4));
  view.setUint32(0, value, true);
  return view.buffer;
}
