/*
 * Runs the store's jobs in a worker, off the page's thread.
 */
import { serveJobs } from '../worker-jobs';
import { storeJobs } from './jobs';

serveJobs(storeJobs);
