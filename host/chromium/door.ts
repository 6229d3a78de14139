/**
 * The way by which the window's requests for the site reach the program: a TLS server on this machine that only the
 * program's own browser takes for the site. Other programs may find the port, so every request must carry a cookie
 * that only that browser has.
 */
import { randomBytes, X509Certificate } from 'node:crypto';
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import { createSecureServer, type Http2ServerRequest, type Http2ServerResponse } from 'node:http2';
import { type AddressInfo, connect, type Server } from 'node:net';
import { Readable } from 'node:stream';
import { pipeline } from 'node:stream/promises';
import type { ReadableStream } from 'node:stream/web';
import { generate } from 'selfsigned';
import type { Handle } from '../answers';
import { HOST, ORIGIN } from '../settings';
import { forwardSocket } from './sockets';

const KEY_COOKIE = '__Host-velmoran-door';

export interface Door {
  port: number;
  /** The certificate's fingerprint, by which the browser is told to trust it. */
  fingerprint: string;
  /** Set in the browser before its first request. */
  cookie: { name: string; value: string };
  close(): void;
}

type Incoming = IncomingMessage | Http2ServerRequest;

/** The cookies of a request without the door's own; `null` when that is missing. */
function openWith(key: string, header: string): string | null {
  const cookies = header.split(/;\s*/);
  const own = `${KEY_COOKIE}=${key}`;
  return cookies.includes(own) ? cookies.filter((cookie) => cookie !== own).join('; ') : null;
}

function authority({ headers }: Incoming): string {
  return String(headers[':authority'] ?? headers.host ?? '').replace(/:443$/, '');
}

/** Ends an answer that failed, however far it got. */
function refuse(response: ServerResponse | Http2ServerResponse): void {
  // The page has gone on, or the live site broke off half-way: the browser must not take that for a whole file.
  if (response.headersSent) {
    response.destroy();
    return;
  }
  // A header that the connection refused would be refused again.
  for (const name of response.getHeaderNames()) response.removeHeader(name);
  response.writeHead(502);
  response.end();
}

export async function openDoor(handle: Handle, cookieHeader: () => Promise<string>): Promise<Door> {
  const made = await generate([{ name: 'commonName', value: HOST }], {
    keyType: 'ec',
    extensions: [
      { name: 'subjectAltName', altNames: [HOST, `www.${HOST}`].map((value) => ({ type: 2, value })) },
    ],
  });
  const key = randomBytes(24).toString('base64url');

  const answer = async (incoming: Incoming, response: ServerResponse | Http2ServerResponse) => {
    const host = authority(incoming);
    const known = openWith(key, String(incoming.headers.cookie ?? '')) !== null;
    // The cookie belongs to the site's host alone; its www form is only ever sent on to it.
    if (host !== `www.${HOST}` && (host !== HOST || !known)) {
      response.writeHead(403);
      response.end();
      return;
    }
    const headers = new Headers();
    for (const [name, value] of Object.entries(incoming.headers)) {
      if (!name.startsWith(':') && name !== 'cookie' && value !== undefined) headers.set(name, String(value));
    }
    const method = incoming.method ?? 'GET';
    const answered = await handle(
      new Request(`https://${host}${incoming.url ?? '/'}`, {
        method,
        headers,
        ...(method === 'GET' || method === 'HEAD'
          ? {}
          : { body: Readable.toWeb(incoming) as unknown as BodyInit, duplex: 'half' }),
      } as RequestInit),
    );
    response.writeHead(answered.status, Object.fromEntries(answered.headers));
    if (answered.body) await pipeline(Readable.fromWeb(answered.body as ReadableStream), response);
    else response.end();
  };

  const { private: privateKey, cert } = made;
  const server = createSecureServer({ key: privateKey, cert, allowHTTP1: true }, (incoming, response) => {
    answer(incoming, response).catch(() => refuse(response));
  });
  server.on('upgrade', async (incoming: IncomingMessage, socket, head) => {
    socket.on('error', () => socket.destroy());
    const known = openWith(key, incoming.headers.cookie ?? '') !== null;
    if (known && authority(incoming) === HOST && incoming.headers.origin === ORIGIN) {
      forwardSocket(incoming, socket, head, await cookieHeader());
    } else {
      socket.end('HTTP/1.1 403 Forbidden\r\n\r\n');
    }
  });
  server.on('sessionError', () => {});
  await listen(server);

  const spki = new X509Certificate(cert).publicKey.export({ type: 'spki', format: 'der' });
  const digest = await crypto.subtle.digest('SHA-256', new Uint8Array(spki));
  return {
    port: (server.address() as AddressInfo).port,
    fingerprint: Buffer.from(digest).toString('base64'),
    cookie: { name: KEY_COOKIE, value: key },
    close: () => server.close(),
  };
}

function listen(server: Server): Promise<void> {
  return new Promise((resolve, reject) => {
    server.once('error', reject);
    server.listen(0, '127.0.0.1', resolve);
  });
}

/**
 * Where the system has a proxy, the browser asks that for every host, and rules for host names don't count. So the
 * site gets a proxy of its own, which leads to the door and nowhere else.
 */
export async function openSideDoor(door: Door, systemProxy: string): Promise<string> {
  const server = createServer((_, response) => {
    response.writeHead(403);
    response.end();
  });
  server.on('connect', (request, socket, head) => {
    if (request.url !== `${HOST}:443` && request.url !== `www.${HOST}:443`) {
      socket.end('HTTP/1.1 403 Forbidden\r\n\r\n');
      return;
    }
    const inside = connect(door.port, '127.0.0.1', () => {
      socket.write('HTTP/1.1 200 Connection established\r\n\r\n');
      inside.write(head);
      inside.pipe(socket).pipe(inside);
    });
    for (const end of [inside, socket]) end.on('error', () => inside.destroy());
  });
  await listen(server);
  const { port } = server.address() as AddressInfo;
  const { host } = new URL(systemProxy);
  const rule = `function FindProxyForURL(u,h){return h==="${HOST}"||h==="www.${HOST}"?"PROXY 127.0.0.1:${port}":"PROXY ${host}"}`;
  return `data:application/x-ns-proxy-autoconfig;base64,${Buffer.from(rule).toString('base64')}`;
}
