/** Who asks, and how often: no single visitor may take all that the server has. */
import type { IncomingMessage } from 'node:http';
import { isIPv6 } from 'node:net';
import { warn } from './log';
import { siteAddress } from './settings';

/** The first half of an IPv6 address is a household's, which can choose the second at will. */
function networkOf(address: string): string {
  const plain = address.replace(/^::ffff:(?=\d+\.)/i, '').replace(/%.*$/, '');
  if (!isIPv6(plain)) return plain;
  const [start = '', end] = plain.split('::');
  const first = start.split(':').filter(Boolean);
  const last = end?.split(':').filter(Boolean) ?? [];
  const whole = [...first, ...Array(Math.max(0, 8 - first.length - last.length)).fill('0'), ...last];
  return whole
    .slice(0, 4)
    .map((part) => Number.parseInt(part, 16).toString(16))
    .join(':');
}

const UNTOLD =
  'The program in front of this server doesn\'t send "X-Forwarded-For": all visitors share the limits of one.';

/** A visitor's address. What stands before the last one in the header, anybody could have written. */
export function visitorOf({ headers, socket }: IncomingMessage): string {
  const told = siteAddress() ? String(headers['x-forwarded-for'] ?? '').split(',') : [];
  if (siteAddress() && !told.at(-1)) warn(UNTOLD);
  return networkOf(told.at(-1)?.trim() || (socket.remoteAddress ?? ''));
}

/** Beyond that, those who haven't come for longest are forgotten. */
const MOST_KNOWN = 50_000;

/**
 * Says whether somebody may do something once more: so often at once, and as often again spread over the time. Many
 * people share one address, a class in a school say.
 */
export function limitRate(most: number, perMs: number): (who: string) => boolean {
  const known = new Map<string, { left: number; at: number }>();
  const leftNow = ({ left, at }: { left: number; at: number }, now: number) =>
    Math.min(most, left + ((now - at) * most) / perMs);
  return (who) => {
    const now = Date.now();
    const before = known.get(who);
    const left = before ? leftNow(before, now) : most;
    if (left < 1) return false;
    // Behind those who were here last.
    known.delete(who);
    known.set(who, { left: left - 1, at: now });
    if (known.size > MOST_KNOWN) {
      for (const other of [...known.keys()].slice(0, MOST_KNOWN / 2)) known.delete(other);
    }
    return true;
  };
}

export const HOUR_MS = 3_600_000;
