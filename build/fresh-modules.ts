/**
 * Test files share processes, which saves time, but no state: each gets modules and a page of its own, in whatever order
 * they run, and what it has put off ends with it, since the page that this was meant for has gone.
 */
import { afterAll, vi } from 'vitest';
import { builtinEnvironments } from 'vitest/runtime';

vi.resetModules();

if ('document' in globalThis) {
  // The process has one already, but with the address and the listeners that the files before have left.
  const page = await builtinEnvironments['happy-dom'].setup(globalThis, {});
  afterAll(() => page.teardown(globalThis));
}

const { setTimeout: start, clearTimeout: stop } = globalThis;
const timers: NodeJS.Timeout[] = [];
const noted = (...given: Parameters<typeof start>) => {
  const timer = start(...given);
  timers.push(timer);
  return timer;
};
globalThis.setTimeout = noted as typeof start;
afterAll(() => {
  // Whoever takes stand-ins away later would bring back what this file's page had.
  vi.unstubAllGlobals();
  vi.unstubAllEnvs();
  vi.useRealTimers();
  globalThis.setTimeout = start;
  for (const timer of timers) stop(timer);
});
