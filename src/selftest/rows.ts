/** Starts the self-test where the address asks for it, as "/?selftest" does. Nothing else of it is loaded before. */
import { listen, waitMs } from '../shell';

/** What the editor still does after it has loaded isn't to be measured. */
const REST_MS = 2500;

export function addSelfTest(): void {
  if (!/[?&]selftest\b/.test(location.search)) return;
  const start = async () => {
    await waitMs(REST_MS);
    const { runSelfTest } = await import('./run');
    await runSelfTest();
  };
  listen(window, 'load', () => void start().catch((error: unknown) => console.error(error)), { once: true });
}
