/*
 * Answers the skin jobs inside a worker, off the page's own thread.
 */
import { serveJobs } from '../../../shell';
import { skinJobs } from './skin-jobs';

serveJobs(skinJobs);
