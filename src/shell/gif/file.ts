/** Long animations: their frames are packed in several threads, while the next ones are drawn. */
import { jobPool, threadCount } from '../job-pool';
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
  const threads = threadCount(MOST_THREADS);
  const pool = jobPool<typeof gifJobs>(
    () => new Worker(new URL('./worker.ts', import.meta.url), { type: 'module' }),
  );
  // Finished frames are blobs, since those needn't stay in memory.
  const frames: Promise<Blob>[] = [];
  return {
    async add(rgba, delay, dither = true) {
      const input = { rgba, width, height, delay, dither };
      const frame = pool.leastBusy(threads).run('frame', input, { transfer: [rgba.buffer] });
      const kept = frame.then((bytes) => new Blob([bytes]));
      // Whoever waits for it hears of its failure.
      kept.catch(() => {});
      frames.push(kept);
      await frames[frames.length - 1 - 2 * threads];
    },
    end: async () =>
      new Blob([gifStart(width, height, loop), ...(await Promise.all(frames)), GIF_END], { type: 'image/gif' }),
    close: () => pool.end(),
  };
}
