/** Several threads of one kind, for work that can be divided. */
import { clamp } from '../base';
import { type Jobs, type JobWorker, jobWorker } from './worker-jobs';

/** How many of them may work at once: one core is left to the page. */
export function threadCount(most: number): number {
  return clamp((navigator.hardwareConcurrency || 2) - 1, 1, most);
}

export interface JobPool<J extends Jobs> {
  /** The one with this number, begun when it is first asked for. */
  thread(index: number): JobWorker<J>;
  /** One of so many that has nothing to do, or else the least. */
  leastBusy(count: number): JobWorker<J>;
  /** Whether any of them is at work. */
  readonly busy: boolean;
  end(): void;
}

export function jobPool<J extends Jobs>(start: () => Worker): JobPool<J> {
  const threads: JobWorker<J>[] = [];
  const thread = (index: number) => {
    threads[index] ??= jobWorker<J>(start);
    return threads[index];
  };
  return {
    thread,
    leastBusy(count) {
      const free = threads.find(({ pending }) => pending === 0);
      if (free) return free;
      if (threads.length < count) return thread(threads.length);
      return threads.reduce((least, one) => (one.pending < least.pending ? one : least));
    },
    get busy() {
      return threads.some(({ pending }) => pending > 0);
    },
    end() {
      for (const one of threads.splice(0)) one.end();
    },
  };
}
