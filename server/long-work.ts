/** Reading large designs and uploads takes long. A thread of its own does it, while everybody else is answered. */
import type { Worker } from 'node:worker_threads';
import type { Asked, Done, Work } from './long-work-thread';
import { startThread } from './thread';

interface Waiting {
  resolve(result: unknown): void;
  reject(error: unknown): void;
}

/** A file that somebody has made for that can keep its reader busy for ever. */
const STUCK_MS = 120_000;

let thread: Worker | null = null;
let last = 0;
let stuckTimer: ReturnType<typeof setTimeout> | undefined;
const waiting = new Map<number, Waiting>();

/** Counts from the last answer. */
function watch(): void {
  clearTimeout(stuckTimer);
  if (waiting.size === 0) return;
  stuckTimer = setTimeout(() => {
    void thread?.terminate();
    failAll(new Error('A file could not be read to its end. It was passed over.'));
  }, STUCK_MS).unref();
}

/** Also when it has run out of memory: the next work begins in a new one. */
function failAll(error: unknown): void {
  clearTimeout(stuckTimer);
  thread = null;
  for (const { reject } of waiting.values()) reject(error);
  waiting.clear();
}

function start(): Worker {
  const hear = ({ id, result, error }: Done) => {
    const one = waiting.get(id);
    waiting.delete(id);
    watch();
    if (error === undefined) one?.resolve(result);
    else one?.reject(error);
  };
  const started = startThread(new URL('./long-work-thread.ts', import.meta.url), hear);
  started.on('error', failAll);
  return started;
}

export function inThread<Name extends keyof Work>(
  name: Name,
  given: Parameters<Work[Name]>,
): Promise<Awaited<ReturnType<Work[Name]>>> {
  thread ??= start();
  const id = ++last;
  const asked: Asked = { id, name, given };
  thread.postMessage(asked);
  return new Promise((resolve, reject) => {
    waiting.set(id, { resolve: resolve as Waiting['resolve'], reject });
    if (waiting.size === 1) watch();
  });
}
