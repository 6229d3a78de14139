/** ZIP archives whose entries are stored as they are: media is compressed already. */
import { Failure } from './failure';

export interface ZipEntry {
  /** The path inside the archive. */
  name: string;
  data: Uint8Array | Blob;
}

const NAMES_ARE_UTF8 = 0x0800;
const VERSION = 20;
/** The format's plain form counts entries in 16 bits and bytes in 32. */
const MOST_ENTRIES = 0xffff;
const MOST_BYTES = 0xffffffff;
/** A blob is read and summed in pieces, so that an archive of large files never lies in memory whole. */
const PIECE = 8 * 1024 * 1024;

let crcTable: Uint32Array | null = null;

function makeCrcTable(): Uint32Array {
  const table = new Uint32Array(256);
  for (let n = 0; n < 256; n++) {
    let c = n;
    for (let bit = 0; bit < 8; bit++) c = c & 1 ? 0xedb88320 ^ (c >>> 1) : c >>> 1;
    table[n] = c >>> 0;
  }
  return table;
}

/** The checksum of ZIP and PNG. `before` is the result for the bytes that came first. */
export function crc32(bytes: Uint8Array, before = 0): number {
  crcTable ??= makeCrcTable();
  let c = ~before;
  for (let i = 0; i < bytes.length; i++) c = crcTable[(c ^ bytes[i]!) & 255]! ^ (c >>> 8);
  return ~c >>> 0;
}

async function crcOf(data: Uint8Array | Blob): Promise<number> {
  if (!(data instanceof Blob)) return crc32(data);
  let crc = 0;
  for (let at = 0; at < data.size; at += PIECE) {
    crc = crc32(new Uint8Array(await data.slice(at, at + PIECE).arrayBuffer()), crc);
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
  const encoder = new TextEncoder();
  const names = distinctNames(entries.map((entry) => entry.name)).map((name) => encoder.encode(name));
  const sizes = entries.map(({ data }) => (data instanceof Blob ? data.size : data.byteLength));
  const total = sizes.reduce((sum, size, i) => sum + size + 76 + 2 * names[i]!.length, 22);
  if (entries.length >= MOST_ENTRIES || total >= MOST_BYTES) throw new Failure('too_large');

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
    directory.push(signature(0x02014b50), new Uint8Array([VERSION, 0]), shared.buffer, central.buffer, name);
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
