/**
 * The server listens to this computer alone, but every website that is open here can send requests to it too. What
 * gives those away is the host they ask for and the page that they come from.
 */
import type { IncomingMessage } from 'node:http';

/** A website can make its own name lead to this computer, but not these. */
const OWN_NAMES: ReadonlySet<string> = new Set(['127.0.0.1', 'localhost']);

export function isOwnAddress({ headers }: IncomingMessage): boolean {
  const host = `http://${headers.host}`;
  return URL.canParse(host) && OWN_NAMES.has(new URL(host).hostname);
}

/** Whether a request comes from a page of this server, or from no page at all. */
export function isOwnPage({ headers }: IncomingMessage): boolean {
  return headers.origin === undefined || headers.origin === `http://${headers.host}`;
}
