/** Where a new photo lies on the page, and how large it is. */
import { centerBox } from '../document';
import type { Box } from '../geometry';
import type { PictureOptions } from '../operations';
import type { Drawable } from '../types';

/** A photo that is added leaves a margin on the page. */
const MOST_OF_PAGE = 0.8;
/** Of several, each shows at least this much of itself beside the next, as long as they don't get smaller than that. */
const STEP = 0.05;
const LEAST_OF_PAGE = 0.4;
const MARGIN = 0.04;

type Size = Pick<Drawable, 'w' | 'h'>;

export function photoBox(photo: Size, page: Size, { cover, among }: PictureOptions): Box {
  const [across, down] = [page.w / photo.w, page.h / photo.h];
  if (cover) {
    const factor = Math.max(across, down);
    const [w, h] = [photo.w * factor, photo.h * factor];
    return { ...centerBox(w, h, page), w, h };
  }
  const [place, count] = among ?? [0, 1];
  const room = 1 - 2 * MARGIN;
  const most = Math.min(MOST_OF_PAGE, Math.max(LEAST_OF_PAGE, room - STEP * (count - 1)));
  const factor = Math.min(most * across, most * down, 1);
  const [w, h] = [photo.w * factor, photo.h * factor];
  if (count < 2) return { ...centerBox(w, h, page), w, h };
  // From the first corner of the page to the last, each as far as its own size lets it go.
  const along = (free: number, side: number) =>
    MARGIN * side + (free - 2 * MARGIN * side) * (place / (count - 1));
  return { x: along(page.w - w, page.w), y: along(page.h - h, page.h), w, h };
}
