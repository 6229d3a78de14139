/** Once the page rests, what the program loads later is fetched, so that work goes on when the connection doesn't. */
import * as v from 'valibot';
import { listen } from '../base';

const QUIET_MS = 4000;

const Addresses = v.array(v.pipe(v.string(), v.startsWith('/lib/')));

export const pageRests = () =>
  new Promise<void>((resolve) => {
    // Safari can't tell when the page has nothing to do.
    if ('requestIdleCallback' in window) requestIdleCallback(() => resolve());
    else setTimeout(resolve, 500);
  });

async function fetchAll(): Promise<void> {
  const list = await fetch('/ahead.json');
  if (!list.ok) return;
  for (const address of v.parse(Addresses, await list.json())) {
    await pageRests();
    // Read to its end, or the browser wouldn't keep it.
    await (await fetch(address, { priority: 'low' })).arrayBuffer();
  }
}

export function installFetchAhead(): void {
  // Tests of the program that don't ask for it would only take longer.
  if (navigator.webdriver && !new URLSearchParams(location.search).has('ahead')) return;
  const { connection } = navigator as { connection?: { saveData?: boolean } };
  if (import.meta.env.DEV || connection?.saveData) return;
  // Without a connection there is nothing to fetch, and nothing to tell.
  const begin = () => setTimeout(() => fetchAll().catch(() => {}), QUIET_MS);
  if (document.readyState === 'complete') begin();
  else listen(window, 'load', begin, { once: true });
}
