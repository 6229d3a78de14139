/** The community: what people share for everybody to use, below "/api/community/". */
import { createHash, randomBytes, timingSafeEqual } from 'node:crypto';
import { readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import * as v from 'valibot';
import { oneByOne } from '../src/base/one-by-one';
import { arrived } from './arrivals';
import { CommunityStore, type Item, type PartName } from './community-store';
import { inThread } from './long-work';
import { newId } from './records';
import { json, readJson, refusal, type Service, type ServiceContext } from './service';
import { diskSpace } from './settings';
import { fileOnDisk } from './static-files';
import { sendFile } from './stock';
import { HOUR_MS, limitRate } from './visitors';

const PATH = '/api/community/';
/** A design with its preview picture. */
const LARGEST_FORM = 42_000_000;
const KEY_FILE = 'review-key.txt';
/**
 * From different visitors. With this many an item hides itself until somebody with the key
 * decides.
 */
const REPORTS = 3;
const REVIEWED_AT_ONCE = 100;

/** All that isn't shared work: at most the list of somebody's uploads. */
const LONGEST_QUESTION = 300_000;

/** A class shares at the same time, and some of them try often. */
const mayShare = limitRate(60, HOUR_MS / 6);
/**
 * Sharing has to pass both limits, this one for a whole day and the one above for ten minutes.
 */
const mayShareToday = limitRate(400, 24 * HOUR_MS);
const mayReport = limitRate(60, HOUR_MS);
/**
 * Counted for a visitor and an item together, so using one often doesn't use up the others.
 */
const mayUse = limitRate(30, HOUR_MS);

/** One piece of work after the other is read, since it lies in memory meanwhile. */
const inTurn = oneByOne();

interface Community {
  readonly store: CommunityStore;
  /** Whoever has it looks after what is shared. */
  readonly key: string;
}
/** By their folders. */
const open = new Map<string, Community>();

const hashOf = (text: string) => createHash('sha256').update(text).digest('hex');
/**
 * timingSafeEqual throws when the lengths differ. The hashes are 64 characters for any input, so
 * texts of any length can be compared.
 */
const isSame = (a: string, b: string) => timingSafeEqual(Buffer.from(hashOf(a)), Buffer.from(hashOf(b)));

/** Made at the first start. */
async function reviewKey(folder: string): Promise<string> {
  const file = join(folder, KEY_FILE);
  // Trimmed, since the file ends in a line break. A file that is missing or blank leads to a new
  // key.
  const known = (await readFile(file, 'utf8').catch(() => '')).trim();
  if (known) return known;
  const key = randomBytes(24).toString('base64url');
  // Only the account that runs the server may read the file it creates.
  await writeFile(file, `${key}\n`, { mode: 0o600 });
  return key;
}

/**
 * Names the fields that may go out. A field added to Item stays inside until it is added here, as
 * the token's hash and the reporters' hashes do.
 */
function told({ at, author, desc, id, kind, meta, parts, size, tags, title, uses }: Item) {
  return { id, kind, title, desc, tags, author, at, uses, size, parts, meta };
}

const gone = () => refusal('gone', 404);
const notAllowed = () => refusal('not allowed', 403);

function list({ store }: Community, asked: URLSearchParams): Response {
  const kinds = (asked.get('kind') || asked.get('kinds') || '').split(',').filter(Boolean);
  const words = (asked.get('q') ?? '').slice(0, 200).toLowerCase().split(/\s+/).filter(Boolean);
  // Turns whatever was asked into a page that exists as a number: "2.7" becomes 2, while "-3" and
  // "abc" become 0.
  const page = Math.max(0, Math.floor(Number(asked.get('page')) || 0));
  const sort = asked.get('sort') === 'new' ? 'new' : 'top';
  const { items, more } = store.find({ kinds: new Set(kinds), words, sort, page });
  // The counts cover everything on show, not just what this search found.
  return json({ items: items.map(told), more, counts: store.counts });
}

async function sendPart(
  store: CommunityStore,
  item: Item,
  part: PartName,
  request: Request,
): Promise<Response> {
  const found = await fileOnDisk(store.file(item.id, part));
  if (!found) return gone();
  const answer = sendFile(found, request);
  const type = part === 'file' ? item.type : part === 'thumb' ? 'image/jpeg' : 'audio/mpeg';
  const isShown = /^(?:image|audio)\//.test(type);
  // encodeURIComponent leaves quotes and brackets as they are, but this form of the header doesn't
  // allow them, so escape() turns "(" into %28.
  const name = encodeURIComponent(`${item.title}.${item.ending}`).replace(/['()]/g, escape);
  answer.headers.set('Content-Type', type);
  answer.headers.set('Content-Disposition', `${isShown ? 'inline' : 'attachment'}; filename*=UTF-8''${name}`);
  return answer;
}

/**
 * The body first arrives in a file, then readForm checks it in another thread, and only then is
 * room taken and the item stored. Each stage can end in a refusal with its own code.
 */
async function share(
  request: Request,
  { store }: Community,
  { folder, space, visitor }: ServiceContext,
): Promise<Response> {
  const type = request.headers.get('Content-Type') ?? '';
  const read = await arrived(request, { folder, space }, async ({ file }) => {
    // Only now, since what never comes must not count for others behind the same address.
    if (!mayShare(visitor)) return refusal('slow', 429);
    if (!mayShareToday(visitor)) return refusal('daily', 429);
    return inTurn(() => inThread('readForm', [type, file]));
  });
  if (!read) return refusal('full', 507);
  if (read instanceof Response) return read;
  // A refusal that comes with a limit is about size, hence 413 with that limit. The rest are 400.
  if ('refused' in read) return refusal(read.refused, read.max ? 413 : 400, read.max ? { max: read.max } : {});
  const { about, files, work } = read;
  const size = Object.values(files).reduce((sum, { length }) => sum + length, 0);
  // Taken before writing, so uploads at the same time can't both count on the same room. If the
  // store fails, it is given back below.
  if (!space.take(size)) return refusal('full', 507);
  // Goes to the maker once, in the answer. Only its hash is stored, so it can't be told again
  // later.
  const token = newId();
  const item: Item = {
    ...{ id: newId().slice(0, 16), ...about, at: Date.now(), uses: 0, size: files.file.length, ...work },
    parts: (['thumb', 'preview'] as const).filter((part) => files[part]),
    ...{ token: hashOf(token), reports: [], isHidden: false, note: '' },
  };
  try {
    await store.add(item, files);
  } catch (error) {
    space.giveBack(size);
    throw error;
  }
  return json({ id: item.id, token });
}

const Token = v.object({ token: v.optional(v.string(), '') });
const Mine = v.object({ items: v.pipe(v.array(v.tuple([v.string(), v.string()])), v.maxLength(2000)) });
const Decision = v.object({
  id: v.string(),
  action: v.picklist(['approve', 'unpublish']),
  note: v.pipe(v.optional(v.string(), ''), v.maxLength(200)),
});
/**
 * Whole numbers from 0. For the queue, a body that doesn't fit counts as page 0.
 */
const Page = v.object({ page: v.pipe(v.optional(v.number(), 0), v.integer(), v.minValue(0)) });

/** How the uploads of one browser are doing. What isn't its own is as good as gone. */
function mine({ store }: Community, body: unknown): Response {
  const asked = v.safeParse(Mine, body);
  if (!asked.success) return refusal('bad', 400);
  const items = asked.output.items.map(([id, token]) => {
    const item = store.get(id);
    // Covers both cases: an unknown id gives undefined, which no hash equals.
    if (item?.token !== hashOf(token)) return { id, status: 'gone', uses: 0, note: '' };
    return {
      id,
      status: item.isHidden ? 'pending' : 'live',
      uses: item.uses,
      note: item.isHidden ? item.note : '',
    };
  });
  return json({ items });
}

async function report({ key, store }: Community, item: Item, visitor: string): Promise<Response> {
  if (!mayReport(visitor)) return refusal('slow', 429);
  // The key is mixed in, so the record doesn't hold the address and a list of hashed addresses
  // wouldn't reveal it. A new key would let the same visitors count again.
  const from = hashOf(key + visitor);
  if (!item.reports.includes(from)) {
    const reports = [...item.reports, from];
    // Something already hidden stays so, whatever the number of reports.
    const isHidden = item.isHidden || reports.length >= REPORTS;
    await store.change(item, { reports, isHidden, note: 'Reported as inappropriate or not theirs' });
  }
  return json({});
}

/**
 * Callers have to check the key first, as answer() does. Nothing in here asks for it.
 */
async function moderate(
  { store }: Community,
  operation: string,
  body: unknown,
  { space }: ServiceContext,
): Promise<Response> {
  if (operation === 'waiting') return json({ n: store.hidden().length });
  if (operation === 'queue') {
    const { page } = v.parse(v.fallback(Page, { page: 0 }), body);
    const shown = (item: Item) => ({ ...told(item), reports: item.reports.length, note: item.note });
    return json({
      pending: store.hidden().map(shown),
      live: store.shown(page * REVIEWED_AT_ONCE, REVIEWED_AT_ONCE).map(shown),
      used: space.used,
      max: diskSpace(),
    });
  }
  const decision = v.safeParse(Decision, body);
  if (operation !== 'decide' || !decision.success) return refusal('bad', 400);
  const { action, id, note } = decision.output;
  const item = store.get(id);
  if (!item) return gone();
  // Approving clears the reports, so it takes three new ones to hide the item again. The same
  // visitors may then report it once more.
  if (action === 'approve') await store.change(item, { isHidden: false, reports: [], note: '' });
  else
    await store.change(item, { isHidden: true, note: note || 'Hidden by the people who look after this site' });
  return json({});
}

/**
 * Reads first and POSTs after. The order of the checks matters: "submit" goes before the body is
 * read as JSON, and "delete" before hidden items count as gone.
 */
async function answer(request: Request, community: Community, context: ServiceContext): Promise<Response> {
  const { pathname, searchParams } = new URL(request.url);
  // "file/abc/thumb" gives all three. For "admin/queue" the second part is no id but the operation
  // for moderate().
  const [operation = '', id = '', part = ''] = pathname.slice(PATH.length).split('/');
  const { key, store } = community;
  const mayModerate = isSame(request.headers.get('X-Community-Key') ?? '', key);
  const known = store.get(id);
  // For everybody without the key a hidden item is the same as none. "known" keeps it for the
  // maker, who may still delete it.
  const item = known && (!known.isHidden || mayModerate) ? known : null;

  if (request.method !== 'POST') {
    if (operation === 'list') return list(community, searchParams);
    if (operation === 'item') return item ? json(told(item)) : gone();
    if (operation !== 'file' || !item) return gone();
    if (part !== '' && part !== 'thumb' && part !== 'preview') return gone();
    return sendPart(store, item, part || 'file', request);
  }
  if (operation === 'submit') return share(request, community, context);
  // Forms have left by now, so this smaller limit holds for the JSON questions alone.
  if (Number(request.headers.get('Content-Length')) > LONGEST_QUESTION) return refusal('bad', 413);
  const body = await readJson(request);
  if (operation === 'mine') return mine(community, body);
  if (operation === 'admin') return mayModerate ? moderate(community, id, body, context) : notAllowed();
  if (operation === 'delete') {
    const given = v.safeParse(Token, body);
    const isMaker = known && given.success && isSame(hashOf(given.output.token), known.token);
    // An unknown id and a wrong token get the same refusal.
    if (!known || !(isMaker || mayModerate)) return notAllowed();
    await store.remove(known);
    context.space.giveBack(known.size);
    return json({});
  }
  if (!item) return gone();
  if (operation === 'report') return report(community, item, context.visitor);
  if (operation !== 'use') return gone();
  // Beyond the limit the use isn't counted, but the answer is the same, since the visitor has the
  // file anyway.
  if (mayUse(`${context.visitor} ${id}`)) await store.use(item);
  return json({});
}

export const community: Service = {
  path: '/api/community',
  limit: LARGEST_FORM,
  async start({ folder }) {
    // The store comes first, because opening it makes the folder that the key is written into.
    open.set(folder, { store: await CommunityStore.in(folder), key: await reviewKey(folder) });
  },
  answer(request, context) {
    const found = open.get(context.folder);
    return found ? answer(request, found, context) : refusal('server', 503);
  },
  async end({ folder }) {
    // Waits for the changes still in the queue, such as counted uses, before the store is let go.
    await open.get(folder)?.store.settle();
    open.delete(folder);
  },
};
