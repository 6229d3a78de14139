/** The way to the site's AI. */

import { cancelled, SERVICES } from '../../base';
import { operation } from '../operation';
import { loadSiteScripts } from '../site-scripts';
import { noteAiLimit } from './budget';
import { siteAccount } from './site-account';

/**
 * Posts a request to one of the site's AI services ("text", "transcribe") and answers with what came back, a refusal
 * as well. All that goes there passes here. The account's script has wrapped the page's `fetch`: it asks people to sign
 * in and tells them that their credits are used up. Whoever closes its dialogs has cancelled the request.
 */
export const askAi = operation(
  'askAi',
  async (service: string, body: object, signal?: AbortSignal): Promise<Response> => {
    const ask = () =>
      fetch(`${SERVICES}/api/ai/${service}`, {
        method: 'POST',
        headers: { 'Content-Type': 'application/json' },
        body: JSON.stringify(body),
        signal,
      });
    let reply = await ask();
    if (reply.status === 401 && !siteAccount()) {
      // Somebody was quicker than the script.
      await loadSiteScripts();
      if (siteAccount()) reply = await ask();
    }
    if (siteAccount()?.settled(reply)) throw cancelled();
    await noteAiLimit(reply);
    return reply;
  },
);
