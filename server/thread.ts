/** Runs a file of this server in a thread of its own: what takes long there holds up nobody here. */
import { Worker } from 'node:worker_threads';

/** The file finds the data as `workerData.given`. */
export function startThread(file: URL, given?: unknown): Worker {
  const start = new URL('./thread-start.mjs', import.meta.url);
  const thread = new Worker(start, { execArgv: [], workerData: { file: file.href, given } });
  thread.unref();
  return thread;
}
