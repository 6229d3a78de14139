/**
 * Hands on the files of search results, which other sites don't let a page read. Only what this server offers itself,
 * and secure addresses of the hosts that the settings name: it must never lead anybody into the owner's network.
 */
import { isHostOf, OPENVERSE } from '../src/base/site';
import { findMedia, MEDIA_FOLDER } from './media-folder';
import { json, type Service } from './service';
import { fileHosts } from './settings';
import { NO_PAGE, sendFile } from './stock';

const MOST_REDIRECTS = 5;
const PASSED_ON = ['range', 'user-agent'];
const PASSED_BACK = ['content-type', 'content-length', 'content-range', 'accept-ranges'];
const MEDIA_TYPE = /^(?:image|audio|video)\/|^application\/(?:ogg|octet-stream)/;

/** Of the catalogue itself, nothing but its small pictures: searches of others must not count as this server's. */
const THUMBNAIL = /^\/v1\/images\/[\w-]+\/thumb\/$/;

function isAllowed({ protocol, hostname, port, pathname }: URL): boolean {
  if (protocol !== 'https:' || port !== '' || !isHostOf(hostname, fileHosts())) return false;
  return !isHostOf(hostname, [new URL(OPENVERSE).hostname]) || THUMBNAIL.test(pathname);
}

function copyHeaders(from: Headers, to: Headers, names: readonly string[]): void {
  for (const name of names) {
    const value = from.get(name);
    if (value !== null) to.set(name, value);
  }
}

/** Follows redirects itself, since each may lead elsewhere; `null` when one leads where it mustn't. */
async function fetchAllowed(address: URL, headers: Headers): Promise<Response | null> {
  let next = address;
  for (let redirects = 0; redirects <= MOST_REDIRECTS; redirects++) {
    if (!isAllowed(next)) return null;
    const response = await fetch(next, { headers, redirect: 'manual' });
    const location = response.headers.get('location');
    if (response.status < 300 || response.status > 399 || !location) return response;
    await response.body?.cancel();
    next = new URL(location, next);
  }
  return null;
}

export const stockFile: Service = {
  path: '/api/file',
  folder: MEDIA_FOLDER,
  limit: 0,
  async answer(request, { folder }) {
    const asked = new URL(request.url).searchParams.get('u') ?? '';
    if (!URL.canParse(asked, request.url)) return json({ error: 'request' }, 400);
    const address = new URL(asked, request.url);
    const own = await findMedia(folder, address.pathname);
    if (own) return sendFile(own, request);

    const headers = new Headers({ 'Accept-Encoding': 'identity' });
    copyHeaders(request.headers, headers, PASSED_ON);
    const found = await fetchAllowed(address, headers).catch(() => undefined);
    if (found === null) return json({ error: 'refused' }, 403);
    if (!found?.ok || !MEDIA_TYPE.test(found.headers.get('content-type') ?? '')) {
      await found?.body?.cancel();
      return json({ error: 'download' }, 502);
    }
    const back = new Headers(NO_PAGE);
    copyHeaders(found.headers, back, PASSED_BACK);
    // It was packed on its way here, against what was asked: then the length is another one.
    if (found.headers.has('content-encoding')) back.delete('content-length');
    return new Response(found.body, { status: found.status, headers: back });
  },
};
