import { serveJobs } from '../../../shell/worker-jobs';
import { pixelJobs } from './jobs';

serveJobs(pixelJobs);
