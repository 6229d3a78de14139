/** The songs that the site itself offers, for a credit. */
import * as v from 'valibot';
import { MUSIC_COMPOSER, once, SITE_HOST } from '../../shell';
import { amount, askSite, fileAddress, identity, readAll, text } from './answers';
import { MUSIC_GENRE_IDS } from './genres';
import { NO_DETAILS, type StockItem } from './stock-item';

export type MusicOrder = '' | 'new' | 'short' | 'long';

/**
 * An entry without a usable `id` or `f` is dropped by `readAll`; a bad value in any other field
 * only becomes an empty text or 0.
 */
const Song = v.object({
  id: identity,
  /** Title, file, seconds, genre, moods, tempo, instruments, description and upload date. */
  t: text,
  f: fileAddress,
  d: amount,
  g: amount,
  m: text,
  b: amount,
  i: text,
  x: text,
  u: text,
});

function songOf(song: v.InferOutput<typeof Song>): StockItem {
  const { name, page } = MUSIC_COMPOSER;
  // A page address that can't be parsed leaves the site's own host in the credit.
  const site = URL.parse(page)?.hostname ?? SITE_HOST;
  return {
    ...NO_DETAILS,
    id: song.id,
    src: name,
    author: name,
    kind0: 'music',
    title: song.t,
    file: song.f,
    dur: song.d,
    genre: MUSIC_GENRE_IDS[song.g] ?? '',
    moods: song.m.split(/,\s*/).filter(Boolean),
    bpm: song.b,
    instr: song.i,
    desc: song.x,
    up: song.u,
    lic: 'CC BY 4.0',
    page,
    credit: `“${song.t}” by ${name} (${site}), licensed under Creative Commons: By Attribution 4.0`,
  };
}

/** The whole list. */
export const licensedMusicList = once(async (): Promise<StockItem[]> => {
  // `songOf` sees only entries that `Song` has let through, so it needs no checks of its own.
  return readAll(Song, await askSite('music', { src: 'wj' })).map(songOf);
});

const ORDERS: Record<Exclude<MusicOrder, ''>, (a: StockItem, b: StockItem) => number> = {
  short: (a, b) => a.dur - b.dur,
  long: (a, b) => b.dur - a.dur,
  // Newest first. An unknown date is an empty text, which is less than any other, so those songs
  // come last.
  new: (a, b) => (a.up < b.up ? 1 : a.up > b.up ? -1 : 0),
};

/** The songs that have every word, the mood and the genre; empty ones don't count. */
export async function searchLicensedMusic(
  q: string,
  mood = '',
  genre = '',
  sort: MusicOrder = '',
): Promise<StockItem[]> {
  // An empty search leaves no words, and `every` is true for an empty list, so all songs pass this
  // part.
  const words = q.toLowerCase().split(/\s+/).filter(Boolean);
  const found = (await licensedMusicList()).filter((song) => {
    if ((mood && !song.moods.includes(mood)) || (genre && song.genre !== genre)) return false;
    const told = [song.title, song.desc, song.instr, ...song.moods, song.genre].join(' ').toLowerCase();
    return words.every((word) => told.includes(word));
  });
  // `sort` works in place. That is harmless here because `filter` has made a new array; the list
  // that `licensedMusicList` gives to all callers keeps its order.
  return sort ? found.sort(ORDERS[sort]) : found;
}
