/** What holds once others get in: an address, limits for each and for all, and an end without loss. */
import { mkdirSync, mkdtempSync, readdirSync, rmSync, writeFileSync } from 'node:fs';
import { type ClientRequest, request } from 'node:http';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, afterEach, expect, test, vi } from 'vitest';
import { WebSocket } from 'ws';
import { icons } from './icons';
import { addLine, addNewestLine } from './lines';
import { isOwnPage } from './own-pages';
import { type Site, startSite } from './server';
import { contextIn } from './test-kit';
import { HOUR_MS, limitRate, visitorOf } from './visitors';

/**
 * Starts sites on temporary folders and talks to them over HTTP and WebSocket, while a few tests
 * call a function of the server directly. Sites made through start are kept in a list, and after
 * each test they are ended, and stubbed settings and the clock are put back. Unless a test names a
 * data folder of its own, its site uses one that outlives the test, so a second start finds what
 * the first has kept, and later tests find what earlier ones wrote.
 */
const folder = mkdtempSync(join(tmpdir(), 'open-'));
const sites: Site[] = [];
async function start(data = join(folder, 'data')): Promise<Site> {
  const site = await startSite({ site: folder, data, port: 0 });
  sites.push(site);
  return site;
}
afterEach(async () => {
  // Emptying the list keeps a site from being ended again after later tests. A test may have ended
  // its own already, so end has to bear a second call.
  await Promise.all(sites.splice(0).map((site) => site.end()));
  vi.unstubAllEnvs();
  vi.useRealTimers();
});
afterAll(() => rmSync(folder, { recursive: true }));

const CODE = 'abcdefghjkmnpqrstuvwxyz2';
/**
 * Put together by hand, since JSON.stringify can't write a number like 1e999. The name isn't
 * escaped, so it must hold no quotes or backslashes.
 */
const design = (name: string, doc = '{}') =>
  `{"doc":${doc},"meta":{"name":"${name}","w":1,"h":1,"thumb":""},"bm":[],"updated":1}`;
const put = (site: Site, id: string, body: string) =>
  fetch(`${site.address}/api/sync/${CODE}/p/${id}`, { method: 'PUT', body }).then(({ status }) => status);

test('with an address of its own, the site is that and nothing else, and imitates nobody', async () => {
  vi.stubEnv('VELMORAN_ADDRESS', 'https://studio.example.org');
  const warned = vi.spyOn(console, 'warn').mockImplementation(() => {});
  const site = await start();
  const status = (path: string, headers: Record<string, string>) =>
    new Promise((resolve) => {
      request(site.address + path, { headers }, (answer) => resolve(answer.resume().statusCode)).end();
    });
  const host = 'studio.example.org';
  const list = `/api/sync/${CODE}/list`;
  // Host and origin are judged apart. The second row comes to this computer's own name and passes
  // with the site's origin; the fifth is refused for an origin that would be right if no address
  // were set. In the third, only http instead of https makes the difference.
  for (const [expected, path, headers] of [
    [200, list, { host, origin: `https://${host}` }],
    [200, list, { origin: `https://${host}` }],
    [403, list, { host, origin: `http://${host}` }],
    [403, list, { host: 'other.example.org' }],
    [403, list, { origin: site.address }],
    [404, '/api/google/gsi/client', { host }],
    [404, '/api/tiktok/callback?code=x', { host }],
  ] as [number, string, Record<string, string>][]) {
    expect([path, headers, await status(path, headers)]).toEqual([path, headers, expected]);
  }
  // Else nobody would know why no visitor gets in.
  expect(warned.mock.calls.join()).toContain('set VELMORAN_ADDRESS');
  warned.mockClear();
  vi.stubEnv('VELMORAN_ADDRESS', '');
  expect(await status('/', { host })).toBe(403);
  expect(warned.mock.calls.join()).toContain('set VELMORAN_ADDRESS');
  warned.mockRestore();
});

