/** Asking Google's services in the user's name. */
import * as v from 'valibot';
import { Failure, GOOGLE_APIS } from '../../../../shell';

const Refusal = v.object({ error: v.object({ errors: v.array(v.object({ reason: v.string() })) }) });

/** The first reason that an answer gives for its refusal, "quotaExceeded" say. */
export function reasonOf(text: string): string | undefined {
  try {
    const read = v.safeParse(Refusal, JSON.parse(text));
    return read.success ? read.output.error.errors[0]?.reason : undefined;
  } catch {
    return undefined;
  }
}

export interface Asked {
  method?: string;
  headers?: Readonly<Record<string, string>>;
  /** Goes out as JSON. */
  json?: unknown;
  body?: Blob;
  signal?: AbortSignal | undefined;
}

/**
 * Fails with "auth" when the token has ended, "network" when nobody answers, else with Google's reason or the status:
 * "http 404".
 */
export async function askGoogle(token: string, path: string, asked: Asked = {}): Promise<Response> {
  const { json, body, headers, method, signal } = asked;
  const response = await fetch(`${GOOGLE_APIS}/${path}`, {
    method: method ?? (json === undefined && !body ? 'GET' : 'POST'),
    headers: {
      Authorization: `Bearer ${token}`,
      ...(json !== undefined && { 'Content-Type': 'application/json; charset=UTF-8' }),
      ...headers,
    },
    body: json === undefined ? (body ?? null) : JSON.stringify(json),
    signal: signal ?? null,
  }).catch((error: unknown) => {
    signal?.throwIfAborted();
    throw new Failure('network', { cause: error });
  });
  if (response.ok) return response;
  const reason = reasonOf(await response.text().catch(() => ''));
  // The same status also tells of an account that YouTube doesn't know.
  if (response.status === 401 && reason !== 'youtubeSignupRequired') throw new Failure('auth');
  throw new Failure(reason ?? `http ${response.status}`);
}
