/**
 * Which picture fits some words best, told by a model in a thread of its own. The dot product of a text's vector and a
 * picture's is higher the better they fit; 0.2 to 0.35 is what photos of a thing have with its name.
 */
import { type JobOptions, jobWorker } from '../../shell';
import type { MatchingJobs } from './worker';

const worker = jobWorker<MatchingJobs>(
  () => new Worker(new URL('./worker.ts', import.meta.url), { type: 'module' }),
  { renews: true },
);

type Options = Pick<JobOptions, 'onProgress' | 'signal'>;

/** Of several texts that describe one thing. */
export const textVector = (texts: readonly string[], options?: Options): Promise<Float32Array> =>
  worker.run('ofTexts', texts, options);

export const pictureVector = (picture: Blob, options?: Options): Promise<Float32Array> =>
  worker.run('ofPicture', picture, options);

/** Gives the memory back that the model takes. The next question loads it again. */
export function endMatching(): void {
  if (worker.pending === 0) worker.end();
}