test('the owner hears of a wrong or missing address, and not of websites that try to get in', () => {
  vi.useFakeTimers({ toFake: ['Date'] });
  const warned = vi.spyOn(console, 'warn').mockImplementation(() => {});
  const address = 'https://studio.example.org';
  const evil = 'https://evil.example';
  // As they come from a program in front that names this computer as the host.
  const passedOn = { host: '127.0.0.1:4100', 'x-forwarded-for': '203.0.113.9' };
  // The second row warns because the browser calls the page same-origin, the third because the
  // origin ends in the forwarded host, the fourth because only https is missing, and the fifth
  // because a request was passed on though no address is set. In the last, nothing was passed on,
  // so the foreign origin goes unmentioned.
  for (const [isWrong, set, headers] of [
    [false, address, { ...passedOn, origin: address, 'sec-fetch-site': 'same-origin' }],
    [true, address, { ...passedOn, origin: 'https://www.example.org', 'sec-fetch-site': 'same-origin' }],
    [true, address, { ...passedOn, origin: 'https://www.example.org', 'x-forwarded-host': 'www.example.org' }],
    [true, address, { ...passedOn, origin: 'http://studio.example.org' }],
    [true, '', { ...passedOn, origin: address }],
    [false, address, { ...passedOn, origin: evil, 'sec-fetch-site': 'cross-site' }],
    // Some browsers say no more of a socket.
    [false, address, { ...passedOn, origin: evil }],
    [false, '', { host: '127.0.0.1:4100', origin: evil }],
  ] as const) {
    vi.stubEnv('VELMORAN_ADDRESS', set);
    // Nothing is said twice in a minute.
    vi.setSystemTime(Date.now() + 100_000);
    warned.mockClear();
    isOwnPage({ headers } as never);
    expect([set, headers, warned.mock.calls.length > 0]).toEqual([set, headers, isWrong]);
  }
  warned.mockRestore();
});

test('visitors are told apart by what only the program in front can have written', () => {
  const from = (remoteAddress: string, forwarded?: string) =>
    visitorOf({ headers: { 'x-forwarded-for': forwarded }, socket: { remoteAddress } } as never);
  expect(from('::ffff:192.0.2.7', '203.0.113.1')).toBe('192.0.2.7');
  vi.stubEnv('VELMORAN_ADDRESS', 'https://studio.example.org');
  // A program in front adds its entry at the end. What stands before it may come from the visitor,
  // so the last one counts.
  expect(from('127.0.0.1', '198.51.100.1, 203.0.113.9')).toBe('203.0.113.9');
  // A household has many addresses of this kind.
  expect(from('::1', '2001:db8:7::1')).toBe(from('::1', '2001:0db8:0007:0:abcd:1:2:3'));
  // Written out, both addresses above begin with 2001:db8:7:0 and count as one visitor. Here the
  // fourth group is 1, which makes another.
  expect(from('::1', '2001:db8:7::1')).not.toBe(from('::1', '2001:db8:7:1::1'));
});

test('a limit holds for one visitor, and goes by with time', () => {
  vi.useFakeTimers({ toFake: ['Date'] });
  const may = limitRate(3, HOUR_MS);
  expect([1, 2, 3, 4].map(() => may('a'))).toEqual([true, true, true, false]);
  expect(may('b')).toBe(true);
  // Three in an hour means one more every twenty minutes, so after a third of the hour one is free
  // again, not all three.
  vi.setSystemTime(Date.now() + HOUR_MS / 3);
  expect([may('a'), may('a')]).toEqual([true, false]);
});

