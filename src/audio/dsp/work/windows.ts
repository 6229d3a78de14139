import { buffersOf, yieldToEventLoop } from '../../../shell';
import { type Excerpt, excerpt } from '../kernels/window';
import type { Channels } from '../types';
import { giveBack } from './memory';
import { runJob, threads } from './pool';

export interface WorkOptions {
  progress?: (fraction: number) => void;
  /** Ends the work with the failure "cancel". */
  signal?: AbortSignal;
}

/**
 * Samples per window: long enough that what each looks at around it costs little, and short enough that copying one
 * doesn't stop the page.
 */
export const WINDOW = 1 << 18;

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
      // The lanes' copies must not add up to one long stop.
      await yieldToEventLoop();
      stop.signal.throwIfAborted();
      if (next >= length) break;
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

/** Memory that the page may touch for the first time itself, in samples. */
const FEW = WINDOW;

/**
 * Silent channels. Threads have touched the memory of long ones, each that of one channel, so that filling them
 * doesn't stop the page.
 */
export async function newChannels(count: number, length: number): Promise<Float32Array<ArrayBuffer>[]> {
  const channel = () => (count * length > FEW ? runJob('silence', length) : new Float32Array(length));
  return Promise.all(Array.from({ length: count }, channel));
}

/** Work on one window of one or two channels, which share their transforms. */
export interface WindowWork {
  /** It must hear all channels at once, however many there are. */
  isLinked?: boolean;
  /** Samples per window, for work that must see much around each. */
  size?: number;
  /** The samples that it must see to make those from `from` to `to`. */
  reach(from: number, to: number): readonly [from: number, to: number];
  /** Makes them in a thread, to which the excerpt's memory goes. */
  run(
    sound: Excerpt,
    from: number,
    to: number,
    options: { signal: AbortSignal; transfer: Transferable[] },
  ): Promise<readonly Float32Array[]>;
}

/** New channels of `length` samples, made window by window from those given. */
export async function throughWindows(
  ch: Channels,
  length: number,
  { isLinked, reach, run, size }: WindowWork,
  options?: WorkOptions,
): Promise<Channels> {
  const made = newChannels(ch.length, Math.max(1, length));
  // When the threads can't be had, the first window may fail before anybody waits for them.
  made.catch(() => {});
  const together = isLinked ? ch.length : 2;
  await inWindows(
    length,
    async (from, to, signal) => {
      for (let c = 0; c < ch.length; c += together) {
        const sound = excerpt(ch.slice(c, c + together), ...reach(from, to));
        const parts = await run(sound, from, to, { signal, transfer: buffersOf(sound.ch) });
        const out = await made;
        for (const [i, part] of parts.entries()) out[c + i]!.set(part, from);
        giveBack(parts);
      }
    },
    options,
    size,
  );
  return made;
}
