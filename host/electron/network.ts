/** The runtime's own network, with redirects and cookies as the site sent them. */
import { Readable } from 'node:stream';
import type { net } from 'electron';

const NO_BODY: readonly number[] = [204, 205, 304];

function headersOf(given: Readonly<Record<string, string | readonly string[]>>): Headers {
  const headers = new Headers();
  for (const [name, values] of Object.entries(given)) {
    for (const value of [values].flat()) headers.append(name, value);
  }
  return headers;
}

/**
 * Sends a request past the program's own handler. The runtime has a `fetch` for that, but it gives up at each redirect
 * that isn't to be followed, and makes one line of several cookies.
 */
export function sendPast(
  open: typeof net.request,
  address: string,
  { method = 'GET', headers, body, credentials, signal }: RequestInit,
): Promise<Response> {
  return new Promise((resolve, reject) => {
    const sent = new Headers(headers);
    const origin = sent.get('origin');
    const request = open({
      url: address,
      method,
      redirect: 'manual',
      credentials: credentials ?? (origin ? 'same-origin' : 'include'),
      ...(origin ? { origin } : {}),
      bypassCustomProtocolHandlers: true,
    });
    // Requests of pages for other sites stay under the rules for those.
    if (origin) sent.set('sec-fetch-mode', 'cors');
    for (const [name, value] of sent) request.setHeader(name, value);

    request.on('redirect', (status, _, location, given) => {
      const answer = headersOf(given);
      answer.set('location', location);
      resolve(new Response(null, { status, headers: answer }));
    });
    request.on('response', (response) => {
      const { statusCode: status, statusMessage: statusText } = response;
      const content = NO_BODY.includes(status) ? null : Readable.toWeb(response as unknown as Readable);
      resolve(
        new Response(content as BodyInit | null, { status, statusText, headers: headersOf(response.headers) }),
      );
    });
    // After a redirect it tells that it has given up, which nobody waits for any more.
    request.on('error', reject);
    signal?.addEventListener('abort', () => {
      request.abort();
      reject(signal.reason);
    });
    request.end(body instanceof ArrayBuffer ? Buffer.from(body) : undefined);
  });
}