test('what could not be read again is refused, and a damaged design hides no other', async () => {
  const site = await start();
  expect(await put(site, 'i1', design('Flyer'))).toBe(200);
  // JSON.parse reads 1e999 as Infinity, which JSON.stringify writes as null, so the stored design
  // would differ from the one sent.
  expect(await put(site, 'i2', design('Endless', '{"x":1e999}'))).toBe(400);
  expect(await put(site, 'i2', design('Deep', '{"x":'.repeat(900) + '1' + '}'.repeat(900)))).toBe(400);
  // Laid on the disk directly, past the checks of a request. mkdirSync makes only the last folder
  // here, so i1 must have been saved before.
  mkdirSync(join(folder, 'data/sync', CODE, 'i3'));
  writeFileSync(join(folder, 'data/sync', CODE, 'i3/design.json'), design('Old').replace('"w":1', '"w":null'));
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  const { items } = await (await fetch(`${site.address}/api/sync/${CODE}/list`)).json();
  expect(items).toMatchObject([{ id: 'i1', name: 'Flyer' }]);
  expect(await put(site, 'i3', design('New'))).toBe(200);
  const film = '{"fileId":"f1","title":"","author":"","dur":1e999}';
  expect((await fetch(`${site.address}/api/review`, { method: 'POST', body: film })).status).toBe(400);
});

test('a full disk takes nothing more, and what a stop cut off is gone after the next start', async () => {
  const data = join(folder, 'full');
  const first = await start(data);
  expect(await put(first, 'i1', design('Flyer'))).toBe(200);
  await first.end();
  // It ends like the files that replaceFile has not yet renamed. With 50,000 bytes it is over the
  // limit set below by itself, so i2 would find no room if it stayed and were counted.
  writeFileSync(join(data, 'sync', CODE, 'cut-off.new'), 'x'.repeat(50_000));
  vi.stubEnv('VELMORAN_DISK_BYTES', '20000');
  const site = await start(data);
  expect(readdirSync(join(data, 'sync', CODE))).toEqual(['i1']);
  expect(await put(site, 'i2', design('x'.repeat(10_000)))).toBe(200);
  // i2 has taken a little over 10,000 of the 20,000 bytes, so another of that size goes over.
  // Reading must still work.
  expect(await put(site, 'i3', design('x'.repeat(10_000)))).toBe(507);
  expect((await fetch(`${site.address}/api/sync/${CODE}/p/i1`)).status).toBe(200);
});

test('what is only announced keeps nobody else out, and what finds no room takes none', async () => {
  // Else it may be measured in between, which counts what comes meanwhile twice.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() });
  vi.stubEnv('VELMORAN_DISK_BYTES', '100000');
  const site = await start(join(folder, 'announced'));
  // Sends the head alone and, once told to continue, a single byte of the announced length. The
  // request then stays open.
  const announce = (method: string, path: string, length: number) =>
    new Promise<ClientRequest>((resolve) => {
      const headers = { 'Content-Length': length, Expect: '100-continue' };
      const sent = request(site.address + path, { method, headers });
      sent.on('error', () => {});
      sent.on('continue', () => sent.write('x', () => resolve(sent)));
      // Node holds the head back until something is written, and here nothing is written before
      // the server has answered it.
      sent.flushHeaders();
    });
  // Together these 24 announce 2,160,000 bytes where 100,000 are allowed, but only 24 have come.
  // Were the announced lengths set aside, the next design would be refused.
  const never = await Promise.all(
    Array.from({ length: 12 }, (_, i) => [
      announce('PUT', `/api/sync/${CODE}/b/i1/b${i}`, 90_000),
      announce('POST', '/api/community/submit', 90_000),
    ]).flat(),
  );
  expect(await put(site, 'i1', design('x'.repeat(40_000)))).toBe(200);
  // A stream announces no length, so only counting what arrives can stop it.
  const body = new Blob(['x'.repeat(200_000)]).stream();
  const untold = { method: 'PUT', body, duplex: 'half' } as RequestInit;
  expect((await fetch(`${site.address}/api/sync/${CODE}/b/i1/large`, untold)).status).toBe(507);
  // Of those that come together, as many get in as there is room for.
  const together = await Promise.all(
    ['a', 'b', 'c', 'd'].map((id) => put(site, id, design('x'.repeat(25_000)))),
  );
  // 40,000 bytes are taken; two designs of 25,000 make 90,000, and a third would make 115,000.
  // Which two get in is open, hence the sorting.
  expect(together.sort()).toEqual([200, 200, 507, 507]);
  for (const one of never) one.destroy();
});

