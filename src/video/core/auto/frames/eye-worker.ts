/*
 * Hands the jobs in `eyeJobs` to `serveJobs` as soon as it loads.
 */
import { serveJobs } from '../../../../shell';
import { eyeJobs } from './packet-eye';

serveJobs(eyeJobs);
