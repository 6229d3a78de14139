/*
 * Runs the request handler against real folders on disk, with the network and the cookie store
 * replaced by variables that tests change as they go. Before each test a new folder gets two
 * shipped pages, the jar is emptied and the connection is down, so a test that needs the live site
 * sets `live` itself. Requests go through `ask` to one handler per test, so what one request saved
 * can serve a later one. Saving runs on after the answer is given, hence the waits before a test
 * goes offline again. Range cutting, cookie parsing and path mapping are called directly.
 */
import { mkdtempSync } from 'node:fs';
import { mkdir, mkdtemp, readdir, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeEach, describe, expect, test, vi } from 'vitest';
import { answerRequests, respond } from './answers';
import { type Cookie, parseCookie } from './cookies';
import { ORIGIN } from './settings';
import { ShippedSite, SiteCache, sitePath } from './site-files';

const folders = mkdtempSync(join(tmpdir(), 'velmoran-host-'));
let folder = '';
/** What the live site answers; throws for no connection. */
let live: (address: string, init: RequestInit) => Response | Promise<Response>;
let jar: Map<string, Cookie>;
let ask: (path: string, init?: RequestInit) => Promise<Response>;

const offline = () => {
  throw new TypeError('fetch failed');
};

beforeEach(async () => {
  folder = await mkdtemp(join(folders, 'one-'));
  await mkdir(join(folder, 'site/tools'), { recursive: true });
  await writeFile(join(folder, 'site/index.html'), 'shipped start');
  await writeFile(join(folder, 'site/tools/beat-maker.html'), 'shipped beats');
  jar = new Map();
  live = offline;
  const handle = answerRequests({
    saved: new SiteCache(join(folder, 'site-cache')),
    shipped: new ShippedSite(join(folder, 'site')),
    cookies: {
      all: async () => [...jar.values()],
      set: async (cookie) => void jar.set(cookie.name, cookie),
      remove: async (name) => void jar.delete(name),
    },
    // `live` is looked up at each call, so a test can swap it midway and keep the same handler and
    // cache.
    fetch: async (address, init) => live(address, init),
  });
  ask = (path, init) => handle(new Request(path.startsWith('http') ? path : ORIGIN + path, init));
});
// The last answer may still be on its way to the disk.
afterAll(() => rm(folders, { recursive: true, maxRetries: 5 }));

/** Saving goes on after an answer has been given; a file that is still being written doesn't count. */
const savedFiles = async () => {
  // Before the first save the cache folder may not exist, which counts as no files. The recursive
  // listing names subfolders too, so the counts that tests wait for include them.
  const files = await readdir(join(folder, 'site-cache'), { recursive: true }).catch(() => []);
  return files.filter((name) => !name.endsWith('.tmp'));
};
const untilSaved = (count: number) =>
  vi.waitFor(async () => expect((await savedFiles()).length).toBe(count), { timeout: 30_000 });

test('a byte range gives its part, and a range outside the file is refused', async () => {
  const answer = { body: Buffer.from('0123456789'), type: 'text/plain' };
  // With 10 bytes, `-3` counts from the end: 10 - 3 = 7, so 7-9. `8-99` is cut to the last byte,
  // 9. `10-` and `-0` both start at 10, past the end, hence 416. Two ranges at once don't match
  // the pattern in `respond`, so the whole body goes out with 200.
  const cases: [range: string, status: number, body: string, content: string | null][] = [
    ['bytes=0-0', 206, '0', 'bytes 0-0/10'],
    ['bytes=-3', 206, '789', 'bytes 7-9/10'],
    ['bytes=5-', 206, '56789', 'bytes 5-9/10'],
    ['bytes=8-99', 206, '89', 'bytes 8-9/10'],
    ['bytes=10-', 416, '', 'bytes */10'],
    ['bytes=-0', 416, '', 'bytes */10'],
    ['bytes=0-1,4-5', 200, '0123456789', null],
  ];
  for (const [range, status, body, content] of cases) {
    const given = respond(answer, new Request(ORIGIN, { headers: { range } }));
    expect([range, given.status, await given.text(), given.headers.get('content-range')]).toEqual([
      range,
      status,
      body,
      content,
    ]);
  }
});

