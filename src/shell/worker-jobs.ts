/**
 * Long jobs in worker threads: typed requests with progress and cancel. The worker's file lists its jobs in
 * `serveJobs`; the page starts it with `jobWorker` on the first request.
 */
import { cancelled, Failure } from '../base';

export interface JobTools {
  /** Tells the page how far the job is, 0 to 1, and what it is doing. */
  progress(fraction: number, status?: string): void;
  /** Aborted when the page gives the job up; a job that never awaits is ended with its worker instead. */
  readonly signal: AbortSignal;
}

/** The jobs of one worker: name to a function of one input. */
export type Jobs = Record<string, (input: never, tools: JobTools) => unknown>;

type Input<J extends Jobs, K extends keyof J> = Parameters<J[K]>[0];
type Output<J extends Jobs, K extends keyof J> = Awaited<ReturnType<J[K]>>;

type Request = { id: number; job: string; input: unknown } | { id: number; cancel: true };
type Reply =
  | { id: number; progress: number; status?: string }
  | { id: number; result: unknown }
  | { id: number; error: string };

const handOver = new WeakMap<object, Transferable[]>();

/** Marks buffers of a job's result to be handed to the page instead of copied. */
export function transfer<T extends object>(result: T, buffers: Transferable[]): T {
  handOver.set(result, buffers);
  return result;
}

/** The buffers behind some arrays, each once, to hand them over with a request or a result. */
export function buffersOf(arrays: readonly ArrayBufferView[]): Transferable[] {
  return [...new Set(arrays.map((array) => array.buffer as ArrayBuffer))];
}

/** Called once by a worker's file. */
export function serveJobs(jobs: Jobs): void {
  const scope = self as unknown as {
    onmessage: ((event: MessageEvent<Request>) => void) | null;
    postMessage(message: Reply, transfer?: Transferable[]): void;
  };
  const running = new Map<number, AbortController>();
  scope.onmessage = async ({ data }) => {
    if ('cancel' in data) {
      running.get(data.id)?.abort(cancelled());
      return;
    }
    const { id, job, input } = data;
    const controller = new AbortController();
    running.set(id, controller);
    try {
      const work = jobs[job];
      if (!work) throw new Error(`This worker has no job "${job}".`);
      const result = await work(input as never, {
        progress: (fraction, status) => scope.postMessage({ id, progress: fraction, status }),
        signal: controller.signal,
      });
      const buffers = result !== null && typeof result === 'object' ? handOver.get(result) : undefined;
      scope.postMessage({ id, result }, buffers ?? []);
    } catch (error) {
      const text =
        error instanceof Failure ? error.code : error instanceof Error ? error.message : String(error);
      scope.postMessage({ id, error: text });
    } finally {
      running.delete(id);
    }
  };
}

export interface JobOptions {
  onProgress?: (fraction: number, status?: string) => void;
  signal?: AbortSignal;
  /** Buffers to hand over; the page can't use them any more. */
  transfer?: Transferable[];
}

export interface JobWorker<J extends Jobs> {
  run<K extends keyof J & string>(job: K, input: Input<J, K>, options?: JobOptions): Promise<Output<J, K>>;
  /** Ends the thread and fails what is still running. The next request starts a new one. */
  end(): void;
  /** Requests that are not answered yet. */
  readonly pending: number;
}

interface Waiting {
  resolve(result: never): void;
  reject(error: unknown): void;
  onProgress?: (fraction: number, status?: string) => void;
}

/**
 * With `renews`, a thread is ended once a job has failed and no other runs. A graphics card that has gone, while the
 * computer slept say, comes back only to a new one.
 */
export function jobWorker<J extends Jobs>(start: () => Worker, { renews = false } = {}): JobWorker<J> {
  let worker: Worker | null = null;
  let lastId = 0;
  const waiting = new Map<number, Waiting>();

  const end = (error: unknown) => {
    worker?.terminate();
    worker = null;
    const left = [...waiting.values()];
    waiting.clear();
    for (const request of left) request.reject(error);
  };

  const open = (): Worker => {
    if (worker) return worker;
    worker = start();
    worker.onerror = (event) => {
      event.preventDefault();
      // Only a thread that has begun can tell what went wrong in it.
      end(new Failure('worker', { cause: event.message ?? new Failure('network') }));
    };
    worker.onmessageerror = () => end(new Failure('worker'));
    worker.onmessage = ({ data }: MessageEvent<Reply>) => {
      const request = waiting.get(data.id);
      if (!request) return;
      if ('progress' in data) {
        request.onProgress?.(data.progress, data.status);
        return;
      }
      waiting.delete(data.id);
      if ('error' in data) request.reject(new Failure(data.error));
      else request.resolve(data.result as never);
      if (renews && 'error' in data && waiting.size === 0) end(cancelled());
    };
    return worker;
  };

  return {
    run(job, input, options = {}) {
      const { signal, onProgress } = options;
      if (signal?.aborted) return Promise.reject(cancelled());
      return new Promise((resolve, reject) => {
        const id = ++lastId;
        const giveUp = () => {
          if (!waiting.delete(id)) return;
          reject(cancelled());
          // A thread with nothing else to do is ended, which also stops a job that never looks up.
          if (waiting.size === 0) end(cancelled());
          else worker?.postMessage({ id, cancel: true } satisfies Request);
        };
        const settled = () => signal?.removeEventListener('abort', giveUp);
        waiting.set(id, {
          resolve: (result) => {
            settled();
            resolve(result);
          },
          reject: (error) => {
            settled();
            reject(error);
          },
          onProgress,
        });
        signal?.addEventListener('abort', giveUp, { once: true });
        try {
          open().postMessage({ id, job, input } satisfies Request, options.transfer ?? []);
        } catch (error) {
          waiting.delete(id);
          settled();
          reject(error);
        }
      });
    },
    end: () => end(cancelled()),
    get pending() {
      return waiting.size;
    },
  };
}
