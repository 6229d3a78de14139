/*
 * Looks for movement off the page's thread, and moves the buffer of the found vectors back instead
 * of copying it.
 */
import { serveJobs, transfer } from '../../../shell';
import type { Grey } from '../tracking/search';
import { blockFlow } from './flow';

const motionJobs = {
  flow({ before, now }: { before: Grey; now: Grey }) {
    const field = blockFlow(before.data, now.data, now.width, now.height);
    return transfer(field, [field.flow.buffer]);
  },
};
export type MotionJobs = typeof motionJobs;

serveJobs(motionJobs);
