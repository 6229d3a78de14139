import { expect, test } from 'vitest';
import { type Jobs, jobWorker } from './worker-jobs';

test('after a graphics card has gone, the next try gets a thread that finds it again', async () => {
  const threads: string[][] = [];
  const start = () => {
    const asked: string[] = [];
    const isFirst = threads.push(asked) === 1;
    const thread = {
      onmessage: (_: object) => {},
      postMessage({ id, job }: { id: number; job: string }) {
        asked.push(job);
        const answer = isFirst && job === 'run' ? { error: 'device lost' } : { result: job };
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
  expect(threads).toEqual([
    ['load', 'run'],
    ['load', 'run'],
  ]);
});
