/*
 * Follows the finders page by page against a mocked stock module, so that only their own work is
 * tested: how they order, mix and end the results of several sources, and what they do when a
 * source fails.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { StockItem } from '../stock';
import * as stock from '../stock';
import { type Asked, type Finder, musicFinder, stockFinder } from './finder';

vi.mock('../stock');

const items = (start: string, count: number) =>
  Array.from({ length: count }, (_, i) => ({ id: `${start}${i}` }) as StockItem);
const asked: Asked = { query: '', orient: '', mood: '', genre: '', sort: '' };

/**
 * Asks for pages until the finder says there are no more, and returns their sizes.
 */
async function all(finder: Finder): Promise<number[]> {
  const pages: number[] = [];
  while (finder.more) pages.push((await finder.next()).length);
  return pages;
}

beforeEach(() => {
  vi.mocked(stock.searchLicensedMusic).mockResolvedValue(items('own', 50));
  vi.mocked(stock.openverseMusicSearch).mockImplementation(async (_, page) => items(`ov${page}-`, 20));
});
// Takes the answers away too, so each test begins with those of `beforeEach` alone.
afterEach(() => vi.resetAllMocks());

test('the site’s songs come first, then four pages of others that have the words', async () => {
  const piano = musicFinder({ ...asked, query: 'piano' });
  // The 50 own songs give 40, then the last 10 along with 20 from outside, then three more pages
  // of 20: 50 + 80 = 130.
  expect(await all(piano)).toEqual([40, 30, 20, 20, 20]);
  expect(piano.matches).toBe(130);
  // With a mood chosen, or without words, only the own songs come.
  expect(await all(musicFinder({ ...asked, query: 'piano', mood: 'Dark' }))).toEqual([40, 10]);
  expect(await all(musicFinder(asked))).toEqual([40, 10]);
  vi.mocked(stock.openverseMusicSearch).mockResolvedValue([]);
  expect(await all(musicFinder({ ...asked, query: 'piano' }))).toEqual([40, 10]);
});

test('sources take turns, and one that fails is only told when none answers', async () => {
  vi.mocked(stock.stockSearch).mockResolvedValue(items('a', 3));
  vi.mocked(stock.openverseSearch).mockResolvedValue(items('b', 1));
  const photos = stockFinder('photo', { ...asked, orient: 'square' });
  // One from each in turn; when the shorter list is used up, the rest of the longer follows.
  expect((await photos.next()).map(({ id }) => id)).toEqual(['a0', 'b0', 'a1', 'a2']);
  // An empty query for photos is sent as "nature".
  expect(stock.openverseSearch).toHaveBeenCalledWith('photo', 'nature', 1, 'square', undefined);
  vi.mocked(stock.stockSearch).mockRejectedValue(new Error('setup'));
  expect(await photos.next()).toHaveLength(1);
  vi.mocked(stock.openverseSearch).mockRejectedValue(new Error('network'));
  // Both have failed now, and the error of the first source is the one told.
  await expect(photos.next()).rejects.toThrow('setup');
  // An upright video may well take a wide drawing.
  await stockFinder('illus', { ...asked, orient: 'portrait' })
    .next()
    .catch(() => {});
  // The shape is left out for drawings, and the empty query stays empty.
  expect(stock.stockSearch).toHaveBeenLastCalledWith('pixabay', 'illus', '', 1, '', undefined);
});
