/** Searches for free videos, photos, illustrations and sounds. */
import { Failure, failureCode } from '../../shell';
import { askSite } from './answers';
import { openverseSearch } from './openverse';
import { type Orient, readItems, type StockItem } from './stock-item';

export type StockSource = 'pixabay' | 'freesound';
export type StockType = 'video' | 'photo' | 'illus' | 'sound';

/** The form of the request that this client speaks. */
const VERSION = '2';

/** One list for each page of results, until the page is loaded anew. */
const stockCache = new Map<string, StockItem[]>();

/** What the site has told it has no service for. That doesn't change while the page is open. */
const missing = new Set<StockType>();

async function askStock(src: StockSource, type: StockType, q: string, page: number, orient: Orient) {
  if (missing.has(type)) throw new Failure('setup');
  try {
    return readItems(await askSite('stock', { src, type, q, page: String(page), orient, v: VERSION }));
  } catch (error) {
    if (failureCode(error) === 'setup') missing.add(type);
    throw error;
  }
}

async function cached(key: string, search: () => Promise<StockItem[]>): Promise<StockItem[]> {
  const items = stockCache.get(key) ?? (await search());
  stockCache.set(key, items);
  return items;
}

/**
 * Results of the site's stock service. Photos and sounds come from the public catalogue when that has none. It fails as
 * `askSite` does.
 */
export async function stockSearch(
  src: StockSource,
  type: StockType,
  q: string,
  page = 1,
  orient: Orient = '',
): Promise<StockItem[]> {
  const key = [type, q, page, orient].join('|');
  const search = cached(`${src}|${key}`, () => askStock(src, type, q, page, orient));
  const isFreelyKnown = (src === 'freesound' && type === 'sound') || (src === 'pixabay' && type === 'photo');
  if (!isFreelyKnown) return search;
  const found = await search.catch((error: unknown) => {
    if (failureCode(error) === 'site') throw error;
    return [];
  });
  return found.length > 0 ? found : cached(`ov|${key}`, () => openverseSearch(type, q, page, orient));
}
