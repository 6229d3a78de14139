/**
 * Answers every request that the program's windows make for the site: from the live site when it can, else from
 * a saved copy, else from the copy that ships with the program.
 */
import { mimeOf } from '../server/mime';
import { type CookieStore, cookieHeader, storeCookies } from './cookies';
import { isOurs } from './rules';
import { HOST, ORIGIN, upstream } from './settings';
import type { SavedAnswer, ShippedSite, SiteCache } from './site-files';

const NETWORK_FIRST_MS = 4000;

/** Only the live site can answer these. */
const NO_CACHE = /^(\/sw\.js$|\/api\/|\/r\/|\/share-target|\/downloads\/(?!preview\/)|\/desktop-signin)/;
/** Large fixed files, kept for good once fetched: their names carry a version or a hash. */
const IMMUTABLE = /^\/(app\.\w+\.js|(vendor|samples|sounds|lib|demo|icons|brand|downloads\/preview)\/)/;
const KEEP = { 'Cache-Control': 'public, max-age=31536000, immutable' };

/** How an answer may be packed isn't the window's affair: the runtime unpacks it, and knows fewer ways. */
const DROP_REQ = ['cookie', 'host', 'content-length', 'connection', 'accept-encoding'];
/** What concerns the connection to the live site alone; the windows' own connection refuses some of these. */
const DROP_RES = [
  'content-encoding',
  'content-length',
  'set-cookie',
  'transfer-encoding',
  'connection',
  'keep-alive',
  'proxy-connection',
  'upgrade',
  'strict-transport-security',
  'alt-svc',
];

export interface AnswerTools {
  saved: SiteCache;
  shipped: ShippedSite;
  cookies: CookieStore;
  /** Sends a request past this handler. */
  fetch: (address: string, init: RequestInit) => Promise<Response>;
}

export type Handle = (request: Request) => Promise<Response>;

const OFFLINE_PAGE = `<!doctype html><html lang="en"><meta charset="utf-8"><meta name="viewport" content="width=device-width">
<title>Offline · Velmoran</title>
<style>body{display:grid;place-content:center;min-height:100vh;margin:0;padding:24px;background:#0f1216;color:#e9edf2;font:16px/1.5 system-ui,sans-serif;text-align:center}a{color:#8fc1f2}</style>
<h1>You’re offline</h1><p>This page hasn’t been opened before, so there’s no saved copy yet. The editor itself works offline: <a href="/">open the editor</a></p></html>`;

export function offlinePage(): string {
  return OFFLINE_PAGE;
}

/** A local answer, or the part of it that the request asks for. */
export function respond(answer: SavedAnswer, request: Request, extra: Record<string, string> = {}): Response {
  const { body, type } = answer;
  const size = body.length;
  const headers = {
    'Content-Type': type,
    'Cache-Control': 'no-cache',
    'Accept-Ranges': 'bytes',
    // As the site sends it: without it, a page from a copy has no threads in WebAssembly.
    'Document-Isolation-Policy': 'isolate-and-credentialless',
    ...extra,
  };
  const range = /^bytes=(\d*)-(\d*)$/.exec(request.headers.get('range') ?? '');
  if (!range || (!range[1] && !range[2])) {
    return new Response(body as BodyInit, { headers: { ...headers, 'Content-Length': String(size) } });
  }
  const start = range[1] ? Number(range[1]) : Math.max(0, size - Number(range[2]));
  const end = range[1] && range[2] ? Math.min(Number(range[2]), size - 1) : size - 1;
  if (start >= size || start > end) {
    return new Response(null, { status: 416, headers: { 'Content-Range': `bytes */${size}` } });
  }
  return new Response(body.subarray(start, end + 1) as BodyInit, {
    status: 206,
    headers: {
      ...headers,
      'Content-Range': `bytes ${start}-${end}/${size}`,
      'Content-Length': String(end - start + 1),
    },
  });
}

/** A page of another site asks, in a window that the program has opened for it: browsers send no cookies with that. */
function isForeign(asked: Headers): boolean {
  const origin = asked.get('origin');
  if (origin !== null) return !isOurs(origin);
  return asked.get('sec-fetch-site') === 'cross-site' && asked.get('sec-fetch-mode') !== 'navigate';
}

