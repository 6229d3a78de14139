/**
 * Models for pictures, in a thread of their own. Each has a `load…` with the progress of its download, and keeps what it
 * has loaded; its work loads it too if need be. Whoever cancels the last job ends the thread.
 */
import { Failure, type JobOptions, jobWorker } from '../../shell';
import { hasGpu } from '../gpu';
import type { ObjectSearch, PictureJobs } from './jobs';
import type { SeenPicture } from './object-finder';
import { CUTOUT_SIDE, ERASER_SIDE } from './sides';
import type { UpscaleFactor } from './upscale-tiles';

export type { SeenPicture, UpscaleFactor };

const worker = jobWorker<PictureJobs>(
  () => new Worker(new URL('./worker.ts', import.meta.url), { type: 'module' }),
  { renews: true },
);

const squeezed = (source: ImageBitmapSource, side: number) =>
  createImageBitmap(source, { resizeWidth: side, resizeHeight: side, resizeQuality: 'high' });

type Options = Pick<JobOptions, 'onProgress' | 'signal'>;

export async function loadCutout(options?: Options): Promise<void> {
  await worker.run('loadCutout', null, options);
}

/** What the picture shows: a white square, opaque where the subject is, to be stretched over the picture. */
export async function findSubject(source: ImageBitmapSource, options?: Options): Promise<ImageBitmap> {
  const picture = await squeezed(source, CUTOUT_SIDE);
  return worker.run('findSubject', picture, { ...options, transfer: [picture] });
}

export async function loadEraser(options?: Options): Promise<void> {
  await worker.run('loadEraser', null, options);
}

/**
 * How the picture would look without what the opaque places of the mask cover: a square, to be stretched over the
 * picture. Best for a part of some 512 pixels around them.
 */
export async function fillIn(
  source: ImageBitmapSource,
  covered: ImageBitmapSource,
  options?: Options,
): Promise<ImageBitmap> {
  const [picture, mask] = await Promise.all([squeezed(source, ERASER_SIDE), squeezed(covered, ERASER_SIDE)]);
  return worker.run('fillIn', { picture, mask }, { ...options, transfer: [picture, mask] });
}

async function needGpu(): Promise<void> {
  if (!(await hasGpu())) throw new Failure('nogpu');
}

/** Fails with "nogpu" where there is no graphics card. */
export async function loadUpscaler(options?: Options): Promise<void> {
  await needGpu();
  await worker.run('loadUpscaler', null, options);
}

/** The picture or frame, enlarged with detail that fits. Load the upscaler first; close what this answers. */
export async function upscalePicture(
  source: ImageBitmapSource,
  scale: UpscaleFactor,
  options?: Options,
): Promise<ImageBitmap> {
  const picture = await createImageBitmap(source);
  return worker.run('upscale', { picture, scale }, { ...options, transfer: [picture] });
}

/** Fails with "nogpu" where there is no graphics card. */
export async function loadBetween(options?: Options): Promise<void> {
  await needGpu();
  await worker.run('loadBetween', null, options);
}

/** What a film would show between two pictures of the same size, at a part of the time from one to the other. */
export async function pictureBetween(
  first: ImageBitmapSource,
  second: ImageBitmapSource,
  part: number,
  options?: Options,
): Promise<ImageBitmap> {
  const [before, after] = await Promise.all([createImageBitmap(first), createImageBitmap(second)]);
  return worker.run('pictureBetween', { before, after, part }, { ...options, transfer: [before, after] });
}

export async function loadPhotoUpscaler(options?: Options): Promise<void> {
  await worker.run('loadPhotoUpscaler', null, options);
}

/** The photo in twice its size; works without a graphics card, too. Close what this answers. */
export async function enlargePhoto(source: ImageBitmapSource, options?: Options): Promise<ImageBitmap> {
  const picture = await createImageBitmap(source);
  return worker.run('enlargePhoto', picture, { ...options, transfer: [picture] });
}

export async function loadObjectFinder(options?: Options): Promise<void> {
  await worker.run('loadObjectFinder', null, options);
}

/** Looks at a picture for `findObject`, which takes a while. It sees no more than 1024 pixels a side. */
export async function seeObjects(source: ImageBitmapSource, options?: Options): Promise<SeenPicture> {
  const picture = await createImageBitmap(source);
  return worker.run('seeObjects', picture, { ...options, transfer: [picture] });
}

/** The object with these points: white with hard edges, in the size that is asked for. Close what this answers. */
export async function findObject(search: ObjectSearch, options?: Options): Promise<ImageBitmap> {
  return worker.run('findObject', search, options);
}
