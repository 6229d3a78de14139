/** The way to the site's AI. */

import { SERVICES } from '../../base';
import { operation } from '../operation';

/**
 * Posts a request to one of the site's AI services ("text", "transcribe") and answers with what came back, a refusal
 * as well. All that goes there passes here, so that accounts can ask people to sign in and count what it costs.
 */
export const askAi = operation(
  'askAi',
  (service: string, body: object, signal?: AbortSignal): Promise<Response> =>
    fetch(`${SERVICES}/api/ai/${service}`, {
      method: 'POST',
      headers: { 'Content-Type': 'application/json' },
      body: JSON.stringify(body),
      signal,
    }),
);
