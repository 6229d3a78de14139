/** Reading large designs and uploads takes long. A thread of its own does it, while everybody else is answered. */
import type { Transferable, Worker } from 'node:worker_threads';
import type { Asked, Done, Work } from './long-work-thread';
import { startThread } from './thread';

interface Waiting {
  resolve(result: unknown): void;
  reject(error: unknown): void;
}

let thread: Worker | null = null;
let last = 0;
const waiting = new Map<number, Waiting>();

/** Also when it has run out of memory: the next work begins in a new one. */
function failAll(error: unknown): void {
  thread = null;
  for (const { reject } of waiting.values()) reject(error);
  waiting.clear();
}

function start(): Worker {
  const started = startThread(new URL('./long-work-thread.ts', import.meta.url));
  started.on('error', failAll);
  started.on('message', ({ id, result, error }: Done) => {
    const one = waiting.get(id);
    waiting.delete(id);
    if (error === undefined) one?.resolve(result);
    else one?.reject(error);
  });
  return started;
}

/** What is moved there is gone here. */
export function inThread<Name extends keyof Work>(
  name: Name,
  given: Parameters<Work[Name]>,
  moved: readonly Transferable[] = [],
): Promise<Awaited<ReturnType<Work[Name]>>> {
  thread ??= start();
  const id = ++last;
  const asked: Asked = { id, name, given };
  thread.postMessage(asked, moved);
  return new Promise((resolve, reject) => {
    waiting.set(id, { resolve: resolve as Waiting['resolve'], reject });
  });
}
