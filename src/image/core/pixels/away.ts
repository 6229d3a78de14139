/** The worker that makes files of pixels. Without one the page does its work. */
import { failureCode, jobWorker } from '../../../shell';
import { pixelJobs } from './jobs';

const worker = jobWorker<typeof pixelJobs>(
  () => new Worker(new URL('./worker.ts', import.meta.url), { type: 'module' }),
);

async function orHere<T>(away: Promise<T>, here: () => Promise<T>): Promise<T> {
  try {
    return await away;
  } catch (error) {
    if (failureCode(error) !== 'worker') throw error;
    return here();
  }
}

export const pack = (file: Blob) => orHere(worker.run('pack', file), () => pixelJobs.pack(file));
export const unpack = (file: Blob) => orHere(worker.run('unpack', file), () => pixelJobs.unpack(file));

/** The canvas may change as soon as this has returned its promise. */
export async function pngOf(canvas: HTMLCanvasElement): Promise<Blob> {
  const picture = await createImageBitmap(canvas);
  return worker.run('png', picture, { transfer: [picture] });
}
