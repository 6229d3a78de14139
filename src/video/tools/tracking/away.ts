import { jobWorker } from '../../../shell';
import type { trackingJobs } from './jobs';

export const tracker = jobWorker<typeof trackingJobs>(
  () => new Worker(new URL('./worker.ts', import.meta.url), { type: 'module' }),
);
