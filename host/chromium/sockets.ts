/** Sends a page's WebSocket on to the live site, with the site's cookies. */
import type { IncomingMessage } from 'node:http';
import { connect as connectPlain } from 'node:net';
import type { Duplex } from 'node:stream';
import { connect as connectSecure } from 'node:tls';
import { HOST, ORIGIN, upstream } from '../settings';

/**
 * Writes the upgrade request by hand and then joins the two streams, so the site's reply to the
 * handshake reaches the page as it came.
 */
export function forwardSocket(incoming: IncomingMessage, socket: Duplex, head: Buffer, cookies: string): void {
  const target = new URL(upstream() || ORIGIN);
  const secure = target.protocol === 'https:';
  const port = Number(target.port) || (secure ? 443 : 80);
  const outside = secure
    ? connectSecure({ host: target.hostname, port, servername: target.hostname })
    : connectPlain({ host: target.hostname, port });
  const headers = {
    ...incoming.headers,
    host: secure ? HOST : target.host,
    origin: target.origin,
    cookie: cookies || undefined,
  };
  outside.once(secure ? 'secureConnect' : 'connect', () => {
    const lines = Object.entries(headers).flatMap(([name, value]) =>
      value === undefined ? [] : [`${name}: ${value}`],
    );
    outside.write(`GET ${incoming.url} HTTP/1.1\r\n${lines.join('\r\n')}\r\n\r\n`);
    // These bytes came in along with the page's request. They must go out before the pipe starts,
    // or the site would miss them.
    outside.write(head);
    outside.pipe(socket).pipe(outside);
  });
  for (const end of [outside, socket]) {
    end.on('error', () => {
      outside.destroy();
      socket.destroy();
    });
  }
}
