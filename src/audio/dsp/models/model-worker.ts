/*
 * Lets other threads call the functions of modelJobs by name.
 */
import { serveJobs } from '../../../shell';
import { modelJobs } from './jobs';

serveJobs(modelJobs);
