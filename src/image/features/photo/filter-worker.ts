/** Applies filters, refines masks and takes over colours, away from the page. */
import { serveJobs, transfer } from '../../../shell';
import { lumaAt } from '../../core';
import { drawFilter } from './filter-drawing';
import type { FilterSettings } from './filter-pixels';
import { pixelValues } from './pixel-values';
import { type RefineOptions, refineAlpha } from './refine-pixels';
import { takeColours } from './take-colours';

const offscreen = (w: number, h: number) =>
  new OffscreenCanvas(w, h).getContext('2d', { willReadFrequently: true })!;

/**
 * Uses up the bitmap: once closed it has no pixels and its size reads as 0, so callers that need
 * the size take it beforehand.
 */
function drawn(picture: ImageBitmap): OffscreenCanvasRenderingContext2D {
  const context = offscreen(picture.width, picture.height);
  context.drawImage(picture, 0, 0);
  picture.close();
  return context;
}

const pixelsOf = (context: OffscreenCanvasRenderingContext2D) =>
  context.getImageData(0, 0, context.canvas.width, context.canvas.height);

/**
 * Moves the picture out of the canvas, which is blank afterwards. This has to be a job's last
 * step. The bitmap is listed for transfer, so it changes threads without a copy.
 */
function handOver({ canvas }: OffscreenCanvasRenderingContext2D) {
  const picture = canvas.transferToImageBitmap();
  return transfer({ picture }, [picture]);
}

/** Both pictures have the same size. */
interface MaskToRefine {
  readonly photo: ImageBitmap;
  readonly mask: ImageBitmap;
  readonly options: RefineOptions;
}

/** Some rows of a photo. */
interface Stripe {
  readonly photo: ImageBitmap;
  /** The whole photo in colour, in any size. */
  readonly colours: ImageBitmap;
  /** Where the stripe lies in the photo, and how large that is. */
  readonly top: number;
  readonly width: number;
  readonly height: number;
}

/**
 * The names here are those that the page passes to `run`, and `FilterJobs` gives it their types.
 */
const jobs = {
  refine({ photo, mask, options }: MaskToRefine) {
    // Has to come before `drawn`, which closes the photo.
    const { width, height } = photo;
    const colours = pixelsOf(drawn(photo)).data;
    const context = drawn(mask);
    const white = pixelsOf(context);
    const length = width * height;
    const luma = pixelValues(length, (i) => lumaAt(colours, 4 * i) / 255);
    // Only the opacity of the mask counts; its colours are ignored.
    const alpha = pixelValues(length, (i) => white.data[4 * i + 3]! / 255);
    const refined = refineAlpha(luma, alpha, width, height, options);
    // The result is white everywhere, with the refined mask as its opacity.
    white.data.fill(255);
    for (let i = 0; i < length; i++) white.data[4 * i + 3] = 255 * refined[i]!;
    context.putImageData(white, 0, 0);
    return handOver(context);
  },

  filter({ picture, settings }: { picture: ImageBitmap; settings: FilterSettings }) {
    const context = drawn(picture);
    drawFilter(context, settings, offscreen);
    return handOver(context);
  },

  colour({ photo, colours, top, width, height }: Stripe) {
    // As large as the stripe, so both pixel arrays have the same length and match pixel by pixel.
    const other = offscreen(photo.width, photo.height);
    other.imageSmoothingQuality = 'high';
    // Stretches the colours to the size of the whole photo and moves them up by `top`. For a
    // stripe that begins at row 500, row 500 of the stretched picture lands on row 0.
    other.drawImage(colours, 0, -top, width, height);
    colours.close();
    const context = drawn(photo);
    const pixels = pixelsOf(context);
    takeColours(pixels.data, pixelsOf(other).data);
    context.putImageData(pixels, 0, 0);
    return handOver(context);
  },
};

export type FilterJobs = typeof jobs;

serveJobs(jobs);
