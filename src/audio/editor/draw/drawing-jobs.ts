/** The drawing worker, as the page sees it. Pictures must not wait behind long work, so it does nothing else. */
import { jobWorker } from '../../../shell';
import type { DrawingJobs } from './drawing-worker';

export const drawing = jobWorker<DrawingJobs>(
  () => new Worker(new URL('./drawing-worker.ts', import.meta.url), { type: 'module' }),
);
