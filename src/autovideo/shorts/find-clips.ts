/** Finds free clips and photos for a row, and says which fit best. */
import type { SearchManner, StockItem } from '../../library';
import { failureCode, orCancelled } from '../../shell';
import { outside } from './outside';
import { contentWords } from './words';

/** What a word counts when it stands in the first tag, the second … */
const POINTS = [1, 0.8, 0.55, 0.55];
const LATER = 0.3;

function formsOf(word: string): string[] {
  return [...new Set([word, word.replace(/(?:es|s)$/, ''), `${word}s`])].filter((form) => form.length > 2);
}

/** How much a result is about these words, from 0 to 1: its first tags say what it shows. */
export function tagScore({ tags, title }: Pick<StockItem, 'tags' | 'title'>, words: readonly string[]): number {
  const known = (tags.length > 0 ? tags : title.split(',')).map(
    (tag) => new Set(tag.toLowerCase().split(/[^\p{L}\p{N}’'-]+/u)),
  );
  if (words.length === 0) return 0;
  const points = words.map((word) => {
    const forms = formsOf(word);
    const at = known.findIndex((tag) => forms.some((form) => tag.has(form)));
    return at < 0 ? 0 : (POINTS[at] ?? LATER);
  });
  return points.reduce((sum, each) => sum + each, 0) / words.length;
}

/** Longer ones aren't asked for, however long a row lasts: they can be slowed down. */
const LONG_ENOUGH = 6;
const UNKNOWN_LENGTH = 99;
/** So many results that are just right end the search. */
const ENOUGH = 3;
const JUST_RIGHT = 0.95;
/** Later queries are less exact. */
const LESS = 0.25;
const FILM = 0.05;
const UPRIGHT = 0.05;
const ABOUT_TITLE = 0.25;

interface Scored {
  item: StockItem;
  score: number;
}

/**
 * Results for the queries, best first; an empty list when there are none. It fails when nothing could be searched, and with
 * "cancel".
 *
 * @param shortest In seconds: films that are shorter are left out.
 */
export async function findRowClips(
  queries: readonly string[],
  shortest: number,
  titleWords: readonly string[],
  manner: SearchManner & { signal: AbortSignal },
): Promise<StockItem[]> {
  const found = new Map<string, Scored>();
  for (const [j, query] of queries.entries()) {
    const words = contentWords(query);
    const scoreOf = (item: StockItem) =>
      tagScore(item, words) + ABOUT_TITLE * tagScore(item, titleWords) - LESS * j;
    const add = (item: StockItem, more: number) => {
      if (!found.has(item.id)) found.set(item.id, { item, score: scoreOf(item) + more });
    };
    const asked = [
      outside.search('pixabay', 'video', query),
      outside.search('pixabay', 'photo', query, 1, '', manner),
    ] as const;
    const [films, photos] = await orCancelled(Promise.allSettled(asked), manner.signal);
    if (films.status === 'rejected' && photos.status === 'rejected') {
      // Other words would fail as well, each after several tries.
      if (j === 0) throw photos.reason;
      break;
    }
    for (const film of films.status === 'fulfilled' ? films.value : []) {
      if ((film.dur || UNKNOWN_LENGTH) < Math.min(shortest, LONG_ENOUGH)) continue;
      add(film, FILM + (film.h > film.w ? UPRIGHT : 0));
    }
    for (const photo of photos.status === 'fulfilled' ? photos.value : []) add(photo, 0);
    // Where a site has no films, its photos come from a public catalogue, which must not be asked too often.
    const isSparing = films.status === 'rejected' && failureCode(films.reason) === 'setup';
    const good = isSparing ? found.size : [...found.values()].filter(({ score }) => score >= JUST_RIGHT).length;
    if (good >= ENOUGH) break;
  }
  return [...found.values()].sort((a, b) => b.score - a.score).map(({ item }) => item);
}
