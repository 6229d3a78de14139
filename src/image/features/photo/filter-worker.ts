/** Applies filters away from the page. */
import { serveJobs, transfer } from '../../../shell';
import { drawFilter } from './filter-drawing';
import type { FilterSettings } from './filter-pixels';

const offscreen = (w: number, h: number) =>
  new OffscreenCanvas(w, h).getContext('2d', { willReadFrequently: true })!;

const jobs = {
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
