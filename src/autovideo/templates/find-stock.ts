/** Free clips for templates. Where a site has no videos, photos take their place. */
import { isExplained, type Orient, type StockItem, stockFailureText, stockSearch } from '../../library';
import { aspectParts } from '../../video/core';
import type { VideoTemplate } from './record';

function orientationOf({ aspect = '16:9' }: Pick<VideoTemplate, 'aspect'>): Orient {
  const [width, height] = aspectParts(aspect);
  return height > width ? 'portrait' : width > height ? 'landscape' : '';
}

const firstWord = (query: string) => query.split(' ')[0] ?? '';

type Kind = 'video' | 'photo';

/** Every way to ask for a query, the most exact first. */
function waysToAsk(query: string, orient: Orient): (readonly [query: string, orient: Orient])[] {
  const word = firstWord(query);
  return [
    [query, orient],
    [query, ''],
    [word, orient],
    [word, ''],
  ];
}

const stockVideoCache = new Map<string, StockItem[]>();

async function searchStockVideo(query: string, orient: Orient): Promise<StockItem[]> {
  const ways = {
    video: waysToAsk(query, orient),
    // The catalogue of photos leaves few searches over.
    photo: [[query, orient] as const, [firstWord(query), ''] as const],
  };
  for (const kind of ['video', 'photo'] as const) {
    for (const [words, shape] of ways[kind]) {
      try {
        const found = await stockSearch('pixabay', kind, words, 1, shape, { spare: 'card' });
        if (found.length > 0) return found;
      } catch (error) {
        if (kind === 'photo') throw error;
        // The site has none, whatever is asked for.
        break;
      }
    }
  }
  return [];
}

/**
 * What a template's card shows; an empty list when there is nothing. Fails when nothing can be searched now, with `BUSY`
 * when cards may go on later.
 */
export async function findStockVideo(query: string, aspect: VideoTemplate['aspect']): Promise<StockItem[]> {
  const orient = orientationOf({ aspect });
  const key = `${query}|${orient}`;
  const found = stockVideoCache.get(key) ?? (await searchStockVideo(query, orient));
  stockVideoCache.set(key, found);
  return found;
}

/** More would only keep people waiting: clips come again in other slots. */
const MOST_CLIPS = 6;

export interface ClipsFound {
  clips: StockItem[];
  /** What people are told when there are none, if the site says why. */
  failure?: string;
}

/** Different clips for a template, each long enough for every slot. */
export async function clipsFor(template: VideoTemplate, signal: AbortSignal): Promise<ClipsFound> {
  const query = template.q || template.name;
  const wanted = Math.min(template.slots.length, MOST_CLIPS);
  const longest = Math.max(...template.slots.map(({ dur }) => dur));
  const asked = [...waysToAsk(query, orientationOf(template)), [template.cat ?? '', '' as Orient] as const];
  const found = new Map<string, StockItem>();
  let failure: string | undefined;
  const look = async (kind: Kind) => {
    for (const [words, orient] of asked) {
      if (found.size >= wanted || !words) break;
      signal.throwIfAborted();
      try {
        for (const item of await stockSearch('pixabay', kind, words, 1, orient)) {
          if (kind === 'photo' || item.dur >= longest) found.set(item.id, found.get(item.id) ?? item);
        }
      } catch (error) {
        if (isExplained(error)) failure = stockFailureText(error);
      }
    }
  };
  await look('video');
  if (found.size === 0) await look('photo');
  signal.throwIfAborted();
  return { clips: [...found.values()].slice(0, wanted), ...(found.size === 0 && failure && { failure }) };
}
