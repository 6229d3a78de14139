/** The free catalogue of public-domain pictures and sounds, and of music that asks for a credit at most. */
import * as v from 'valibot';
import {
  Failure,
  failureCode,
  isHostOf,
  OPENVERSE,
  OPENVERSE_MUSIC_HOSTS,
  OPENVERSE_PHOTO_HOSTS,
  OPENVERSE_SOUND_HOST,
  waitMs,
} from '../../shell';
import { address, amount, fileAddress, identity, readAll, text } from './answers';
import { keepAnswer, keptAnswer } from './kept-answers';
import { NO_DETAILS, type Orient, type StockItem } from './stock-item';
import { BUSY, catalogueTurn, noteAnswer, noteRefusal, noteSearch, type SearchManner } from './turns';

const PAGE_SIZE = 20;
/**
 * The first try counts. With 3, `send` starts with 2 tries left and waits 600 ms, then 1200 ms,
 * before it gives up.
 */
const TRIES = 3;
const WAIT_MS = 600;
const LONGEST_TITLE = 60;
const LONGEST_TRACK = 70;

const ENDING = /\.(?:jpe?g|png|tiff?|wav|mp3|aif+|flac|ogg)$/i;
const SHAPES: Partial<Record<Orient, string>> = { portrait: 'tall', landscape: 'wide' };

const Reply = v.object({ results: v.unknown() });
/**
 * Only `id` and `url` are required. The same schema also reads answers back from the browser's
 * store, so what it puts out must be valid input for it: ids that have become strings still pass.
 */
const Result = v.object({
  id: identity,
  url: fileAddress,
  title: text,
  creator: text,
  foreign_landing_url: address,
  /** Milliseconds. */
  duration: amount,
  thumbnail: address,
  width: amount,
  height: amount,
  license: text,
  license_version: text,
  source: text,
  genres: v.fallback(v.array(v.string()), []),
  tags: v.fallback(v.array(v.object({ name: v.string() })), []),
});
type Result = v.InferOutput<typeof Result>;

/**
 * Makes one request and calls itself again after a failure. Retries don't pass through
 * `catalogueTurn` again, but each is noted as a search.
 */
async function send(address: string, triesLeft: number): Promise<Result[]> {
  noteSearch();
  const response = await fetch(address).catch(() => null);
  // This stands outside the `try` so that a refusal isn't repeated here; `ask` decides whether to
  // wait for another turn.
  if (response?.status === 429) {
    noteRefusal(response.headers.get('Retry-After'));
    throw new Failure(BUSY);
  }
  try {
    // Thrown only to reach the `catch` below: no connection, a bad status and unreadable JSON are
    // all retried alike.
    if (!response?.ok) throw new Failure('network');
    const results = readAll(Result, v.parse(Reply, await response.json()).results);
    noteAnswer();
    // Nobody waits for this. `keepAnswer` swallows its own failures, so no rejection is left
    // unhandled.
    void keepAnswer(address, results);
    return results;
  } catch {
    // The catalogue often needs a second try.
    if (triesLeft === 0) throw new Failure('network');
    await waitMs(WAIT_MS * (TRIES - triesLeft));
    return send(address, triesLeft - 1);
  }
}

/** By address: what is asked for now, and what has been since the page was loaded. */
const answers = new Map<string, Promise<Result[]>>();

async function ask(
  kind: 'audio' | 'images',
  asked: Record<string, string>,
  page: number,
  manner: SearchManner = {},
): Promise<Result[]> {
  const given = { ...asked, page_size: String(PAGE_SIZE), page: String(page), mature: 'false' };
  // The whole address is the key, both in `answers` and in the browser's store. The order of the
  // parameters is part of it, so changing that order misses everything kept so far.
  const address = `${OPENVERSE}/${kind}/?${new URLSearchParams(given)}`;
  if (!answers.has(address)) {
    // An empty list that was kept is an answer too; only `undefined` leads on to a request.
    const kept = await keptAnswer(address);
    if (kept) return readAll(Result, kept);
  }
  for (;;) {
    if (!answers.has(address)) await catalogueTurn(manner, kind === 'audio' ? 'sound' : 'photo');
    // Somebody else may have asked the same meanwhile.
    const answer = answers.get(address) ?? send(address, TRIES - 1);
    // There is no `await` between looking up the answer and setting it, so callers who waited side
    // by side share one request.
    answers.set(address, answer);
    try {
      return await answer;
    } catch (error) {
      // Several callers may fail on the same promise. The first may already have put a new one in
      // its place, which the others must not remove.
      if (answers.get(address) === answer) answers.delete(address);
      // Its turn comes again, or the next one says why not.
      if (failureCode(error) !== BUSY) throw error;
    }
  }
}

