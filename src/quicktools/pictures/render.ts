/** Reading picture files, and writing them in another size or form. */
import { decodeToCanvas, encodePicture, newCanvas, writesWebp } from '../../image/core';
import { Failure, fittingScale, isCancel, jobWorker } from '../../shell';
import { fileExt } from '../frame';
import type { pictureJobs } from './jobs';
import type { PngPixels } from './png';

export type PictureFormat = 'jpg' | 'png' | 'webp';
export const PICTURE_MIME = { jpg: 'image/jpeg', png: 'image/png', webp: 'image/webp' } as const;

/** Drawings have no pixels of their own: they get this many on the longer side. */
const DRAWING_SIDE = 2048;
/** More would take too much memory. */
const MOST_PIXELS = 160_000_000;

const mostScale = (w: number, h: number) => Math.min(fittingScale(w, h), Math.sqrt(MOST_PIXELS / (w * h)));

export const loadPicture = (file: Blob) => decodeToCanvas(file, DRAWING_SIDE);

/** A small picture for a list, as an address. */
export function thumbOf(picture: HTMLCanvasElement, width: number): string {
  const canvas = newCanvas(width, (width * picture.height) / picture.width);
  canvas.getContext('2d')!.drawImage(picture, 0, 0, canvas.width, canvas.height);
  return canvas.toDataURL('image/jpeg', 0.75);
}

/** The form that keeps what a picture is: see-through parts, or a photo's small size. */
export function defaultPictureFormat(file: Pick<File, 'name'>): PictureFormat {
  const ending = fileExt(file);
  if (ending === 'webp') return writesWebp() ? 'webp' : 'png';
  return ['png', 'gif', 'bmp', 'svg', 'tif', 'tiff'].includes(ending) ? 'png' : 'jpg';
}

/** How a picture fills a size of another shape. */
export type PictureFit = 'crop' | 'fit' | 'stretch';

export interface PictureSize {
  W: number;
  H: number;
  fit?: PictureFit;
}

export interface RenderOptions {
  fmt: PictureFormat;
  /** 0 to 1. */
  q?: number;
  /** Makes pictures smaller whose longer side is longer. */
  max?: number;
  /** Colours of a PNG; 0 keeps them all. */
  quant?: number;
  size?: PictureSize | undefined;
  /** Draws over the picture. */
  draw?: (context: CanvasRenderingContext2D, W: number, H: number) => void | Promise<void>;
  signal?: AbortSignal;
}

export interface RenderedPicture {
  blob: Blob;
  W: number;
  H: number;
}

const worker = jobWorker<typeof pictureJobs>(
  () => new Worker(new URL('./worker.ts', import.meta.url), { type: 'module' }),
);

/** A PNG of so many colours, or nothing when the picture needs more than a palette. */
export async function qtPngQuant(
  { data, width, height }: Pick<ImageData, 'data' | 'width' | 'height'>,
  colours: number,
  signal?: AbortSignal,
): Promise<Blob | null> {
  const picture: PngPixels = { rgba: data as Uint8ClampedArray<ArrayBuffer>, width, height };
  return worker.run('png', { picture, colours }, { transfer: [data.buffer], signal });
}

function sizeFor({ width, height }: HTMLCanvasElement, { max = 0, size }: RenderOptions): PictureSize {
  if (size) {
    const scale = mostScale(size.W, size.H);
    return { ...size, W: Math.floor(size.W * scale), H: Math.floor(size.H * scale) };
  }
  const wanted = max > 0 ? Math.min(1, max / Math.max(width, height)) : 1;
  const scale = Math.min(wanted, mostScale(width, height));
  return { W: Math.max(1, Math.round(width * scale)), H: Math.max(1, Math.round(height * scale)) };
}

/** Where the picture lies on the page: over its edges when it is cropped, within them when it has to fit. */
function placeOn({ W, H, fit = 'stretch' }: PictureSize, { width, height }: HTMLCanvasElement) {
  if (fit === 'stretch') return [0, 0, W, H] as const;
  const scale = (fit === 'crop' ? Math.max : Math.min)(W / width, H / height);
  const [w, h] = [width * scale, height * scale];
  return [(W - w) / 2, (H - h) / 2, w, h] as const;
}

export async function renderPicture(
  picture: HTMLCanvasElement,
  options: RenderOptions,
): Promise<RenderedPicture> {
  const { fmt, q = 0.8, quant = 0, draw, signal = new AbortController().signal } = options;
  const size = sizeFor(picture, options);
  const { W, H } = size;
  const canvas = newCanvas(W, H);
  try {
    const context = canvas.getContext('2d', { willReadFrequently: fmt === 'png' && quant > 0 })!;
    if (fmt === 'jpg') {
      context.fillStyle = '#ffffff';
      context.fillRect(0, 0, W, H);
    }
    context.imageSmoothingQuality = 'high';
    context.drawImage(picture, ...placeOn(size, picture));
    await draw?.(context, W, H);
    signal.throwIfAborted();
    if (fmt === 'png' && quant > 0) {
      const small = await qtPngQuant(context.getImageData(0, 0, W, H), quant, signal).catch((error) => {
        if (isCancel(error)) throw error;
        return null;
      });
      if (small) return { blob: small, W, H };
    }
    const blob = await encodePicture(canvas, PICTURE_MIME[fmt], q, signal).catch((error) => {
      throw isCancel(error) || fmt !== 'webp' ? error : new Failure('webp', { cause: error });
    });
    return { blob, W, H };
  } finally {
    // The browser would keep its pixels for a while.
    canvas.width = canvas.height = 0;
  }
}
