/*
 * Runs as a worker entry: loading it hands `trackingJobs` to `serveJobs`.
 */
import { serveJobs } from '../../../shell';
import { trackingJobs } from './jobs';

serveJobs(trackingJobs);
