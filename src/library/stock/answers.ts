/** What the services answer, read field by field. */
import * as v from 'valibot';
import { embeddedHost, Failure, SERVICES, safeAddress } from '../../shell';

export const text = v.fallback(v.string(), '');
export const amount = v.fallback(v.pipe(v.number(), v.finite(), v.minValue(0)), 0);
export const identity = v.union([v.string(), v.pipe(v.number(), v.transform(String))]);
export const address = v.pipe(text, v.transform(safeAddress));
/** Without it, a result is none. */
export const fileAddress = v.pipe(address, v.nonEmpty());

/** The entries of a list that are whole; nobody misses the others. */
export function readAll<T>(schema: v.GenericSchema<unknown, T>, list: unknown): T[] {
  return (Array.isArray(list) ? list : []).flatMap((entry) => {
    const read = v.safeParse(schema, entry);
    return read.success ? [read.output] : [];
  });
}

const Reply = v.object({ items: v.optional(v.unknown()), error: v.fallback(v.string(), '') });

/**
 * The list that one of the site's services has for a request. Fails with "site" inside another program, with "setup"
 * while the site has no such service, with "network", or with what the site says.
 */
export async function askSite(service: string, asked: Record<string, string>): Promise<unknown> {
  // From there the site's services can't be reached.
  if (embeddedHost) throw new Failure('site');
  let response: Response;
  let reply: v.InferOutput<typeof Reply>;
  try {
    response = await fetch(`${SERVICES}/api/${service}?${new URLSearchParams(asked)}`);
    reply = v.parse(Reply, await response.json());
  } catch (error) {
    throw new Failure('network', { cause: error });
  }
  // The desktop program answers for a site that it can't reach.
  if (reply.error === 'offline') throw new Failure('network');
  if (response.status === 503) throw new Failure('setup');
  if (!response.ok) throw new Failure(reply.error || 'failed');
  return reply.items;
}
