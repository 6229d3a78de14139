import { jobWorker } from '../../../shell';
import type { trackingJobs } from './jobs';

const thread = () =>
  jobWorker<typeof trackingJobs>(() => new Worker(new URL('./worker.ts', import.meta.url), { type: 'module' }));

/** One makes the next picture small and grey while the other still searches the last. */
export const tracker = thread();
export const greyMaker = thread();