describe('pages', () => {
  test('come from the live site, then from the copy saved there, then from the shipped one', async () => {
    expect(await (await ask('/tools/beat-maker')).text()).toBe('shipped beats');
    live = () => new Response('live beats', { headers: { 'content-type': 'text/html' } });
    expect(await (await ask('/tools/beat-maker')).text()).toBe('live beats');
    await untilSaved(3);
    live = offline;
    const copy = await ask('/tools/beat-maker');
    expect([await copy.text(), copy.headers.get('content-type')]).toEqual(['live beats', 'text/html']);
    // A 500 isn't ok, so its body is not kept and the saved copy answers. The 404 below is passed
    // on instead, although a copy exists.
    live = () => new Response('broken', { status: 500 });
    expect(await (await ask('/tools/beat-maker')).text()).toBe('live beats');
    live = () => new Response('gone', { status: 404 });
    expect((await ask('/tools/beat-maker')).status).toBe(404);
    live = offline;
    const unknown = await ask('/never-seen');
    expect([unknown.status, await unknown.text()]).toEqual([503, expect.stringContaining('You’re offline')]);
  });

  test('are kept whole, also when only a part was asked for', async () => {
    // Answers by whether a range arrives. Were it sent on, '234' would be kept as the whole file
    // and then cut again, giving '4'.
    live = (_, { headers }) => {
      const part = new Headers(headers).has('range');
      return part ? new Response('234', { status: 206 }) : new Response('0123456789');
    };
    const part = { headers: { range: 'bytes=2-4' } };
    expect(await (await ask('/guide/tour.mp4', part)).text()).toBe('234');
    await untilSaved(3);
    live = offline;
    expect(await (await ask('/guide/tour.mp4')).text()).toBe('0123456789');
  });

  test('are not kept when they break off, and a one-time code never reaches the disk', async () => {
    // Four bytes against a stated 400: `keepWhole` gives null, so nothing is saved and the shipped
    // page answers.
    live = () => new Response('half', { headers: { 'content-length': '400' } });
    expect(await (await ask('/')).text()).toBe('shipped start');
    expect(await savedFiles()).toEqual([]);
    live = () => new Response('whole');
    await ask('/?edit=SECRET');
    await untilSaved(3);
    live = offline;
    // The copy is found under another code and under none, so the code's value plays no part in
    // the lookup.
    expect(await (await ask('/?edit=OTHER')).text()).toBe('whole');
    expect(await (await ask('/')).text()).toBe('whole');
  });
});

test('a large fixed file is fetched whole once, also when only a part was asked for', async () => {
  // A check that fails in here is caught by the handler like a lost connection, so it shows up as
  // a 503 in the comparison below.
  const asked = vi.fn((_: string, init: RequestInit) => {
    expect(new Headers(init.headers).has('range')).toBe(false);
    return new Response('0123456789');
  });
  live = asked;
  const part = await ask('/samples/piano.mp3', { headers: { range: 'bytes=2-4' } });
  expect([part.status, await part.text()]).toEqual([206, '234']);
  await untilSaved(3);
  const again = await ask('/samples/piano.mp3');
  expect([await again.text(), again.headers.get('cache-control')]).toEqual([
    '0123456789',
    'public, max-age=31536000, immutable',
  ]);
  expect(asked).toHaveBeenCalledTimes(1);
});

test('what only the live site can answer says that it is offline; a worker for the browser never runs', async () => {
  // `live` still throws here. The first case is kept from copies by its path, the second by its
  // method, even though a start page has shipped.
  for (const [path, init] of [
    ['/api/account/me', {}],
    ['/', { method: 'POST', body: 'x' }],
  ] as const) {
    const answer = await ask(path, init);
    expect([answer.status, ((await answer.json()) as { error: string }).error]).toEqual([503, 'offline']);
  }
  expect((await ask('/sw.js')).status).toBe(404);
  const www = await ask(`${ORIGIN.replace('//', '//www.')}/help?x=1`);
  expect([www.status, www.headers.get('location')]).toEqual([301, `${ORIGIN}/help?x=1`]);
});

test('the site’s cookies stay with the program and go with its requests', async () => {
  live = () => {
    const answer = new Response('{}');
    answer.headers.append('set-cookie', 'sid=abc; HttpOnly; SameSite=None; Max-Age=60; Domain=elsewhere');
    answer.headers.append('set-cookie', 'old=; Max-Age=0');
    return answer;
  };
  // Put in beforehand so that `Max-Age=0` in the answer has something to remove.
  jar.set('old', { name: 'old', value: 'x', path: '/', httpOnly: false, sameSite: 'lax' });
  const first = await ask('/api/account/me', { headers: { cookie: 'page=own' } });
  expect(first.headers.has('set-cookie')).toBe(false);
  expect([...jar.keys()]).toEqual(['sid']);
  expect(jar.get('sid')).toMatchObject({ httpOnly: true, sameSite: 'no_restriction' });
  let sent: string | null = null;
  live = (_, init) => {
    sent = new Headers(init.headers).get('cookie');
    return new Response('{}');
  };
  await ask('/api/account/me');
  expect(sent).toBe('sid=abc');
  // The sign-in window of another site may not act for the user.
  for (const [origin, cookie] of [
    ['https://www.tiktok.com', null],
    [ORIGIN, 'sid=abc'],
  ] as const) {
    // `sent` still holds `sid=abc` from the request before, so null in the first round shows that
    // this one went out without a cookie.
    await ask('/api/account/delete', { method: 'POST', headers: { origin }, body: '{}' });
    expect([origin, sent]).toEqual([origin, cookie]);
  }
});

test('Max-Age counts over Expires, and a line without a name is no cookie', () => {
  // The clock is given in milliseconds and the expiry comes back in seconds: 1,000,000 ms is 1000
  // s, plus 60 makes 1060.
  expect(parseCookie('a=b; Expires=Wed, 21 Oct 2015 07:28:00 GMT; Max-Age=60', 1_000_000)?.expires).toBe(1060);
  expect(parseCookie('=x')).toBeNull();
  expect(parseCookie('plain')).toBeNull();
});

test('no path leads out of the site’s folder', () => {
  // `%2e%2e%5c` decodes to `..\`, which climbs a folder on Windows; `%zz` can't be decoded at all.
  const cases: [string, string | null][] = [
    ['/', 'index.html'],
    ['/tools/beat-maker', 'tools/beat-maker.html'],
    ['/a/../../etc/passwd', null],
    ['/%2e%2e%5csecret', null],
    ['/%zz', null],
  ];
  for (const [path, file] of cases) expect([path, sitePath(path)]).toEqual([path, file]);
});
