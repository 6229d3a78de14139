import { threads } from './pool';

export interface WorkOptions {
  progress?: (fraction: number) => void;
  /** Ends the work with the failure "cancel". */
  signal?: AbortSignal;
}

/** Samples per window: long enough that what each looks at around it costs little. */
export const WINDOW = 1 << 20;

/**
 * Goes through `length` samples in windows, as many at a time as there are threads. `work` puts its result where
 * it belongs; when one window fails, the others are given up.
 */
export async function inWindows(
  length: number,
  work: (from: number, to: number, signal: AbortSignal) => Promise<void>,
  { progress, signal }: WorkOptions = {},
  size = WINDOW,
): Promise<void> {
  const stop = new AbortController();
  const giveUp = () => stop.abort(signal?.reason);
  if (signal?.aborted) giveUp();
  signal?.addEventListener('abort', giveUp, { once: true });
  let next = 0;
  let done = 0;
  const lane = async () => {
    while (next < length) {
      stop.signal.throwIfAborted();
      const from = next;
      next = Math.min(length, from + size);
      await work(from, next, stop.signal);
      done += Math.min(length, from + size) - from;
      progress?.(done / length);
    }
  };
  try {
    await Promise.all(Array.from({ length: threads() }, lane));
  } catch (error) {
    stop.abort(error);
    throw error;
  } finally {
    signal?.removeEventListener('abort', giveUp);
  }
}
