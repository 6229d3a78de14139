/*
 * Hands the table of pixel jobs to the shell's server.
 */
import { serveJobs } from '../../../shell';
import { pixelJobs } from './jobs';

serveJobs(pixelJobs);
