/*
 * Answers the jobs in `ocrJobs` inside the thread that `recognise.ts` starts.
 */
import { serveJobs } from '../../shell';
import { ocrJobs } from './jobs';

serveJobs(ocrJobs);
