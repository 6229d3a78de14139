/** Photos are worked out in stripes, in several threads at once. */
import { type JobWorker, jobWorker } from '../../../shell';
import { newCanvas } from '../pixels/canvas';
import type { AdjustPlan } from './adjusted';
import { blurReach } from './blur';
import type { PhotoJobs } from './photo-worker';

const MOST_THREADS = 4;
/** Less isn't worth a thread of its own. */
const STRIPE_PIXELS = 500_000;

const threads: JobWorker<PhotoJobs>[] = [];

export function hasThreads(): boolean {
  return typeof Worker !== 'undefined' && typeof OffscreenCanvas !== 'undefined';
}

function thread(index: number): JobWorker<PhotoJobs> {
  threads[index] ??= jobWorker<PhotoJobs>(
    () => new Worker(new URL('./photo-worker.ts', import.meta.url), { type: 'module' }),
  );
  return threads[index];
}

export async function adjustAway(source: HTMLCanvasElement, plan: AdjustPlan): Promise<HTMLCanvasElement> {
  const { width, height, radius, sums, part } = plan;
  const most = Math.max(1, Math.min(MOST_THREADS, (navigator.hardwareConcurrency || 2) - 1));
  const count = Math.min(most, Math.ceil((width * height) / STRIPE_PIXELS));
  const rows = Math.ceil(height / count);
  const around = blurReach(radius) + (sums.sharpen ? part.cell : 0);
  const factor = source.height / height;
  const result = newCanvas(width, height);
  const context = result.getContext('2d')!;
  const stripe = async (index: number) => {
    const [from, to] = [index * rows, Math.min(height, (index + 1) * rows)];
    if (from >= to) return;
    const [top, bottom] = [Math.max(0, from - around), Math.min(height, to + around)];
    const picture = await createImageBitmap(
      source,
      0,
      Math.round(top * factor),
      source.width,
      Math.max(1, Math.round((bottom - top) * factor)),
    );
    const done = await thread(index).run(
      'adjust',
      { picture, width, height: bottom - top, radius, sums, part: { ...part, top: part.top + top } },
      { transfer: [picture] },
    );
    const shown = to - from;
    context.drawImage(done.picture, 0, from - top, width, shown, 0, from, width, shown);
    done.picture.close();
  };
  await Promise.all(Array.from({ length: count }, (_, index) => stripe(index)));
  return result;
}
