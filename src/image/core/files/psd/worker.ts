/*
 * Answers jobs sent to this worker with the handlers in `psdJobs`.
 */
import { serveJobs } from '../../../../shell';
import { psdJobs } from './jobs';

serveJobs(psdJobs);
