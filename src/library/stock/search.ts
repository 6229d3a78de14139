/** Searches for free videos, photos, illustrations and sounds. */
import { Failure, failureCode } from '../../shell';
import { askSite } from './answers';
import { openverseSearch } from './openverse';
import { type Orient, readItems, type StockItem } from './stock-item';
import type { SearchManner } from './turns';

export type StockSource = 'pixabay' | 'freesound';
export type StockType = 'video' | 'photo' | 'illus' | 'sound';

/** The form of the request that this client speaks. */
const VERSION = '2';

/** One list for each page of results, until the page is loaded anew. */
const stockCache = new Map<string, StockItem[]>();

/** What the site has told it has no service for. That doesn't change while the page is open. */
const missing = new Set<StockType>();

/** Whether the site is known to have none of them: then photos and sounds come from the public catalogue. */
export const hasNone = (type: StockType): boolean => missing.has(type);

async function askStock(src: StockSource, type: StockType, q: string, page: number, orient: Orient) {
  if (missing.has(type)) throw new Failure('setup');
  try {
    return readItems(await askSite('stock', { src, type, q, page: String(page), orient, v: VERSION }));
  } catch (error) {
    if (failureCode(error) === 'setup') missing.add(type);
    throw error;
  }
}

/**
 * Results of the site's stock service. Photos and sounds come from the public catalogue when that has none. It fails as
 * `askSite` does, and with `BUSY` when the catalogue takes no more searches for now.
 */
export async function stockSearch(
  src: StockSource,
  type: StockType,
  q: string,
  page = 1,
  orient: Orient = '',
  manner: SearchManner = {},
): Promise<StockItem[]> {
  const key = [src, type, q, page, orient].join('|');
  const search = async () => {
    const items = stockCache.get(key) ?? (await askStock(src, type, q, page, orient));
    stockCache.set(key, items);
    return items;
  };
  const isFreelyKnown = (src === 'freesound' && type === 'sound') || (src === 'pixabay' && type === 'photo');
  if (!isFreelyKnown) return search();
  let hasOwn = true;
  const found = await search().catch((error: unknown) => {
    if (failureCode(error) === 'site') throw error;
    hasOwn = false;
    return [];
  });
  if (found.length > 0) return found;
  return openverseSearch(type, q, page, orient, manner).catch((error: unknown) => {
    // The site has answered, if only that it has nothing like it.
    if (hasOwn && failureCode(error) === 'network') return [];
    throw error;
  });
}
