/*
 * Runs `jobWorker` against plain objects in place of threads, which record what the page sends
 * them. The first test looks at when a failed thread is replaced, the second at what giving up a
 * job does to its thread.
 */
import { expect, test } from 'vitest';
import { type Jobs, jobWorker } from './worker-jobs';

test('after a graphics card has gone, the next try gets a thread that finds it again', async () => {
  const threads: string[][] = [];
  const start = () => {
    const asked: string[] = [];
    // `push` returns the new length, so this is true for the first thread alone, whose "run"
    // fails.
    const isFirst = threads.push(asked) === 1;
    const thread = {
      onmessage: (_: object) => {},
      postMessage({ id, job }: { id: number; job: string }) {
        asked.push(job);
        const answer = isFirst && job === 'run' ? { error: 'device lost' } : { result: job };
        // Looks up `onmessage` when it answers, as `jobWorker` has put its own handler there by
        // then.
        queueMicrotask(() => thread.onmessage({ data: { id, ...answer } }));
      },
      terminate() {},
    };
    return thread as unknown as Worker;
  };
  const worker = jobWorker<Jobs>(start, { renews: true });
  const work = async () => {
    await worker.run('load', null as never);
    return worker.run('run', null as never);
  };
  await expect(work()).rejects.toThrow('device lost');
  expect(await work()).toBe('run');
  // One list for each thread. The failed "run" left nothing waiting, so the thread was ended and
  // the second try had to load again; a thread that was kept would show one list of four.
  expect(threads).toEqual([
    ['load', 'run'],
    ['load', 'run'],
  ]);
});

test('a job that is given up leaves the others of its thread alone; the last one ends the thread', async () => {
  const told: object[] = [];
  const start = () =>
    ({
      postMessage: (message: object) => told.push(message),
      terminate: () => told.push({ ended: true }),
    }) as never;
  const worker = jobWorker<Jobs>(start);
  const [first, second] = [new AbortController(), new AbortController()];
  const jobs = [first, second].map(({ signal }) => worker.run('work', null as never, { signal }));
  const ends = Promise.allSettled(jobs);
  first.abort();
  // Another job still waits, so the thread is only told to cancel. Ids count from 1, so the first
  // job is 1.
  expect(worker.pending).toBe(1);
  expect(told.at(-1)).toEqual({ id: 1, cancel: true });
  // Nothing waits any more, so the thread is ended instead of getting a second cancel message.
  second.abort();
  expect(told.at(-1)).toEqual({ ended: true });
  expect((await ends).map((end) => end.status === 'rejected' && end.reason.code)).toEqual(['cancel', 'cancel']);
});
