/**
 * Test files share processes, which saves time, but no state: each gets modules of its own, in whatever order they run,
 * and what it has put off ends with it, since the page that this was meant for has gone.
 */
import { afterAll, vi } from 'vitest';

vi.resetModules();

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
  globalThis.setTimeout = start;
  for (const timer of timers) stop(timer);
});
