/** Prepares pictures for the engine, and has them read. */
import { encodePicture, newCanvas } from '../../image/core';
import { clamp, jobWorker } from '../../shell';
import type { ocrJobs, ReadText } from './jobs';
import type { OcrLanguage } from './languages';

/** Small letters are read better when they are larger. */
const GOOD_SIDE = 1800;
const MOST_ENLARGED = 3;
const MOST_PIXELS = 24_000_000;

/** After a failure its thread begins anew: an engine that ran out of memory fails for ever. */
const worker = jobWorker<typeof ocrJobs>(
  () => new Worker(new URL('./worker.ts', import.meta.url), { type: 'module' }),
  { renews: true },
);

export function readingScale(width: number, height: number): number {
  const enlarged = clamp(GOOD_SIDE / Math.max(width, height), 1, MOST_ENLARGED);
  return Math.min(enlarged, Math.sqrt(MOST_PIXELS / (width * height)));
}

/** Grey on white, in a size that reads well. */
export async function ocrPrepareImage(picture: HTMLCanvasElement, signal: AbortSignal): Promise<Uint8Array> {
  const scale = readingScale(picture.width, picture.height);
  const canvas = newCanvas(picture.width * scale, picture.height * scale);
  const context = canvas.getContext('2d')!;
  context.fillStyle = '#fff';
  context.fillRect(0, 0, canvas.width, canvas.height);
  context.filter = 'grayscale(1)';
  context.imageSmoothingQuality = 'high';
  context.drawImage(picture, 0, 0, canvas.width, canvas.height);
  const file = await encodePicture(canvas, 'image/png', 1, signal);
  canvas.width = canvas.height = 0;
  return new Uint8Array(await file.arrayBuffer());
}

export function ocrRecognize(
  img: Uint8Array,
  langs: readonly OcrLanguage[],
  onProgress: (fraction: number, status?: string) => void,
  signal?: AbortSignal,
): Promise<ReadText> {
  return worker.run('read', { img, langs }, { transfer: [img.buffer as ArrayBuffer], onProgress, signal });
}
