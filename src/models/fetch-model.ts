/** Files of models: downloaded once, with progress, and kept on this device. */
import { announcedSize, Failure, readBody } from '../shell';

const CACHE = 'velmoran-models';

/** Nothing when the browser keeps no files for this page; a download must not fail for that. */
async function kept<T>(work: (cache: Cache) => Promise<T>): Promise<T | undefined> {
  try {
    return await work(await caches.open(CACHE));
  } catch {
    return undefined;
  }
}

async function download(
  address: string,
  progress: (fraction: number) => void,
  signal?: AbortSignal,
): Promise<Uint8Array<ArrayBuffer>> {
  const response = await fetch(address, { signal });
  // A site that answers unknown addresses with a page of its own says "200", too.
  const isPage = response.headers.get('Content-Type')?.startsWith('text/html');
  if (!response.ok || !response.body || isPage) throw new Failure('download failed');
  const body = await readBody(response, progress);
  const size = announcedSize(response);
  if (body.size === 0 || (size > 0 && body.size !== size)) throw new Failure('download failed');
  return new Uint8Array(await body.arrayBuffer());
}

export async function fetchModel(
  address: string,
  progress: (fraction: number) => void = () => {},
  signal?: AbortSignal,
): Promise<Uint8Array<ArrayBuffer>> {
  const known = await kept(async (cache) => (await cache.match(address))?.arrayBuffer());
  if (known) return new Uint8Array(known);
  const bytes = await download(address, progress, signal);
  const headers = { 'Content-Type': 'application/octet-stream' };
  await kept((cache) => cache.put(address, new Response(bytes, { headers })));
  return bytes;
}

/** Forgets files from which no model could be made, so that the next attempt downloads them again. */
export async function forgetModel(...addresses: string[]): Promise<void> {
  await kept((cache) => Promise.all(addresses.map((address) => cache.delete(address))));
}
