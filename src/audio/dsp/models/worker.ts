/** The one thread in which models run, each loaded once. */
import { jobWorker } from '../../../shell';
import type { ModelJobs } from './jobs';

export const models = jobWorker<ModelJobs>(
  () => new Worker(new URL('./model-worker.ts', import.meta.url), { type: 'module' }),
  { renews: true },
);
