/** Long animations: their frames are packed in several threads, while the next ones are drawn. */
import { type JobWorker, jobWorker } from '../worker-jobs';
import { GIF_END, gifStart } from './gif';
import type { gifJobs } from './jobs';

const MOST_THREADS = 4;

export interface GifFile {
  /**
   * Adds a frame that shows for `delay` hundredths of a second, and takes its pixels away. Completes when the next one
   * may come.
   */
  add(rgba: Uint8ClampedArray<ArrayBuffer>, delay: number, dither?: boolean): Promise<void>;
  end(): Promise<Blob>;
  /** Ends the threads. To be called on every way out. */
  close(): void;
}

export function openGif(width: number, height: number, loop = true): GifFile {
  const cores = (navigator.hardwareConcurrency || 2) - 1;
  const threads = Array.from({ length: Math.max(1, Math.min(MOST_THREADS, cores)) }, () =>
    jobWorker<typeof gifJobs>(() => new Worker(new URL('./worker.ts', import.meta.url), { type: 'module' })),
  );
  const leastBusy = (): JobWorker<typeof gifJobs> =>
    threads.reduce((least, thread) => (thread.pending < least.pending ? thread : least));
  // Finished frames are blobs, since those needn't stay in memory.
  const frames: Promise<Blob>[] = [];
  return {
    async add(rgba, delay, dither = true) {
      const input = { rgba, width, height, delay, dither };
      const frame = leastBusy().run('frame', input, { transfer: [rgba.buffer] });
      const kept = frame.then((bytes) => new Blob([bytes]));
      // Whoever waits for it hears of its failure.
      kept.catch(() => {});
      frames.push(kept);
      await frames[frames.length - 1 - 2 * threads.length];
    },
    end: async () =>
      new Blob([gifStart(width, height, loop), ...(await Promise.all(frames)), GIF_END], { type: 'image/gif' }),
    close() {
      for (const thread of threads) thread.end();
    },
  };
}
