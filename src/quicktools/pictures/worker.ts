/*
 * Serves the picture jobs through the shell's common job server.
 */
import { serveJobs } from '../../shell';
import { pictureJobs } from './jobs';

serveJobs(pictureJobs);
