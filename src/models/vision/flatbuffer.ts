/** Writes small FlatBuffers, the format of the files of vision models. Whatever is referred to lies further on. */

/** A field of a table, or a member of a list. */
export type Part =
  | { int: number }
  | { text: string }
  | { bytes: Uint8Array }
  | { floats: readonly number[] }
  | { list: readonly Part[] }
  /** By field number; fields that are missing have their default. */
  | { table: readonly (Part | undefined)[] }
  /** Lies at this place of the bytes that will follow. */
  | { after: number };

const ALIGNMENT = 16;

/** The root table and what belongs to it, padded so that other bytes can follow. */
export function writeFlatBuffer(root: Part, identifier: string): Uint8Array<ArrayBuffer> {
  const bytes: number[] = [];
  const references: { at: number; to: Part }[] = [];

  const put = (value: number, size: number, at = bytes.length) => {
    for (let i = 0; i < size; i++) bytes[at + i] = (value >>> (8 * i)) & 255;
  };
  const align = (size: number, before = 0) => {
    while ((bytes.length + before) % size) bytes.push(0);
  };
  const putField = (part: Part) => {
    if ('int' in part) return put(part.int, 4);
    references.push({ at: bytes.length, to: part });
    put(0, 4);
  };

  /** Answers where it begins. */
  const write = (part: Part): number => {
    if ('table' in part) {
      const fields = part.table;
      align(4, 2 * fields.length);
      const layout = bytes.length;
      put(4 + 2 * fields.length, 2);
      put(4 + 4 * fields.filter(Boolean).length, 2);
      let offset = 4;
      for (const field of fields) {
        put(field ? offset : 0, 2);
        if (field) offset += 4;
      }
      const start = bytes.length;
      put(start - layout, 4);
      for (const field of fields) if (field) putField(field);
      return start;
    }
    if ('bytes' in part) align(ALIGNMENT, 4);
    else align(4);
    const start = bytes.length;
    if ('text' in part) {
      const text = new TextEncoder().encode(part.text);
      put(text.length, 4);
      bytes.push(...text, 0);
    } else if ('bytes' in part) {
      put(part.bytes.length, 4);
      for (const byte of part.bytes) bytes.push(byte);
    } else if ('floats' in part) {
      put(part.floats.length, 4);
      bytes.push(...new Uint8Array(Float32Array.from(part.floats).buffer));
    } else if ('list' in part) {
      put(part.list.length, 4);
      for (const member of part.list) putField(member);
    }
    return start;
  };

  putField(root);
  bytes.push(...new TextEncoder().encode(identifier));
  const later: { at: number; after: number }[] = [];
  for (let next = references.shift(); next; next = references.shift()) {
    const { at, to } = next;
    if ('after' in to) later.push({ at, after: to.after });
    else put(write(to) - at, 4, at);
  }
  align(ALIGNMENT);
  for (const { at, after } of later) put(bytes.length + after - at, 4, at);
  return Uint8Array.from(bytes);
}
