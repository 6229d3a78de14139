/** What a service keeps: a small file for each record, and beside it the data that belongs to one. */
import { createWriteStream } from 'node:fs';
import { mkdir, open, readdir, readFile, rename, rm, stat, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { Readable } from 'node:stream';
import { pipeline } from 'node:stream/promises';
import type { ReadableStream as NodeStream } from 'node:stream/web';
import * as v from 'valibot';
import { warn } from './log';

export const newId = () => crypto.randomUUID().replaceAll('-', '');

/** Writes a file to the disk itself: a power cut soon after would leave an empty one with its name. */
export async function writeThrough(file: string, content: string | Uint8Array): Promise<void> {
  const handle = await open(file, 'w');
  try {
    await handle.writeFile(content);
    await handle.datasync();
  } finally {
    await handle.close();
  }
}

/** Whoever reads a file meanwhile, or after an end in the middle, finds the old one or the new one, and always a whole. */
export async function replaceFile(
  file: string,
  content: string | Uint8Array,
  fresh = `${file}.${newId()}.new`,
): Promise<void> {
  try {
    await writeThrough(fresh, content);
    await rename(fresh, file);
  } catch (error) {
    // What a full disk has taken of it is needed for others.
    await rm(fresh, { force: true });
    throw error;
  }
}

export interface Records<T> {
  get(id: string): Promise<T | null>;
  /** Answers what stands in its file. */
  put(id: string, record: T): Promise<string>;
  /** Changes a record as it stands by then, one change after the other. It must be there. */
  change(id: string, change: (record: T) => T): Promise<void>;
  remove(id: string): Promise<void>;
  list(): Promise<{ id: string; record: T }[]>;
  /** Where the data of a record lies. */
  data(id: string): string;
}

/** One of them never hides the others. It stays, since somebody may be able to mend it. */
export function damaged(what: string): null {
  warn(`This record is damaged, and passed over: ${what}. Mend it, or put it back from a backup.`);
  return null;
}

let lastChange: Promise<void> = Promise.resolve();

export function recordsIn<S extends v.GenericSchema>(folder: string, schema: S): Records<v.InferOutput<S>> {
  const file = (id: string, ending: string) => {
    // Ids come from outside.
    if (!/^[\w-]{1,80}$/.test(id)) throw new Error('That is no id.');
    return join(folder, `${id}.${ending}`);
  };
  const records: Records<v.InferOutput<S>> = {
    data: (id) => file(id, 'data'),
    async get(id) {
      if (!/^[\w-]{1,80}$/.test(id)) return null;
      const text = await readFile(file(id, 'json'), 'utf8').catch((error: NodeJS.ErrnoException) => {
        // One that can't be read right now is still there, and nobody may begin it anew.
        if (error.code !== 'ENOENT') throw error;
        return null;
      });
      return text === null ? null : v.parse(schema, JSON.parse(text));
    },
    async put(id, record) {
      await mkdir(folder, { recursive: true });
      const text = JSON.stringify(record);
      await replaceFile(file(id, 'json'), text);
      return text;
    },
    change(id, change) {
      const work = lastChange.then(async () => {
        const record = await records.get(id);
        if (record === null) throw new Error('That record has gone.');
        await records.put(id, change(record));
      });
      lastChange = work.catch(() => {});
      return work;
    },
    async remove(id) {
      await rm(file(id, 'json'), { force: true });
      await rm(file(id, 'data'), { force: true });
    },
    async list() {
      const names = await readdir(folder).catch(() => []);
      const ids = names.flatMap((name) => (name.endsWith('.json') ? [name.slice(0, -5)] : []));
      const found = await Promise.all(
        ids.map(async (id) => ({ id, record: await records.get(id).catch(() => damaged(join(folder, id))) })),
      );
      return found.flatMap(({ id, record }) => (record === null ? [] : [{ id, record }]));
    },
  };
  return records;
}

export const sizeOf = (file: string) =>
  stat(file).then(
    ({ size }) => size,
    () => 0,
  );

/** Writes what a request brings behind what is there; also what comes before the connection breaks. */
export async function append(file: string, body: ReadableStream | null, from: number): Promise<void> {
  if (!body) {
    await writeFile(file, '', { flag: 'a' });
    return;
  }
  const flags = from > 0 ? 'r+' : 'w';
  await pipeline(Readable.fromWeb(body as NodeStream), createWriteStream(file, { flags, start: from }));
}
