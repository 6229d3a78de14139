/** Photos as their sliders make them, in the sizes in which they were wanted. */
import type { BitmapId } from '../types';
import { forgetPlaces, Keep } from './kept';

const MOST_BYTES = 256 * 2 ** 20;

/** The names of their places begin with the id of the bitmap and "|". */
export const photoCopies = new Keep<HTMLCanvasElement>(MOST_BYTES);

/** No page shows this bitmap any more. */
export function forgetCopies(id: BitmapId): void {
  photoCopies.dropAll(`${id}|`);
  forgetPlaces(id);
}
