/** Free media to search: what the owner of this server has put into its folder. */
import { createReadStream } from 'node:fs';
import { Readable } from 'node:stream';
import { MUSIC_GENRE_IDS } from '../src/library/stock/genres';
import { detailsOf, findMedia, isMediaKind, listMedia, MEDIA_FOLDER, type MediaFile } from './media-folder';
import { json, type Service } from './service';
import { answerFile, type FileOnDisk } from './static-files';

const PAGE_SIZE = 24;
const SOURCE = 'This server';

/**
 * A function, as each answer needs a Response of its own.
 */
const notSetUp = () => json({ error: 'setup' }, 503);

/** Sent by a service, so that it may come from anywhere on the disk. */
export function sendFile(found: FileOnDisk, { headers: asked }: Request): Response {
  // Headers gives null for what wasn't sent, while answerFile takes undefined for it.
  const { status, headers, part } = answerFile(
    found,
    asked.get('range') ?? undefined,
    asked.get('if-none-match') ?? undefined,
  );
  // There is no part for a 304, a 416 or an empty file, and then no file is opened. Start and end
  // both count, in the stream as in the header.
  const body = part && (Readable.toWeb(createReadStream(found.file, part)) as unknown as BodyInit);
  return new Response(body, { status, headers: { ...headers, ...NO_PAGE } });
}

/** Drawings may hold scripts, which must not run as the site's own when somebody opens one. */
export const NO_PAGE = { 'Content-Security-Policy': 'sandbox' };

/**
 * Each word may stand anywhere in the title or the folder names, also inside a longer word: "night
 * CITY" finds "By night" in "City lights". An empty query splits into one empty word, which
 * everything holds.
 */
function holds({ title, words }: MediaFile, query: string): boolean {
  const told = [title, ...words].join(' ').toLowerCase();
  return query
    .toLowerCase()
    .split(/\s+/)
    .every((word) => told.includes(word));
}

const SHAPES: Readonly<Record<string, (w: number, h: number) => boolean>> = {
  landscape: (w, h) => w > h,
  portrait: (w, h) => w < h,
  // At a height of 1000, widths from 900 to 1100. Shapes overlap: 1050 × 1000 is also a landscape.
  square: (w, h) => Math.abs(w - h) <= 0.1 * h,
};

export const stock: Service = {
  path: '/api/stock',
  folder: MEDIA_FOLDER,
  limit: 0,
  async answer(request, { folder }) {
    const { pathname, searchParams } = new URL(request.url);
    // Below the service's own path lie the media files themselves.
    if (pathname !== '/api/stock') {
      const file = await findMedia(folder, pathname);
      return file ? sendFile(file, request) : new Response(null, { status: 404 });
    }
    const type = searchParams.get('type') ?? '';
    if (!isMediaKind(type)) return json({ error: 'request' }, 400);
    const media = await listMedia(folder, type);
    // An empty list isn't null: it goes on and gives no items.
    if (!media) return notSetUp();
    const fits = SHAPES[searchParams.get('orient') ?? ''] ?? (() => true);
    // How many hits are needed up to the end of the page: 72 for page 3. A missing, unreadable or
    // negative page counts as the first.
    const end = PAGE_SIZE * Math.max(1, Number(searchParams.get('page')) || 1);
    const items: object[] = [];
    for (const found of media.filter((file) => holds(file, searchParams.get('q') ?? ''))) {
      // One file at a time, so that none is opened after the page is full. Files without details
      // or of another shape take no place, so earlier pages have to be gone through again to know
      // where this one starts.
      const details = await detailsOf(found.file);
      if (!details || !fits(details.w, details.h)) continue;
      const { w, h, dur } = details;
      const { title, address, picture, words } = found;
      const preview = type === 'video' ? address : '';
      items.push({
        id: address,
        src: SOURCE,
        title,
        author: '',
        file: address,
        thumb: picture,
        preview,
        w,
        h,
        dur,
        tags: words,
      });
      if (items.length === end) break;
    }
    // With 30 hits, page 2 has the last 6 and page 3 none.
    return json({ items: items.slice(end - PAGE_SIZE) });
  },
};

/** A folder's name is a genre or a mood, or several with commas between them. */
async function songOf({ title, words, address, file }: MediaFile) {
  // A song without details stays in the list, with a length of 0 and no date.
  const details = await detailsOf(file);
  const told = words.flatMap((word) => word.split(/,\s*/));
  // The first in the order of the genre table, not of the folders. The name of a second genre
  // stays among the moods.
  const genre = Object.entries(MUSIC_GENRE_IDS).find(([, name]) => told.includes(name));
  return {
    id: address,
    t: title,
    f: address,
    d: details?.dur ?? 0,
    g: Number(genre?.[0] ?? 0),
    m: told.filter((word) => word !== genre?.[1]).join(', '),
    b: 0,
    i: '',
    x: '',
    u: details?.changed.toISOString().slice(0, 10) ?? '',
  };
}

export const music: Service = {
  path: '/api/music',
  folder: MEDIA_FOLDER,
  limit: 0,
  async answer(_, { folder }) {
    const songs = await listMedia(folder, 'music');
    if (!songs) return notSetUp();
    const items: object[] = [];
    // One after the other, which also keeps the order of the list.
    for (const song of songs) items.push(await songOf(song));
    return json({ items });
  },
};
