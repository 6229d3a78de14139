/*
 * Runs a real site server with a door in front of it, and speaks to the door over TLS by HTTP/2
 * and by WebSocket. Both tests share one temporary folder, one site and one door, made before them
 * in that order, because the stubbed upstream address comes from the running site. The port and
 * the cookie are known only once the door is open, so the helpers read them when called.
 */
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { connect } from 'node:http2';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { connect as connectSecure } from 'node:tls';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { WebSocket } from 'ws';
import { startSite } from '../../server/server';
import { json, type Service } from '../../server/service';
import { answerRequests } from '../answers';
import { HOST, ORIGIN } from '../settings';
import { ShippedSite, SiteCache } from '../site-files';
import { type Door, openDoor } from './door';

const folder = mkdtempSync(join(tmpdir(), 'velmoran-door-'));
const echo: Service = {
  path: '/api/echo',
  limit: 100,
  answer: async (request) => json(await request.text()),
  connect: () => (socket) => socket.on('message', (data) => socket.send(`${data}!`)),
};
/** Packs its answer in the way that only browsers understand, for whoever says so. */
const packed: Service = {
  path: '/packed',
  limit: 0,
  answer({ headers }) {
    // The HTTP/2 client in these tests unpacks nothing itself. It does offer zstd, so a plain
    // "hello" shows that the packing was dealt with before the answer reached it.
    if (!headers.get('accept-encoding')?.includes('zstd')) return new Response('hello');
    const frame = Buffer.concat([Buffer.from('28b52ffd2005290000', 'hex'), Buffer.from('hello')]);
    return new Response(frame, { headers: { 'Content-Encoding': 'zstd' } });
  },
};
let site: Awaited<ReturnType<typeof startSite>>;
let door: Door;

beforeAll(async () => {
  writeFileSync(join(folder, 'index.html'), 'start');
  site = await startSite({ site: folder, data: join(folder, 'data'), port: 0, services: [echo, packed] });
  vi.stubEnv('VELMORAN_UPSTREAM', site.address);
  const handle = answerRequests({
    saved: new SiteCache(join(folder, 'cache')),
    shipped: new ShippedSite(folder),
    cookies: { all: async () => [], set: async () => {}, remove: async () => {} },
    fetch,
  });
  // HTTP/2 forbids the keep-alive header, so Node throws when the door writes it. The door then
  // clears the headers and answers 502 with no body.
  const odd = async () => new Response('odd', { headers: { 'keep-alive': 'timeout=5' } });
  door = await openDoor(
    (request) => (request.url.endsWith('/api/odd') ? odd() : handle(request)),
    async () => '',
  );
});

afterAll(() => {
  vi.unstubAllEnvs();
  door.close();
  site.server.close();
  // The closes above aren't waited for, so the removal may meet files still in use and tries again
  // up to five times.
  rmSync(folder, { recursive: true, maxRetries: 5 });
});

/** As the browser does it: the site's name leads to the door, and its certificate is known. */
const tlsTo = (port: number, protocol: string) =>
  connectSecure({
    host: '127.0.0.1',
    port,
    servername: HOST,
    ALPNProtocols: [protocol],
    rejectUnauthorized: false,
  });
const cookie = () => `${door.cookie.name}=${door.cookie.value}`;

test('whatever the site answers, the program passes it on and goes on itself', async () => {
  // The address gives the host name, while the connection itself goes to the door's port, with
  // HTTP/2 as the one protocol offered.
  const session = connect(`https://${HOST}`, { createConnection: () => tlsTo(door.port, 'h2') });
  const ask = (path: string, body?: string) =>
    new Promise<[status: number | undefined, text: string]>((resolve, reject) => {
      const sent = session.request({
        ':path': path,
        ':method': body === undefined ? 'GET' : 'POST',
        ':authority': HOST,
        'accept-encoding': 'gzip, deflate, br, zstd',
        cookie: cookie(),
        ...(body === undefined ? {} : { origin: ORIGIN }),
      });
      let status: number | undefined;
      let text = '';
      sent.setEncoding('utf8');
      sent.on('response', (headers) => (status = headers[':status']));
      sent.on('data', (piece) => (text += piece));
      sent.on('end', () => resolve([status, text]));
      sent.on('error', reject);
      sent.end(body);
    });
  expect(await ask('/guide/nothing')).toEqual([404, 'There is nothing at this address.']);
  expect(await ask('/api/echo', 'hello')).toEqual([200, '"hello"']);
  // One character over the echo service's limit of 100, so the answer is 413 and names that limit.
  expect(await ask('/api/echo', 'x'.repeat(101))).toEqual([413, '{"error":"size","max":100}']);
  expect(await ask('/packed')).toEqual([200, 'hello']);
  expect(await ask('/api/odd')).toEqual([502, '']);
  // Asked last on the same session, to show that the 502 before it ended one answer and not the
  // connection.
  expect(await ask('/')).toEqual([200, 'start']);
  session.close();
});

test('a page’s socket reaches the site', async () => {
  const socket = new WebSocket(`wss://${HOST}/api/echo`, {
    origin: ORIGIN,
    headers: { cookie: cookie() },
    // The WebSocket handshake here is an HTTP/1.1 upgrade, so that protocol is the one offered.
    createConnection: () => tlsTo(door.port, 'http/1.1'),
  });
  const heard = new Promise((resolve, reject) => {
    socket.on('message', (data) => resolve(String(data)));
    socket.on('error', reject);
  });
  socket.on('open', () => socket.send('hello'));
  expect(await heard).toBe('hello!');
  socket.terminate();
});
