/*
 * Runs as a worker's entry: loading it starts serving `inkJobs`.
 */
import { serveJobs } from '../../../shell';
import { inkJobs } from './inks';

serveJobs(inkJobs);
