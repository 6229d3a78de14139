/**
 * A project with its sounds apart, each as a file of 32-bit floats. In the project, the file's name stands in the
 * sound's place.
 */
import type { ZipArchive, ZipEntry } from '../../shell';

/** How lists are told in the files' names: "t2-take1-ch0" is the left channel of the third track's second take. */
const LISTS: Readonly<Record<string, string>> = { tracks: 't', takes: 'take', ch: 'ch' };

export function packSounds(project: object): { data: unknown; sounds: ZipEntry[] } {
  const sounds: ZipEntry[] = [];
  const pack = (value: unknown, way: readonly string[], list = ''): unknown => {
    if (value instanceof Float32Array) {
      const name = `audio/${way.join('-')}.f32`;
      sounds.push({ name, data: new Uint8Array(value.buffer, value.byteOffset, value.byteLength) });
      return name;
    }
    if (Array.isArray(value)) return value.map((item, i) => pack(item, [...way, `${list}${i}`]));
    if (typeof value !== 'object' || value === null) return value;
    return Object.fromEntries(
      Object.entries(value).map(([key, item]) => [key, pack(item, way, LISTS[key] ?? key)]),
    );
  };
  return { data: pack(project, []), sounds };
}

/** More than fits into a page: thirteen hours of stereo. */
const MOST_BYTES = 2 ** 34;
/** Browsers read no file of more than 2 GB at once. */
const PIECE = 32 * 1024 ** 2;

async function soundOf(file: Blob): Promise<Float32Array> {
  const bytes = new Uint8Array(file.size);
  for (let at = 0; at < file.size; at += PIECE) {
    bytes.set(new Uint8Array(await file.slice(at, at + PIECE).arrayBuffer()), at);
  }
  return new Float32Array(bytes.buffer);
}

/** Fails when a sound is missing or damaged, or there are more than anybody could open. */
export async function unpackSounds(archive: ZipArchive, data: unknown): Promise<unknown> {
  let size = 0;
  const read = async (name: unknown) => {
    const file = await archive.get(String(name));
    if (!file) throw new Error('A sound is missing.');
    size += file.size;
    if (size > MOST_BYTES) throw new Error('Too much sound.');
    return soundOf(file);
  };
  const unpack = async (value: unknown, key = ''): Promise<unknown> => {
    if (typeof value !== 'object' || value === null) return value;
    if (Array.isArray(value)) {
      const items: unknown[] = [];
      for (const item of value) items.push(await (key === 'ch' ? read(item) : unpack(item)));
      return items;
    }
    const fields: [string, unknown][] = [];
    for (const [name, field] of Object.entries(value)) fields.push([name, await unpack(field, name)]);
    return Object.fromEntries(fields);
  };
  return unpack(data);
}
