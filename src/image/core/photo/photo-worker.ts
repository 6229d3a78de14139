/** Works out photos away from the page. */
import { serveJobs, transfer } from '../../../shell';
import { adjustContext, type PartOf } from './adjust-pixels';
import { drawBlurred } from './blur';
import type { AdjustSums } from './sums';

/** Some rows of a photo, with as many more around them as blur and sharpening look at. */
export interface Stripe {
  readonly picture: ImageBitmap;
  readonly width: number;
  readonly height: number;
  readonly radius: number;
  readonly sums: AdjustSums;
  readonly part: PartOf;
}

const offscreen = (w: number, h: number) =>
  new OffscreenCanvas(w, h).getContext('2d', { willReadFrequently: true })!;

const jobs = {
  adjust({ picture, width, height, radius, sums, part }: Stripe): { picture: ImageBitmap } {
    const context = offscreen(width, height);
    if (radius) drawBlurred(context, picture, radius, offscreen);
    else context.drawImage(picture, 0, 0, width, height);
    picture.close();
    adjustContext(context, sums, part);
    const result = context.canvas.transferToImageBitmap();
    return transfer({ picture: result }, [result]);
  },
};

export type PhotoJobs = typeof jobs;

serveJobs(jobs);
