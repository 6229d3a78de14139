/**
 * Every website that is open in a browser can send requests here, too. What gives those away is the host they ask for
 * and the page that they come from.
 */
import type { IncomingMessage } from 'node:http';
import { warn } from './log';
import { siteAddress } from './settings';

/** A website can make its own name lead to this computer, but not these. */
const OWN_NAMES: ReadonlySet<string> = new Set(['127.0.0.1', 'localhost']);

/** For the owner who has mistyped or forgotten it: nobody gets in then, or no chat connects. */
function warnOfAddress(): void {
  const address = siteAddress()?.origin ?? "this computer's";
  warn(
    `Visitors were refused who came to another address than ${address}. If your site has that other one, set VELMORAN_ADDRESS to it.`,
  );
}

export function isOwnAddress({ headers }: IncomingMessage): boolean {
  const host = `https://${headers.host}`;
  if (!URL.canParse(host)) return false;
  // A program in front may pass on its visitors' host, or ask for this computer itself.
  const isOwn = OWN_NAMES.has(new URL(host).hostname) || new URL(host).host === siteAddress()?.host;
  if (!isOwn) warnOfAddress();
  return isOwn;
}

/** Where the site's pages come from, as browsers write it. */
export const ownOrigin = ({ headers }: IncomingMessage) => siteAddress()?.origin ?? `http://${headers.host}`;

/**
 * Whether a page that is refused is the site's own after all, as another website's never looks: it lies where it asks, or
 * nobody has told the server that others reach it. A program in front may hide the host that was asked for.
 */
function isMisnamed({ headers }: IncomingMessage, origin: string): boolean {
  if (headers['sec-fetch-site'] === 'same-origin') return true;
  if (!siteAddress() && headers['x-forwarded-for']) return true;
  // With http for https, say.
  const hosts = [headers.host, headers['x-forwarded-host'], siteAddress()?.host];
  return hosts.some((host) => origin.endsWith(`//${host}`));
}

/** Whether a request comes from a page of this server, or from no page at all. */
export function isOwnPage(incoming: IncomingMessage): boolean {
  const { origin, 'sec-fetch-site': from } = incoming.headers;
  // Pictures and links on other websites name no origin.
  if (from === 'cross-site') return false;
  const isOwn = origin === undefined || origin === ownOrigin(incoming);
  if (!isOwn && isMisnamed(incoming, origin)) warnOfAddress();
  return isOwn;
}

/** Whether somebody has followed a link, from whatever website. */
export function isFollowed({ headers, method }: IncomingMessage): boolean {
  return method === 'GET' && headers.origin === undefined && headers['sec-fetch-dest'] === 'document';
}
