/** Files of the site by their address: the copy that ships with the program and those saved on earlier visits. */
import { createHash, randomUUID } from 'node:crypto';
import { mkdir, open, readFile, rename, rm, writeFile } from 'node:fs/promises';
import { dirname, extname, join } from 'node:path';
import { mimeOf } from '../server/mime';

/** Links that do one thing once: their codes don't belong on the disk, and the page behind them is the same. */
const ONE_TIME = ['tool', 't', 'edit', 'shared', 'selftest'];

export interface SavedAnswer {
  body: Buffer;
  type: string;
}

/** The file behind a path, relative to the site's folder; `null` when the path leads nowhere in it. */
export function sitePath(path: string): string | null {
  let plain: string;
  try {
    plain = decodeURIComponent(path).replaceAll('\\', '/');
  } catch {
    return null;
  }
  if (plain.includes('..') || plain.includes('\0')) return null;
  if (plain.endsWith('/')) plain += 'index.html';
  else if (!extname(plain)) plain += '.html';
  return plain.replace(/^\/+/, '');
}

/** The copy of the site that ships with the program. */
export class ShippedSite {
  constructor(private readonly folder: string) {}

  async read(path: string): Promise<SavedAnswer | null> {
    const file = sitePath(path);
    if (!file) return null;
    const body = await readFile(join(this.folder, file)).catch(() => null);
    return body && { body, type: mimeOf(file) };
  }
}

/** What stands beside a saved body. */
interface SiteCacheRecord {
  type?: string;
  at?: number;
  /** The body's time of change: a record that belongs to another body isn't believed. */
  body?: number;
}

/** Copies of what the live site answered, a file for each address. */
export class SiteCache {
  constructor(private readonly folder: string) {}

  file(address: URL): string {
    const plain = new URL(address);
    const once = ONE_TIME.filter((name) => plain.searchParams.has(name));
    for (const name of once) plain.searchParams.delete(name);
    // Deleting writes the query anew, so an untouched one keeps its own text.
    const query = once.length > 0 ? plain.search : address.search;
    const key = createHash('sha1')
      .update(address.pathname + query)
      .digest('hex');
    const extension = extname(sitePath(address.pathname) ?? '').toLowerCase();
    return join(this.folder, key.slice(0, 2), key + extension);
  }

  async read(address: URL): Promise<SavedAnswer | null> {
    const file = this.file(address);
    const handle = await open(file).catch(() => null);
    if (!handle) return null;
    try {
      const [{ mtimeMs }, body, text] = await Promise.all([
        handle.stat(),
        handle.readFile(),
        readFile(`${file}.json`, 'utf8').catch(() => '{}'),
      ]);
      const record = readRecord(text);
      const belongs = record.body === undefined || record.body === mtimeMs;
      return { body, type: (belongs && record.type) || mimeOf(file) };
    } catch {
      return null;
    } finally {
      await handle.close();
    }
  }

  /** Keeps a whole answer; when that fails, the copy from before stays. */
  async write(address: URL, body: Uint8Array, type: string): Promise<void> {
    const file = this.file(address);
    const half = `${file}.${randomUUID()}.tmp`;
    try {
      await mkdir(dirname(file), { recursive: true });
      await writeFile(half, body);
      const handle = await open(half);
      const { mtimeMs } = await handle.stat().finally(() => handle.close());
      await rename(half, file);
      const record: SiteCacheRecord = { type, at: Date.now(), body: mtimeMs };
      await writeFile(half, JSON.stringify(record));
      await rename(half, `${file}.json`);
    } catch {
      await rm(half, { force: true }).catch(() => {});
    }
  }
}

function readRecord(text: string): SiteCacheRecord {
  try {
    const { type, body } = JSON.parse(text) as Record<string, unknown>;
    return {
      ...(typeof type === 'string' ? { type } : {}),
      ...(typeof body === 'number' ? { body } : {}),
    };
  } catch {
    return {};
  }
}
