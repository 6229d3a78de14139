/** The threads in which sound is worked on. */
import {
  Failure,
  failureCode,
  isUnreachable,
  type JobOptions,
  type JobTools,
  jobPool,
  threadCount,
  yieldToEventLoop,
} from '../../../shell';
import type { SoundJobs } from './jobs';
import { forgetSpare } from './memory';

/** More of them would take memory and leave no core for the page. */
const MOST = 6;
/** Threads that nobody has used for this long are ended, since each keeps its memory. */
const REST_MS = 30_000;

const pool = jobPool<SoundJobs>(startThread);
/** Set once a thread has failed: from then on the page does the work itself. */
let failed = false;
let resting: ReturnType<typeof setTimeout> | undefined;

/** How many windows of one recording may be worked on at a time. */
export function threads(): number {
  if (failed || typeof Worker === 'undefined') return 1;
  return threadCount(MOST);
}

function startThread(): Worker {
  try {
    return new Worker(new URL('./sound-worker.ts', import.meta.url), { type: 'module' });
  } catch (error) {
    throw new Failure('no-thread', { cause: error });
  }
}

function restLater(): void {
  clearTimeout(resting);
  resting = setTimeout(() => {
    if (pool.busy) return;
    pool.end();
    forgetSpare();
  }, REST_MS);
}

type Input<K extends keyof SoundJobs> = Parameters<SoundJobs[K]>[0];
type Output<K extends keyof SoundJobs> = Awaited<ReturnType<SoundJobs[K]>>;

export async function runJob<K extends keyof SoundJobs>(
  job: K,
  input: Input<K>,
  options: JobOptions = {},
): Promise<Output<K>> {
  if (failed || typeof Worker === 'undefined') return runHere(job, input, options);
  try {
    return await pool.leastBusy(threads()).run(job, input, options);
  } catch (error) {
    const code = failureCode(error);
    if ((code !== 'worker' && code !== 'no-thread') || isUnreachable(error)) throw error;
    failed = true;
    if (code === 'no-thread') return runHere(job, input, options);
    throw new Failure('processing failed', { cause: error });
  } finally {
    restLater();
  }
}

async function runHere<K extends keyof SoundJobs>(
  job: K,
  input: Input<K>,
  { signal }: JobOptions,
): Promise<Output<K>> {
  const { soundJobs } = await import('./jobs');
  await yieldToEventLoop();
  signal?.throwIfAborted();
  const work = soundJobs[job] as (given: Input<K>, tools: JobTools) => Output<K>;
  return work(input, { progress: () => {}, signal: signal ?? new AbortController().signal });
}
