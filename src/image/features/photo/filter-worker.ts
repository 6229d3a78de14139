/** Applies filters and refines masks away from the page. */
import { serveJobs, transfer } from '../../../shell';
import { lumaAt } from '../../core';
import { drawFilter } from './filter-drawing';
import type { FilterSettings } from './filter-pixels';
import { pixelValues } from './pixel-values';
import { type RefineOptions, refineAlpha } from './refine-pixels';

const offscreen = (w: number, h: number) =>
  new OffscreenCanvas(w, h).getContext('2d', { willReadFrequently: true })!;

function pixelsOf(picture: ImageBitmap): Uint8ClampedArray {
  const context = offscreen(picture.width, picture.height);
  context.drawImage(picture, 0, 0);
  picture.close();
  return context.getImageData(0, 0, context.canvas.width, context.canvas.height).data;
}

/** Both pictures have the same size. */
interface MaskToRefine {
  readonly photo: ImageBitmap;
  readonly mask: ImageBitmap;
  readonly options: RefineOptions;
}

const jobs = {
  refine({ photo, mask, options }: MaskToRefine) {
    const { width, height } = photo;
    const [colours, white] = [pixelsOf(photo), pixelsOf(mask)];
    const length = width * height;
    const luma = pixelValues(length, (i) => lumaAt(colours, 4 * i) / 255);
    const alpha = pixelValues(length, (i) => white[4 * i + 3]! / 255);
    const refined = refineAlpha(luma, alpha, width, height, options);
    white.fill(255);
    for (let i = 0; i < length; i++) white[4 * i + 3] = 255 * refined[i]!;
    const context = offscreen(width, height);
    context.putImageData(new ImageData(white as Uint8ClampedArray<ArrayBuffer>, width, height), 0, 0);
    const picture = context.canvas.transferToImageBitmap();
    return transfer({ picture }, [picture]);
  },

  filter({ picture, settings }: { picture: ImageBitmap; settings: FilterSettings }) {
    const context = offscreen(picture.width, picture.height);
    context.drawImage(picture, 0, 0);
    picture.close();
    drawFilter(context, settings, offscreen);
    const result = context.canvas.transferToImageBitmap();
    return transfer({ picture: result }, [result]);
  },
};

export type FilterJobs = typeof jobs;

serveJobs(jobs);
