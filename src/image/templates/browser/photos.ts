/** Free photos for the frames of templates. */
import { type Orient, type SearchManner, type StockItem, stockSearch } from '../../../library';
import { Failure, isSiteHost } from '../../../shell';
import { type DesignTemplate, IM_TEMPLATES } from '../../core';

/**
 * Without a network, the browser would note each attempt as an error. A site on this very computer answers all the same.
 */
export const isReachable = () => navigator.onLine || !isSiteHost();

/** Nearly square pages take photos of any shape. */
const CLEARLY = 1.15;

function orientationOf([, , w, h]: DesignTemplate): Orient {
  if (h > CLEARLY * w) return 'portrait';
  return w > CLEARLY * h ? 'landscape' : '';
}

/** More frames than this stay empty. */
const MOST_PHOTOS = 3;
/** So many may fail before frames stay empty. */
const SPARE = 2;
/** Between the photos of one template, so that neighbours in the list differ. */
const APART = 3;

/** The order in which a template takes the photos that were found; few are taken again. */
export function picks(place: number, found: number): number[] {
  const taken: number[] = [];
  while (found > 0 && taken.length < MOST_PHOTOS + SPARE) {
    let pick = (place + APART * taken.length) % found;
    if (taken.length < found) while (taken.includes(pick)) pick = (pick + 1) % found;
    taken.push(pick);
  }
  return taken;
}

/**
 * Gets a photo for each frame, one after the other, by `get`. One that can't be had is passed over: the next one takes
 * its frame. The card of a template and the design that is made from it take the same ones. Fails when the photos can't
 * be searched for: with `BUSY` for a card that may try again later.
 */
export async function pickTemplatePhotos<T>(
  template: DesignTemplate,
  frames: number,
  get: (item: StockItem) => Promise<T>,
  manner?: SearchManner,
): Promise<T[]> {
  const got: T[] = [];
  if (!template.photoQ || frames === 0) return got;
  if (!isReachable()) throw new Failure('network');
  const found = await stockSearch('pixabay', 'photo', template.photoQ, 1, orientationOf(template), manner);
  for (const pick of picks(IM_TEMPLATES.indexOf(template), found.length)) {
    const photo = await get(found[pick]!).catch(() => null);
    if (photo) got.push(photo);
    if (got.length === Math.min(MOST_PHOTOS, frames)) break;
  }
  return got;
}
