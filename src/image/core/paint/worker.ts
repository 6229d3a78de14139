/*
 * Hands the paint jobs to `serveJobs` as soon as it loads.
 */
import { serveJobs } from '../../../shell';
import { paintJobs } from './jobs';

serveJobs(paintJobs);
