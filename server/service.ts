/** What the editor expects of its site beyond files: each service is one file that exports one of these. */
import type { WebSocket } from 'ws';
import type { Accounts } from './account-store';
import type { Space } from './space';

/** What a service has on its site. */
export interface ServicePlace {
  /** A folder of the service's own, which is there already. */
  readonly folder: string;
  /** The room on the disk that all visitors have together. */
  readonly space: Space;
  /** None when the site has no accounts. */
  readonly accounts: Accounts | null;
}

export interface ServiceContext extends ServicePlace {
  /** Whose request it is: an address, which many people may share. */
  readonly visitor: string;
}

export interface Service {
  /** The start of the addresses it answers, for example "/api/err". */
  readonly path: string;
  /** The name of its folder, for services that share one; its own has the name of its path. */
  readonly folder?: string;
  /** How many bytes a request may bring, and a message on a socket: what is larger never reaches the service. */
  readonly limit: number;
  /** Links on other websites may lead there. */
  readonly linked?: boolean;
  answer(request: Request, context: ServiceContext): Response | Promise<Response>;
  /**
   * Takes the sockets that pages open at its addresses: it answers with what is done with one, or refuses it by an
   * ordinary answer. Pages that meet at one address find each other by `request.url`.
   */
  connect?(request: Request, context: ServiceContext): Connected | Promise<Connected>;
  /** The server has begun; nobody has asked for anything yet. */
  start?(place: ServicePlace): Promise<void>;
  /** The server is about to end: completes when all that was confirmed is on the disk. */
  end?(place: ServicePlace): Promise<void>;
}

/** Who takes a socket may give the browser a cookie. */
export type Connected = Response | (((socket: WebSocket) => void) & { cookie?: string });

export function json(value: unknown, status = 200): Response {
  return new Response(JSON.stringify(value), { status, headers: { 'Content-Type': 'application/json' } });
}

export const refusal = (error: string, status: number, more: object = {}) => json({ error, ...more }, status);

/** Files and messages can be written again only when they aren't nested without end. */
const DEEPEST = 200;
/** Lists and records in one message: the smallest take thirty times their text in memory. No real design comes near. */
const MOST_PARTS = 1_000_000;

/** Whether a value comes back from a file as it went in: numbers such as 1e999 don't. */
function isLasting(value: unknown, depth = 0, parts = { left: MOST_PARTS }): boolean {
  if (typeof value === 'number') return Number.isFinite(value);
  if (typeof value !== 'object' || value === null) return true;
  if (depth === DEEPEST || --parts.left < 0) return false;
  return (Array.isArray(value) ? value : Object.values(value)).every((inner) =>
    isLasting(inner, depth + 1, parts),
  );
}

/** What visitors send as JSON; `null` for what is none, or couldn't be kept. */
export function parseJson(text: string): unknown {
  try {
    const value: unknown = JSON.parse(text);
    return isLasting(value) ? value : null;
  } catch {
    return null;
  }
}

/** Small things take many times their text in memory: what is longer is passed over, whatever length was told. */
export async function readJson(request: Request, most = 1_000_000): Promise<unknown> {
  const pieces: Uint8Array[] = [];
  let size = 0;
  try {
    for await (const piece of request.body ?? []) {
      size += piece.length;
      if (size <= most) pieces.push(piece);
      else pieces.length = 0;
    }
  } catch {
    return null;
  }
  return size <= most ? parseJson(new TextDecoder().decode(Buffer.concat(pieces))) : null;
}