test('an edit that was confirmed is still there when the server ends at once', async () => {
  const enter = async (site: Site) => {
    const socket = new WebSocket(`${site.address.replace('http', 'ws')}/api/live/${CODE}?packed`);
    // This listens for one message, so it must be called before that message can arrive; one that
    // comes while nobody listens is lost.
    const next = () =>
      new Promise<{ t: string; doc?: unknown }>((resolve) =>
        socket.once('message', (data) => resolve(JSON.parse(String(data)))),
      );
    return { socket, next, hello: await next() };
  };
  const site = await start();
  const ana = await enter(site);
  const closed = new Promise((resolve) => ana.socket.once('close', resolve));
  const doc = { name: 'Flyer', w: 10, h: 10, v: 1, layers: [{ id: 'a', type: 'text' }], bg: null };
  // This edit gets no confirmation: the first answer below is already the one for v1.
  ana.socket.send(JSON.stringify({ t: 'doc', doc: { ...doc, w: 1 }, id: 'v0' }).replace('"w":1', '"w":1e999'));
  ana.socket.send(JSON.stringify({ t: 'doc', doc, id: 'v1' }));
  expect(await ana.next()).toMatchObject({ t: 'doc', id: 'v1' });
  await site.end();
  expect(await closed).toBe(1001);
  // The second site can know of the edit only through the data folder that both use.
  const ben = await enter(await start());
  expect(ben.hello).toMatchObject({ doc: { name: 'Flyer', w: 10 } });
});

test('icons are searched in the sets that pages name, each once', async () => {
  const search = async (sets: string) => {
    const address = `http://localhost/api/icons/search?query=star&limit=999&prefixes=${sets}`;
    const { total } = await (await icons.answer(new Request(address), await contextIn(folder))).json();
    return total as number;
  };
  const once = await search('lucide');
  expect(once).toBeGreaterThan(0);
  expect(await search('lucide,lucide,unknown,lucide')).toBe(once);
});

test('files of lines end somewhere: by a refusal, or by forgetting the oldest', async () => {
  const file = join(folder, 'lines.jsonl');
  const line = { text: 'x'.repeat(80) };
  // As JSON with a line break, each line takes 92 bytes: two make 184, and a third would make 276,
  // over the 250.
  const kept = [await addLine(file, line, 250), await addLine(file, line, 250), await addLine(file, line, 250)];
  expect(kept).toEqual([true, true, false]);
  for (let i = 0; i < 5; i++) await addNewestLine(file, { ...line, i }, 250);
  expect(readdirSync(folder).filter((name) => name.startsWith('lines'))).toHaveLength(2);
});

test('pages on which a press gives something away are never framed, however their address is written', async () => {
  writeFileSync(join(folder, 'desktop-signin.html'), '<p>Sign in');
  const site = await start();
  // The third path writes d as %64, and the fourth hides a slash as %2f, so that fetch doesn't
  // resolve the two dots itself. All lead to the same page, which a comparison with the path as
  // written would miss.
  for (const path of ['/desktop-signin', '//desktop-signin', '/%64esktop-signin', '/x/..%2fdesktop-signin']) {
    const answer = await fetch(site.address + path);
    expect([path, answer.status, answer.headers.get('Content-Security-Policy')]).toEqual([
      path,
      200,
      "frame-ancestors 'none'",
    ]);
  }
});

test('a design that would fill the memory is passed over, also when it tells no length', async () => {
  const site = await start();
  // Spaces after the closing brace are valid JSON, so only the size can be the reason for the
  // refusal.
  const body = new Blob([design('Large'), ' '.repeat(33_000_000)]).stream();
  const options = { method: 'PUT', body, duplex: 'half' } as RequestInit;
  expect((await fetch(`${site.address}/api/sync/${CODE}/p/large`, options)).status).toBe(400);
  // This is only about 3 MB of text, but a million and one objects once parsed, so a limit on
  // length alone might let it in.
  const parts = `{"a":[${'{},'.repeat(1_000_000)}{}]}`;
  expect(await put(site, 'many', design('Many', parts))).toBe(400);
  expect(await put(site, 'small', design('Small'))).toBe(200);
});
