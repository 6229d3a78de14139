/*
 * Lets a worker thread answer calls for drawn video frames.
 */
import { serveJobs } from '../../shell';
import { frameJobs } from './jobs';

serveJobs(frameJobs);
