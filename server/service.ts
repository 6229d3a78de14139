/** What the editor expects of its site beyond files: each service is one file that exports one of these. */
import type { WebSocket } from 'ws';

export interface ServiceContext {
  /** A folder of the service's own, which is there already. */
  readonly folder: string;
}

export interface Service {
  /** The start of the addresses it answers, for example "/api/err". */
  readonly path: string;
  /** The name of its folder, for services that share one; its own has the name of its path. */
  readonly folder?: string;
  /** How many bytes a request may bring, and a message on a socket: what is larger never reaches the service. */
  readonly limit: number;
  answer(request: Request, context: ServiceContext): Response | Promise<Response>;
  /**
   * Takes the sockets that pages open at its addresses: it answers with what is done with one, or refuses it by an
   * ordinary answer. Pages that meet at one address find each other by `request.url`.
   */
  connect?(request: Request, context: ServiceContext): Connected | Promise<Connected>;
}

export type Connected = Response | ((socket: WebSocket) => void);

export function json(value: unknown, status = 200): Response {
  return new Response(JSON.stringify(value), { status, headers: { 'Content-Type': 'application/json' } });
}
