/** Photos are worked out in stripes, in several threads at once. */
import { jobPool, threadCount } from '../../../shell';
import { newCanvas } from '../pixels/canvas';
import type { AdjustPlan } from './adjust-pixels';
import { blurReach } from './blur';
import type { PhotoJobs } from './photo-worker';

const MOST_THREADS = 4;
/** Less isn't worth a thread of its own. */
const STRIPE_PIXELS = 500_000;

const pool = jobPool<PhotoJobs>(
  () => new Worker(new URL('./photo-worker.ts', import.meta.url), { type: 'module' }),
);

export function hasThreads(): boolean {
  return typeof Worker !== 'undefined' && typeof OffscreenCanvas !== 'undefined';
}

/** Some rows of a picture, with those around them that the work looks at. */
export interface Rows {
  readonly index: number;
  readonly picture: ImageBitmap;
  /** In the result's pixels. */
  readonly top: number;
  readonly height: number;
}

/** Makes a picture of that size from another, several stripes at a time; `around` rows beyond a stripe go with it. */
export async function inStripes(
  source: HTMLCanvasElement,
  { width, height }: { width: number; height: number },
  around: number,
  work: (rows: Rows) => Promise<ImageBitmap>,
): Promise<HTMLCanvasElement> {
  const count = Math.min(threadCount(MOST_THREADS), Math.ceil((width * height) / STRIPE_PIXELS));
  const rows = Math.ceil(height / count);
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
    const done = await work({ index, picture, top, height: bottom - top });
    const shown = to - from;
    context.drawImage(done, 0, from - top, width, shown, 0, from, width, shown);
    done.close();
  };
  await Promise.all(Array.from({ length: count }, (_, index) => stripe(index)));
  return result;
}

export function adjustAway(source: HTMLCanvasElement, plan: AdjustPlan): Promise<HTMLCanvasElement> {
  const { width, radius, sums, part } = plan;
  const around = blurReach(radius) + (sums.sharpen ? part.cell : 0);
  return inStripes(source, plan, around, async ({ index, picture, top, height }) => {
    const stripe = { picture, width, height, radius, sums, part: { ...part, top: part.top + top } };
    return (await pool.thread(index).run('adjust', stripe, { transfer: [picture] })).picture;
  });
}
