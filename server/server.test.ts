/*
 * Runs the real site server on a free port over a temporary folder and asks it over HTTP and
 * sockets, as browsers would. The tests share one site, started before them and ended after them,
 * with the site's own services and a small `room` service that makes limits, cookies and sockets
 * visible. Most tests walk through a table of requests and expected answers. The last one starts a
 * second site, because it looks at what happens during the start itself.
 */
import { mkdirSync, mkdtempSync, readFileSync, rmSync, utimesSync, writeFileSync } from 'node:fs';
import { request } from 'node:http';
import { type AddressInfo, Server } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { WebSocket } from 'ws';
import { startSite } from './server';
import type { Service } from './service';
import { siteServices } from './services';

/**
 * Holds the site, the data of its services and a file beside the site that must never be served.
 */
const folder = mkdtempSync(join(tmpdir(), 'site-'));
let site: Awaited<ReturnType<typeof startSite>>;

/** Says how much it got, and passes on what the pages at one address say. */
const rooms = new Map<string, Set<WebSocket>>();
/**
 * The limit of 1000 is what the tests below go up to and just beyond, for request bodies and for
 * socket messages.
 */
const room: Service = {
  path: '/api/room',
  limit: 1000,
  async answer(request) {
    // A body that breaks off gives the text "undefined" instead of an error; a request without one
    // gives "0".
    const size = (await request.arrayBuffer().catch(() => null))?.byteLength;
    // Two headers of one name, one with a comma in its date: joined into a single line they could
    // no longer be told apart.
    const headers = [
      ['Set-Cookie', 'a=1; Path=/'],
      ['Set-Cookie', 'b=2; Expires=Fri, 01 Jan 2027 00:00:00 GMT'],
    ] as [string, string][];
    return new Response(String(size), { headers });
  },
  connect({ url }) {
    // An ordinary answer in place of a function refuses the socket, and its status reaches the
    // page.
    if (url.endsWith('/closed')) return new Response(null, { status: 410 });
    return (socket) => {
      const people = rooms.get(url) ?? new Set();
      rooms.set(url, people.add(socket));
      socket.on('message', (data) => {
        for (const other of people) if (other !== socket) other.send(String(data));
      });
    };
  },
};

beforeAll(async () => {
  mkdirSync(join(folder, 'site/help'), { recursive: true });
  // One folder above the site's files, just where "/../secret.txt" would lead if the server
  // followed it.
  writeFileSync(join(folder, 'secret.txt'), 'secret');
  for (const [name, text] of Object.entries({
    'index.html': 'start',
    'about.html': 'about',
    'help/index.html': 'help',
    'tone.mp3': '0123456789',
    'empty.txt': '',
  })) {
    writeFileSync(join(folder, 'site', name), text);
  }
  // Port 0 takes any free one, so the tests read it from `site.address`.
  site = await startSite({
    site: join(folder, 'site'),
    data: join(folder, 'data'),
    port: 0,
    services: [...siteServices(), room],
  });
});

afterAll(async () => {
  // Ending comes first: the services may still write into the folder until it completes.
  await site.end();
  rmSync(folder, { recursive: true });
});

/** Asks with the path as it is, which `fetch` would tidy up. */
function get(path: string, headers: Record<string, string> = {}): Promise<[number | undefined, string]> {
  // Resolves once the whole body has come, with the status and the text. An error status resolves
  // too; only a failed connection rejects.
  return new Promise((resolve, reject) => {
    request(site.address, { path, headers }, (response) => {
      let text = '';
      response.on('data', (piece) => (text += piece));
      response.on('end', () => resolve([response.statusCode, text]));
    })
      .on('error', reject)
      .end();
  });
}

