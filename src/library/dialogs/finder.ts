/** What a search of the library finds, page after page. */
import { failureCode } from '../../shell';
import {
  type MusicOrder,
  type Orient,
  openverseMusicSearch,
  openverseSearch,
  type SearchManner,
  type StockItem,
  searchLicensedMusic,
  stockSearch,
} from '../stock';

export interface Asked {
  query: string;
  orient: Orient;
  mood: string;
  genre: string;
  sort: MusicOrder;
}

export interface Finder {
  /** Fails as `stockSearch` does. */
  next(): Promise<StockItem[]>;
  /** There may be more. */
  readonly more: boolean;
  /** How many there are in all, where that is known. */
  readonly matches?: number;
}

const SONGS = 40;
/** Of the open catalogue, for each search. */
const MOST_PAGES = 4;

/** The site's own songs, and after them others that have the words. Those don't tell their mood and genre. */
export function musicFinder({ query, mood, genre, sort }: Asked, manner?: SearchManner): Finder {
  let own: StockItem[] | null = null;
  let shown = 0;
  let matches = 0;
  let page = query && !mood && !genre ? 1 : MOST_PAGES + 1;
  return {
    get more() {
      return !own || shown < own.length || page <= MOST_PAGES;
    },
    get matches() {
      return matches;
    },
    async next() {
      if (!own) {
        own = await searchLicensedMusic(query, mood, genre, sort).catch((error: unknown) => {
          // A site without songs of its own still finds those of others.
          if (failureCode(error) === 'setup') return [];
          throw error;
        });
        matches = own.length;
      }
      const songs = own.slice(shown, shown + SONGS);
      shown += songs.length;
      if (songs.length === SONGS || page > MOST_PAGES) return songs;
      let others: StockItem[];
      try {
        // Songs that are there don't wait for others.
        others = await openverseMusicSearch(query, page, songs.length > 0 ? undefined : manner);
      } catch (error) {
        if (songs.length > 0) return songs;
        throw error;
      }
      page = others.length > 0 ? page + 1 : MOST_PAGES + 1;
      matches += others.length;
      return [...songs, ...others];
    },
  };
}

type Source = (page: number) => Promise<readonly StockItem[]>;

/** First the first result of each source, then the second of each… */
export function inTurns<T>(lists: readonly (readonly T[])[]): T[] {
  const longest = Math.max(0, ...lists.map(({ length }) => length));
  return Array.from({ length: longest }, (_, i) => lists.flatMap((list) => list.slice(i, i + 1))).flat();
}

/** Fails only when none of the sources answers. */
export function finderIn(...sources: readonly Source[]): Finder {
  let page = 1;
  let more = true;
  return {
    get more() {
      return more;
    },
    async next() {
      const answers = await Promise.allSettled(sources.map((search) => search(page)));
      const found = answers.flatMap((answer) => (answer.status === 'fulfilled' ? [answer.value] : []));
      const [failed] = answers.flatMap((answer) => (answer.status === 'rejected' ? [answer.reason] : []));
      if (found.length === 0) throw failed;
      const items = inTurns(found);
      page++;
      more = items.length > 0;
      return items;
    },
  };
}

export function stockFinder(
  type: 'video' | 'photo' | 'illus' | 'sfx',
  { query, ...asked }: Asked,
  manner?: SearchManner,
): Finder {
  // Drawings are set into a picture, so that its shape says nothing about theirs.
  const orient = type === 'illus' ? '' : asked.orient;
  const sources: Source[] =
    type === 'sfx'
      ? [(page) => stockSearch('freesound', 'sound', query || 'whoosh', page, '', manner)]
      : [(page) => stockSearch('pixabay', type, query, page, orient, manner)];
  if (type === 'photo')
    sources.push((page) => openverseSearch('photo', query || 'nature', page, orient, manner));
  return finderIn(...sources);
}
