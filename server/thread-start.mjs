/** The first lines of each thread: from here on, it reads TypeScript as the server itself does. */
import { workerData } from 'node:worker_threads';
import { register } from 'tsx/esm/api';

register();
await import(workerData.file);
