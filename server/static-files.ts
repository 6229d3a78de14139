/** Serves a folder as the site does: pages without their extension, byte ranges, long-lived hashed files. */
import { createReadStream } from 'node:fs';
import { stat } from 'node:fs/promises';
import type { IncomingMessage, ServerResponse } from 'node:http';
import { join, normalize, sep } from 'node:path';
import { pipeline } from 'node:stream/promises';
import { mimeOf } from './mime';

/** The file behind a site path: itself, or the page or index page of that name. */
async function findFile(
  root: string,
  path: string,
): Promise<{ file: string; size: number; changed: Date } | null> {
  let plain: string;
  try {
    plain = normalize(decodeURIComponent(path));
  } catch {
    return null;
  }
  const inside = join(root, plain);
  if (plain.includes('\0') || (inside !== root && !inside.startsWith(root + sep) && inside !== root + sep))
    return null;
  for (const file of [inside, `${inside.replace(/[\\/]$/, '')}.html`, join(inside, 'index.html')]) {
    const found = await stat(file).catch(() => null);
    if (found?.isFile()) return { file, size: found.size, changed: found.mtime };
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

export function staticFiles(root: string) {
  return async (path: string, request: IncomingMessage, response: ServerResponse): Promise<void> => {
    const found = await findFile(root, path);
    if (!found || (request.method !== 'GET' && request.method !== 'HEAD')) {
      response.writeHead(found ? 405 : 404, { 'Content-Type': 'text/plain; charset=utf-8' });
      response.end(found ? 'Only reading is possible here.' : 'There is nothing at this address.');
      return;
    }
    const { file, size, changed } = found;
    const hashed = /\.[0-9a-f]{8}\.\w+$/.test(file);
    const tag = `"${size.toString(36)}-${changed.getTime().toString(36)}"`;
    response.setHeader('Content-Type', mimeOf(file));
    response.setHeader('Accept-Ranges', 'bytes');
    response.setHeader('ETag', tag);
    response.setHeader('Cache-Control', hashed ? 'public, max-age=31536000, immutable' : 'no-cache');
    if (request.headers['if-none-match'] === tag) {
      response.writeHead(304).end();
      return;
    }
    const range = parseRange(request.headers.range, size);
    if (range === null) {
      response.writeHead(416, { 'Content-Range': `bytes */${size}` }).end();
      return;
    }
    const [start, end] = range ?? [0, size - 1];
    if (range) response.setHeader('Content-Range', `bytes ${start}-${end}/${size}`);
    response.writeHead(range ? 206 : 200, { 'Content-Length': size === 0 ? 0 : end - start + 1 });
    if (request.method === 'HEAD' || size === 0) response.end();
    else await pipeline(createReadStream(file, { start, end }), response);
  };
}
