/*
 * Runs in a worker and offers it the GIF jobs.
 */
import { serveJobs } from '../worker-jobs';
import { gifJobs } from './jobs';

serveJobs(gifJobs);