test('files are served as the site serves them, and nothing beside them', async () => {
  // "%2e%2e" is ".." in escaped form, and "/%" is an escape that can't be decoded. Both get the
  // same answer as a missing file.
  for (const [path, status, text] of [
    ['/', 200, 'start'],
    ['/?tool=nr', 200, 'start'],
    ['/about', 200, 'about'],
    ['/help/', 200, 'help'],
    ['/empty.txt', 200, ''],
    ['/missing', 404, 'There is nothing at this address.'],
    ['/../secret.txt', 404, 'There is nothing at this address.'],
    ['/%2e%2e/secret.txt', 404, 'There is nothing at this address.'],
    ['/%', 404, 'There is nothing at this address.'],
    ['//', 200, 'start'],
  ] as const) {
    expect(await get(path), path).toEqual([status, text]);
  }
  // The file has ten bytes, 0 to 9. So "8-99" is cut to the last two, "10-" begins past the end
  // and gets 416, and a request for two ranges gets the whole file with 200.
  for (const [range, status, text] of [
    ['bytes=2-4', 206, '234'],
    ['bytes=7-', 206, '789'],
    ['bytes=-2', 206, '89'],
    ['bytes=8-99', 206, '89'],
    ['bytes=10-', 416, ''],
    ['bytes=0-1,4-5', 200, '0123456789'],
  ] as const) {
    expect(await get('/tone.mp3', { range }), range).toEqual([status, text]);
  }
});

test('browsers get the compressed form that they take, but parts of the file itself', async () => {
  // The three forms hold different texts, which real ones never would, so the answer tells which
  // file was sent.
  const page = join(folder, 'site/long.html');
  for (const [ending, text] of [
    ['', '0123456789'],
    ['.br', 'brotli'],
    ['.gz', 'gzip'],
  ] as const) {
    writeFileSync(page + ending, text);
  }
  const accepted = { 'accept-encoding': 'gzip, deflate, br' };
  // "q=0" refuses brotli although it is named, so gzip is sent. A range counts bytes of the file
  // itself, so it gets the plain form even when compressed ones are accepted.
  for (const [headers, text] of [
    [accepted, 'brotli'],
    [{ 'accept-encoding': 'gzip;q=0.5, br;q=0' }, 'gzip'],
    [{}, '0123456789'],
    [{ ...accepted, range: 'bytes=2-4' }, '234'],
  ] as const) {
    expect([headers, (await get('/long', headers))[1]]).toEqual([headers, text]);
  }
  // The page was changed after the build.
  utimesSync(`${page}.br`, 0, 0);
  // The brotli file now dates from 1970, older than the page, and is passed over. The gzip file is
  // still as new as the page.
  expect((await get('/long', accepted))[1]).toBe('gzip');
});

test('error reports are kept when they have the right shape', async () => {
  const send = (report: unknown) =>
    fetch(`${site.address}/api/err`, { method: 'POST', body: JSON.stringify(report) }).then(
      ({ status }) => status,
    );
  const report = {
    m: 'x is not a function',
    w: 'draw (/app.1a2b.js:1:2)',
    t: '#audio',
    br: 'Chrome 156',
    v: '1a2b',
  };
  expect(await send(report)).toBe(204);
  expect(await send({ ...report, m: 'x'.repeat(301) })).toBe(400);
  expect(await send('nonsense')).toBe(400);
  // One line only: the two refused reports left nothing behind. The time `at` is added by the
  // server, so any number will do.
  const kept = readFileSync(join(folder, 'data/err/reports.jsonl'), 'utf8').trim().split('\n');
  expect(kept.map((line) => JSON.parse(line))).toEqual([{ at: expect.any(Number), ...report }]);
});

test('only this server’s own pages reach its services, under a name that no website can take', async () => {
  const { port } = new URL(site.address);
  for (const [status, headers] of [
    [200, {}],
    [200, { origin: site.address }],
    [200, { host: `localhost:${port}`, origin: `http://localhost:${port}` }],
    [403, { origin: 'https://evil.example' }],
    [403, { origin: 'http://127.0.0.1:1' }],
    [403, { origin: 'null' }],
    // A picture on another website names no origin.
    [403, { 'sec-fetch-site': 'cross-site' }],
    [200, { 'sec-fetch-site': 'same-origin' }],
    [403, { host: `evil.example:${port}`, origin: `http://evil.example:${port}` }],
    [403, { host: `127.0.0.1.evil.example:${port}` }],
  ] as [number, Record<string, string>][]) {
    expect([headers, (await get('/api/room', headers))[0]]).toEqual([headers, status]);
  }
  expect((await get('/', { host: `evil.example:${port}` }))[0]).toBe(403);
  // A link may be followed from anywhere, where a service has such. A picture with that address is none.
  const followed = { 'sec-fetch-site': 'cross-site', 'sec-fetch-dest': 'document' };
  // Here 404 is the good result: the request got through to the review page, which knows no such
  // review. A refusal by the server would be 403.
  expect((await get('/r/unknown', followed))[0]).toBe(404);
  expect((await get('/r/unknown', { ...followed, 'sec-fetch-dest': 'image' }))[0]).toBe(403);
  expect((await get('/api/room', followed))[0]).toBe(403);
});

