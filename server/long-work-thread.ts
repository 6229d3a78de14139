/** The thread for long work. */
import { parentPort } from 'node:worker_threads';
import type { readForm } from './shared-form';
import { readStoredDesign } from './stored-design';

const WORK = {
  readStoredDesign,
  // It brings along readers for all kinds of media.
  readForm: async (...given: Parameters<typeof readForm>) => (await import('./shared-form')).readForm(...given),
};
export type Work = typeof WORK;

export interface Asked {
  readonly id: number;
  readonly name: keyof Work;
  readonly given: readonly unknown[];
}
export interface Done {
  readonly id: number;
  readonly result?: unknown;
  readonly error?: unknown;
}

parentPort?.on('message', async ({ id, name, given }: Asked) => {
  const work = WORK[name] as (...given: readonly unknown[]) => unknown;
  const done: Done = await Promise.resolve()
    .then(() => work(...given))
    .then(
      (result) => ({ id, result }),
      (error: unknown) => ({ id, error }),
    );
  parentPort?.postMessage(done);
});
