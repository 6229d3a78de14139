/** The drawing worker, as the page sees it. */
import { type JobWorker, jobWorker } from '../../../shell';
import type { DrawingJobs } from './drawing-worker';

export function startDrawingWorker(): JobWorker<DrawingJobs> {
  return jobWorker<DrawingJobs>(
    () => new Worker(new URL('./drawing-worker.ts', import.meta.url), { type: 'module' }),
  );
}

/** The one that stays, for pictures. */
export const drawing = startDrawingWorker();