/**
 * Applied after the answer has come, so a page can hold fewer than `PAGE_SIZE` results, or none.
 */
const liesAt = (hosts: readonly string[]) => (result: Result) => isHostOf(new URL(result.url).hostname, hosts);

/** File names often stand in for titles. */
function cleanTitle(title: string): string {
  // “File:Old_door.WAV” loses its ending, then its prefix, and becomes “Old door”. Cutting comes
  // last, so that only what is shown counts towards the length.
  return title
    .replace(ENDING, '')
    .replace(/^File:/, '')
    .replace(/_+/g, ' ')
    .trim()
    .slice(0, LONGEST_TITLE);
}

function itemOf(result: Result, untitled: string): StockItem {
  return {
    ...NO_DETAILS,
    id: `ov${result.id}`,
    src: 'Openverse',
    title: cleanTitle(result.title) || untitled,
    author: result.creator,
    page: result.foreign_landing_url,
    file: result.url,
    tags: result.tags.map(({ name }) => name),
  };
}

/**
 * “ Boat ” and “boat” become the same address and so share one answer.
 */
const plain = (words: string) => words.trim().replace(/\s+/g, ' ').toLowerCase();

/** Public-domain sounds or photos. Fails with "network", or with `BUSY`. */
export async function openverseSearch(
  type: 'sound' | 'photo',
  q: string,
  page = 1,
  orient: Orient = '',
  manner?: SearchManner,
): Promise<StockItem[]> {
  const license = 'cc0,pdm';
  if (type === 'sound') {
    const found = await ask(
      'audio',
      { q: plain(q) || 'whoosh', license, length: 'short,medium' },
      page,
      manner,
    );
    return found
      .filter(liesAt([OPENVERSE_SOUND_HOST]))
      .map((result) => ({ ...itemOf(result, 'Sound'), dur: result.duration / 1000 }));
  }
  // Square has no entry, so it asks for the same address as no orientation at all.
  const shape = SHAPES[orient];
  const asked = {
    q: plain(q) || 'nature',
    license,
    size: 'medium,large',
    ...(shape && { aspect_ratio: shape }),
  };
  const found = await ask('images', asked, page, manner);
  return found.filter(liesAt(OPENVERSE_PHOTO_HOSTS)).map((result) => ({
    ...itemOf(result, 'Photo'),
    thumb: result.thumbnail,
    w: result.width,
    h: result.height,
  }));
}

/**
 * Takes the title as given, not the cleaned one from `itemOf`, so that the list and the credit
 * name the work alike; only the list's title is cut. A missing version leaves “CC BY” without a
 * trailing space.
 */
function trackOf(result: Result): StockItem {
  const { title, creator, license, license_version: version, foreign_landing_url: page } = result;
  const licence = `CC BY ${version}`.trim();
  const isFree = license === 'cc0';
  const shownAt = page && ` (${page})`;
  return {
    ...itemOf(result, 'Track'),
    src: result.source === 'jamendo' ? 'Jamendo' : 'Openverse',
    kind0: 'music',
    title: title.slice(0, LONGEST_TRACK) || 'Track',
    dur: result.duration / 1000,
    genre: result.genres[0] ?? '',
    lic: isFree ? 'CC0' : licence,
    credit: isFree
      ? ''
      : `“${title || 'Track'}” by ${creator || 'unknown'}${shownAt}, licensed under ${licence}`,
  };
}

/** Free music. It only adds to the site's own: what goes wrong is an empty list, unless the catalogue is busy. */
export async function openverseMusicSearch(q: string, page = 1, manner?: SearchManner): Promise<StockItem[]> {
  // Unlike `openverseSearch`, this has no word to fall back on, so an empty search costs no
  // request.
  if (!plain(q)) return [];
  const asked = { q: plain(q), category: 'music', license: 'by,cc0' };
  const results = await ask('audio', asked, page, manner).catch((error: unknown) => {
    if (failureCode(error) === BUSY) throw error;
    return [];
  });
  return results.filter(liesAt(OPENVERSE_MUSIC_HOSTS)).map(trackOf);
}