export function answerRequests(tools: AnswerTools): Handle {
  const { saved, shipped, cookies } = tools;

  /** The live site's answer. The limit counts until its head has come. */
  async function fromNetwork(request: Request, limit?: number): Promise<Response> {
    const url = new URL(request.url);
    const base = upstream();
    const headers = new Headers(request.headers);
    for (const name of DROP_REQ) headers.delete(name);
    const cookie = isForeign(headers) ? '' : await cookieHeader(cookies);
    if (cookie) headers.set('cookie', cookie);
    if (base && headers.get('origin') === ORIGIN) headers.set('origin', new URL(base).origin);
    const controller = new AbortController();
    const timer = limit === undefined ? undefined : setTimeout(() => controller.abort(), limit);
    try {
      const plain = request.method === 'GET' || request.method === 'HEAD';
      const live = await tools.fetch(base ? base + url.pathname + url.search : request.url, {
        method: request.method,
        headers,
        redirect: 'manual',
        credentials: 'omit',
        signal: controller.signal,
        ...(plain ? {} : { body: await request.arrayBuffer() }),
      });
      await storeCookies(cookies, live);
      return passBack(live, request.method, base);
    } finally {
      clearTimeout(timer);
    }
  }

  /** Reads an answer to its end and keeps it; `null` when it broke off on the way. */
  async function keepWhole(url: URL, live: Response): Promise<SavedAnswer | null> {
    const stated = wholeLength.get(live);
    const body = await live.arrayBuffer().then(Buffer.from, () => null);
    if (!body || (stated !== undefined && body.length !== stated)) return null;
    const type = live.headers.get('content-type') ?? mimeOf(url.pathname);
    void saved.write(url, body, type);
    return { body, type };
  }

  async function local(url: URL): Promise<SavedAnswer | null> {
    return (await saved.read(url)) ?? (await shipped.read(url.pathname));
  }

  /** The same request for the whole file: only that can be kept. */
  function forWhole(request: Request): Request {
    const headers = new Headers(request.headers);
    headers.delete('range');
    return new Request(request.url, { headers });
  }

  async function immutable(request: Request, url: URL): Promise<Response> {
    const kept = await local(url);
    if (kept) return respond(kept, request, KEEP);
    try {
      const live = await fromNetwork(forWhole(request));
      if (!live.ok) return live;
      const whole = await keepWhole(url, live);
      if (whole) return respond(whole, request, KEEP);
    } catch {
      // No connection: the same answer as for a file that broke off.
    }
    return new Response('offline', { status: 503 });
  }

  async function networkFirst(request: Request, url: URL): Promise<Response> {
    try {
      const live = await fromNetwork(forWhole(request), NETWORK_FIRST_MS);
      if ((live.status >= 300 && live.status < 400) || live.status === 404) return live;
      const whole = live.ok ? await keepWhole(url, live) : null;
      if (whole) return respond(whole, request);
    } catch {
      // No connection, or too slow a one: a copy serves.
    }
    const kept = await local(url);
    if (kept) return respond(kept, request);
    return new Response(offlinePage(), {
      status: 503,
      headers: { 'Content-Type': 'text/html; charset=utf-8' },
    });
  }

  return async (request) => {
    const url = new URL(request.url);
    if (url.host === `www.${HOST}`) {
      return new Response(null, { status: 301, headers: { Location: ORIGIN + url.pathname + url.search } });
    }
    if (url.host !== HOST) {
      return tools.fetch(request.url, {
        method: request.method,
        headers: request.headers,
        redirect: 'manual',
        ...(request.body ? { body: await request.arrayBuffer() } : {}),
      });
    }
    if (url.pathname === '/sw.js') {
      return new Response('// no service worker in the desktop app', {
        status: 404,
        headers: { 'Content-Type': 'text/javascript' },
      });
    }
    if (request.method !== 'GET' || NO_CACHE.test(url.pathname)) {
      return fromNetwork(request).catch(() =>
        Response.json(
          { error: 'offline', message: 'You’re offline. This needs an internet connection.' },
          { status: 503 },
        ),
      );
    }
    return IMMUTABLE.test(url.pathname) ? immutable(request, url) : networkFirst(request, url);
  };
}

/** The stated length of answers that come as they are, to notice one that breaks off. */
const wholeLength = new WeakMap<Response, number>();

function passBack(live: Response, method: string, base: string): Response {
  const headers = new Headers(live.headers);
  for (const name of DROP_RES) headers.delete(name);
  const location = headers.get('location');
  if (base && location?.startsWith(base)) headers.set('location', ORIGIN + location.slice(base.length));
  const empty = method === 'HEAD' || [204, 205, 304].includes(live.status);
  const passed = new Response(empty ? null : live.body, {
    status: live.status,
    statusText: live.statusText,
    headers,
  });
  const length = live.headers.get('content-length');
  if (length !== null && !live.headers.has('content-encoding')) wholeLength.set(passed, Number(length));
  return passed;
}
