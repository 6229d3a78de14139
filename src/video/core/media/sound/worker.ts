import { serveJobs } from '../../../../shell';
import { decodingJobs } from './jobs';

serveJobs(decodingJobs);
