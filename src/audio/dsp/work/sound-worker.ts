/*
 * Makes the jobs in `soundJobs` available to the page's pool.
 */
import { serveJobs } from '../../../shell';
import { soundJobs } from './jobs';

serveJobs(soundJobs);