test('a service gets no more than its limit, and all its cookies arrive', async () => {
  // `fetch` demands `duplex: 'half'` when the body is a stream.
  const send = (body: BodyInit) =>
    fetch(`${site.address}/api/room`, { method: 'POST', body, duplex: 'half' } as RequestInit);
  // Hands out `count` pieces of 100 bytes without telling a length beforehand: 10 make exactly the
  // limit, 5000 make 500,000 bytes.
  const inPieces = (count: number) =>
    new ReadableStream({
      pull(out) {
        if (count-- > 0) out.enqueue(new Uint8Array(100));
        else out.close();
      },
    });
  const whole = await send('x'.repeat(1000));
  expect([whole.status, await whole.text()]).toEqual([200, '1000']);
  expect(whole.headers.getSetCookie()).toEqual(['a=1; Path=/', 'b=2; Expires=Fri, 01 Jan 2027 00:00:00 GMT']);
  expect((await send(inPieces(10))).status).toBe(200);
  // Its length is known at once, or only at its end.
  expect((await send('x'.repeat(5_000_000))).status).toBe(413);
  expect((await send(inPieces(5000))).status).toBe(413);
});

test('pages at one address talk to each other by sockets', async () => {
  // Never rejects: it gives the open socket, or the error's message, in which `ws` names the
  // status of the refusal.
  const open = (path: string, origin = site.address) =>
    new Promise<WebSocket | string>((resolve) => {
      const socket = new WebSocket(site.address.replace('http', 'ws') + path, { origin });
      socket.on('open', () => resolve(socket));
      socket.on('error', ({ message }) => resolve(message));
    });
  const [one, two] = (await Promise.all([open('/api/room/7'), open('/api/room/7')])) as [WebSocket, WebSocket];
  // Listens before anything is sent, so that the message can't come too early.
  const heard = new Promise((resolve) => two.on('message', (data) => resolve(String(data))));
  one.send('hello');
  expect(await heard).toBe('hello');
  const ended = new Promise((resolve) => one.on('close', resolve));
  // One byte over the limit. The server closes the socket with 1009, the code for a message that
  // is too big.
  one.send('x'.repeat(1001));
  expect(await ended).toBe(1009);
  two.terminate();
  for (const [path, origin, status] of [
    ['/api/room/closed', site.address, 410],
    ['/api/room/7', 'https://evil.example', 403],
    ['/api/err', site.address, 404],
  ] as const) {
    expect(await open(path, origin), path).toContain(String(status));
  }
});

test('who asks while a service still gets ready waits for the answer', async () => {
  // `startSite` returns only when the services are ready, and the port is chosen by the system.
  // The spy shows the server object before that, so its port can be read during the start.
  const listen = vi.spyOn(Server.prototype, 'listen');
  let answer: Promise<Response> | undefined;
  let isReady = false;
  const slow: Service = {
    path: '/api/slow',
    limit: 0,
    // Files don't wait for services, so the second request always settles the race. Waiting for
    // `answer` alone would never end, as it waits for this very method. If the service were asked
    // too early, it would say "false".
    async start() {
      const { port } = (listen.mock.contexts[0] as Server).address() as AddressInfo;
      answer = fetch(`http://127.0.0.1:${port}/api/slow`);
      // An answer that doesn't wait comes first.
      await Promise.race([answer, fetch(`http://127.0.0.1:${port}/`)]);
      isReady = true;
    },
    answer: () => new Response(String(isReady)),
  };
  // A data folder of its own, as the first site is still at work in the other.
  const options = { site: join(folder, 'site'), data: join(folder, 'slow'), port: 0, services: [slow] };
  const started = await startSite(options);
  listen.mockRestore();
  expect(await (await answer!).text()).toBe('true');
  await started.end();
});
