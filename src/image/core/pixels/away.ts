/** The worker that makes files of pixels, and pixels of some. */
import { Failure, failureCode, jobWorker } from '../../../shell';
import { type PictureType, pixelJobs } from './jobs';

const worker = jobWorker<typeof pixelJobs>(
  () => new Worker(new URL('./worker.ts', import.meta.url), { type: 'module' }),
);

export const readTiff = (file: Blob) =>
  worker.run('readTiff', file).catch((error: unknown) => {
    if (failureCode(error) !== 'worker') throw error;
    return pixelJobs.readTiff(file);
  });

/** Without a worker that can do it, the colours stay paler than they are. */
export async function showProfile(
  picture: ImageBitmap,
  profile: Uint8Array<ArrayBuffer>,
): Promise<ImageBitmap> {
  const shown = await worker.run('inProfile', { picture, profile }).catch(() => picture);
  if (shown !== picture) picture.close();
  return shown;
}

/** The file of a picture. A canvas may change as soon as this has returned its promise. */
export async function encodeAway(
  source: HTMLCanvasElement | ImageBitmap,
  type: PictureType = 'image/png',
  quality?: number,
  signal?: AbortSignal,
): Promise<Blob> {
  const picture = await createImageBitmap(source);
  return worker.run('encode', { picture, type, quality }, { transfer: [picture], signal });
}

/** The same on the page's own thread, for browsers whose workers can't. */
export function encodeHere(
  canvas: HTMLCanvasElement,
  type: PictureType = 'image/png',
  quality?: number,
): Promise<Blob> {
  return new Promise((resolve, reject) => {
    const done = (blob: Blob | null) => (blob ? resolve(blob) : reject(new Failure('encode')));
    canvas.toBlob(done, type, quality);
  });
}
