/** The thread for work on selections and photos. Without one the page does its work. */
import { failureCode, jobWorker, oneByOne } from '../../../shell';
import { paintJobs } from './jobs';

type Jobs = typeof paintJobs;
type Input<K extends keyof Jobs> = Parameters<Jobs[K]>[0];
type Output<K extends keyof Jobs> = ReturnType<Jobs[K]>;

const worker = jobWorker<Jobs>(() => new Worker(new URL('./worker.ts', import.meta.url), { type: 'module' }));

/** `input` is asked for again if there is no thread: its pictures are gone by then. */
export async function paintAway<K extends keyof Jobs>(
  job: K,
  input: () => Promise<Input<K>>,
): Promise<Output<K>> {
  const given = await input();
  const pictures = Object.values(given).filter((value) => value instanceof ImageBitmap);
  try {
    return (await worker.run(job, given, { transfer: pictures })) as Output<K>;
  } catch (error) {
    if (failureCode(error) !== 'worker') throw error;
    const work = paintJobs[job] as (input: Input<K>) => Output<K>;
    return work(await input());
  }
}

/** Each begins with what the one before has made. */
export const inTurn = oneByOne();
