/** What the editor expects of its site beyond files: each service is one file that exports one of these. */

export interface ServiceContext {
  /** A folder of the service's own, which is there already. */
  readonly folder: string;
}

export interface Service {
  /** The start of the addresses it answers, for example "/api/err". */
  readonly path: string;
  answer(request: Request, context: ServiceContext): Response | Promise<Response>;
}

export function json(value: unknown, status = 200): Response {
  return new Response(JSON.stringify(value), { status, headers: { 'Content-Type': 'application/json' } });
}
