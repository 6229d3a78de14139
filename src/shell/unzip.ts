/** Reads ZIP archives, also large ones: entries are taken from the file when they are asked for. */
import { Failure } from './failure';

export interface ZipArchive {
  /** In the order of the archive's directory. */
  readonly names: readonly string[];
  /** The entry's data; none for a name that isn't there. */
  get(name: string): Promise<Blob | null>;
}

interface Entry {
  method: number;
  /** As it lies in the archive, and unpacked. */
  packed: number;
  size: number;
  /** Where its local header lies. */
  at: number;
}

const END = 0x06054b50;
const DIRECTORY = 0x02014b50;
const LOCAL = 0x04034b50;
const END_BYTES = 22;
const LONGEST_COMMENT = 0xffff;

async function view(file: Blob, from: number, to: number): Promise<DataView> {
  return new DataView(await file.slice(from, to).arrayBuffer());
}

function findEnd(tail: DataView): number {
  for (let at = tail.byteLength - END_BYTES; at >= 0; at--) if (tail.getUint32(at, true) === END) return at;
  throw new Failure('zip');
}

/** Fails with "zip" when the file is no archive, or one that was cut short. */
export async function openZip(given: Blob | Uint8Array): Promise<ZipArchive> {
  const file = given instanceof Blob ? given : new Blob([given as Uint8Array<ArrayBuffer>]);
  const tail = await view(file, Math.max(0, file.size - END_BYTES - LONGEST_COMMENT), file.size);
  const end = findEnd(tail);
  const count = tail.getUint16(end + 10, true);
  const length = tail.getUint32(end + 12, true);
  const start = tail.getUint32(end + 16, true);
  if (start + length > file.size) throw new Failure('zip');

  const entries = new Map<string, Entry>();
  const directory = await view(file, start, start + length);
  const decoder = new TextDecoder();
  for (let i = 0, at = 0; i < count; i++) {
    if (at + 46 > directory.byteLength || directory.getUint32(at, true) !== DIRECTORY) throw new Failure('zip');
    const nameEnd = at + 46 + directory.getUint16(at + 28, true);
    if (nameEnd > directory.byteLength) throw new Failure('zip');
    entries.set(decoder.decode(new Uint8Array(directory.buffer, at + 46, nameEnd - at - 46)), {
      method: directory.getUint16(at + 10, true),
      packed: directory.getUint32(at + 20, true),
      size: directory.getUint32(at + 24, true),
      at: directory.getUint32(at + 42, true),
    });
    at = nameEnd + directory.getUint16(at + 30, true) + directory.getUint16(at + 32, true);
  }
  return {
    names: [...entries.keys()],
    async get(name) {
      const entry = entries.get(name);
      return entry ? read(file, entry) : null;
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

/** Stops at the size that the archive states: a small file must not unpack to fill the memory. */
async function inflate(data: Blob, size: number): Promise<Blob> {
  const parts: Uint8Array<ArrayBuffer>[] = [];
  let length = 0;
  const reader = data.stream().pipeThrough(new DecompressionStream('deflate-raw')).getReader();
  for (;;) {
    const { done, value } = await reader.read();
    if (done) break;
    length += value.length;
    if (length > size) {
      await reader.cancel();
      throw new Failure('zip');
    }
    parts.push(value as Uint8Array<ArrayBuffer>);
  }
  if (length !== size) throw new Failure('zip');
  return new Blob(parts);
}
