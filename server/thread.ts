/** Runs a file of this server in a thread of its own: what takes long there holds up nobody here. */
import { Worker } from 'node:worker_threads';

/** `hear` gets its messages. The file finds the data as `workerData.given`. */
export function startThread<Message>(file: URL, hear: (message: Message) => void, given?: unknown): Worker {
  const start = new URL('./thread-start.mjs', import.meta.url);
  const thread = new Worker(start, { execArgv: [], workerData: { file: file.href, given } });
  thread.on('message', hear);
  // Only now: a listener lets it hold up the end of the program again.
  thread.unref();
  return thread;
}
