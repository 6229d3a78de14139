/** Serves a folder as the site does: pages without their extension, byte ranges, long-lived hashed files. */
import { createReadStream } from 'node:fs';
import { readFile, stat } from 'node:fs/promises';
import type { IncomingMessage, ServerResponse } from 'node:http';
import { join, normalize, sep } from 'node:path';
import { pipeline } from 'node:stream/promises';
import { mimeOf } from './mime';
import { isPackable, PACKED_FORMS } from './packed';

/** A path as it counts, however it is written: "//%61" is "/a". */
export function plainPath(path: string): string | null {
  try {
    return normalize(decodeURIComponent(path));
  } catch {
    return null;
  }
}

/** Where a path leads in a folder; `null` when that is outside. */
export function pathInside(root: string, path: string): string | null {
  const plain = plainPath(path);
  if (plain === null) return null;
  const inside = join(root, plain);
  const isInside = inside === root || inside.startsWith(root + sep);
  return isInside && !plain.includes('\0') ? inside : null;
}

/** The file behind a site path: itself, or the page or index page of that name. */
async function findFile(root: string, path: string): Promise<FileOnDisk | null> {
  const inside = pathInside(root, path);
  if (inside === null) return null;
  for (const file of [inside, `${inside.replace(/[\\/]$/, '')}.html`, join(inside, 'index.html')]) {
    const found = await fileOnDisk(file);
    if (found) return found;
  }
  return null;
}

/**
 * The first and last byte that a Range header asks for; `null` when they lie outside the file. Several ranges at
 * once, and what isn't a range of bytes, count as not asked.
 */
function parseRange(header: string | undefined, size: number): [number, number] | null | undefined {
  const [, from = '', to = ''] = /^bytes=(\d*)-(\d*)$/.exec(header ?? '') ?? [];
  if (!from && !to) return undefined;
  const first = from ? Number(from) : Math.max(0, size - Number(to));
  const last = from && to ? Math.min(Number(to), size - 1) : size - 1;
  return first <= last ? [first, last] : null;
}

export interface FileOnDisk {
  file: string;
  size: number;
  changed: Date;
}

export async function fileOnDisk(file: string): Promise<FileOnDisk | null> {
  const found = await stat(file).catch(() => null);
  return found?.isFile() ? { file, size: found.size, changed: found.mtime } : null;
}

/** The compressed form of a file that the browser takes, if there is one. */
async function packedForm({ file, changed }: FileOnDisk, accepted: string) {
  const taken = new Map(
    accepted.split(',').map((entry) => {
      const [name = '', quality = '1'] = entry.split(/;\s*q=/);
      return [name.trim(), Number(quality)];
    }),
  );
  for (const { encoding, ending } of PACKED_FORMS) {
    const packed = taken.get(encoding) ? await fileOnDisk(file + ending) : null;
    // An older one belongs to what the file was before.
    if (packed && packed.changed >= changed) return { ...packed, encoding };
  }
  return null;
}

/** How a request for a file is answered, and with which of its bytes. */
export function answerFile({ file, size, changed }: FileOnDisk, range?: string, knownTag?: string) {
  const hashed = /\.[0-9a-f]{8}\.\w+$/.test(file);
  const tag = `"${size.toString(36)}-${changed.getTime().toString(36)}"`;
  const headers: Record<string, string> = {
    'Content-Type': mimeOf(file),
    'Accept-Ranges': 'bytes',
    ETag: tag,
    'Cache-Control': hashed ? 'public, max-age=31536000, immutable' : 'no-cache',
  };
  const asked = parseRange(range, size);
  if (knownTag === tag) return { status: 304, headers };
  if (asked === null) return { status: 416, headers: { ...headers, 'Content-Range': `bytes */${size}` } };
  const [start, end] = asked ?? [0, size - 1];
  if (asked) headers['Content-Range'] = `bytes ${start}-${end}/${size}`;
  headers['Content-Length'] = String(end - start + 1);
  return { status: asked ? 206 : 200, headers, part: size > 0 ? { start, end } : undefined };
}

export function staticFiles(root: string) {
  return async (path: string, request: IncomingMessage, response: ServerResponse): Promise<void> => {
    const found = await findFile(root, path);
    if (!found && request.headers.accept?.includes('text/html')) {
      const page = await readFile(join(root, '404.html'), 'utf8').catch(() => null);
      if (page !== null) {
        response.writeHead(404, { 'Content-Type': mimeOf('404.html'), 'Cache-Control': 'no-cache' }).end(page);
        return;
      }
    }
    if (!found || (request.method !== 'GET' && request.method !== 'HEAD')) {
      response.writeHead(found ? 405 : 404, { 'Content-Type': 'text/plain; charset=utf-8' });
      response.end(found ? 'Only reading is possible here.' : 'There is nothing at this address.');
      return;
    }
    const { range, 'if-none-match': knownTag, 'accept-encoding': accepted = '' } = request.headers;
    const mayPack = isPackable(found.file);
    // Parts are counted in the bytes of the file itself.
    const packed = mayPack && range === undefined ? await packedForm(found, accepted) : null;
    const { status, headers, part } = answerFile({ ...(packed ?? found), file: found.file }, range, knownTag);
    if (mayPack) headers['Vary'] = 'Accept-Encoding';
    if (packed) Object.assign(headers, { 'Content-Encoding': packed.encoding, 'Accept-Ranges': 'none' });
    response.writeHead(status, headers);
    if (request.method === 'HEAD' || !part) response.end();
    else await pipeline(createReadStream((packed ?? found).file, part), response);
  };
}
