/** The community's service, and what this browser remembers of it. */
import * as v from 'valibot';
import {
  Failure,
  isUnreachable,
  readPlainSetting,
  readSetting,
  writePlainSetting,
  writeSetting,
} from '../../base';
import { KINDS, type Kind, sizeText } from './kinds';

const PATH = '/api/community/';
const ADMIN = 'wzcm.admin';

/**
 * A missing, negative or non-numeric value counts as 0 and doesn't spoil the item.
 */
const amount = v.fallback(v.pipe(v.number(), v.minValue(0)), 0);
/**
 * Stays undefined where it can't be read, so that an unknown length or width isn't taken for a
 * real 0.
 */
const size = v.fallback(v.optional(v.pipe(v.number(), v.minValue(0))), undefined);
const words = v.fallback(v.string(), '');

/** One shared item. What the service says of it came from a stranger. */
const Item = v.object({
  id: v.pipe(v.string(), v.regex(/^[a-z0-9]+$/)),
  kind: v.picklist(KINDS),
  title: words,
  desc: words,
  tags: v.fallback(v.array(v.string()), []),
  author: words,
  at: amount,
  uses: amount,
  size: amount,
  parts: v.fallback(v.array(v.string()), []),
  meta: v.fallback(
    v.object({
      dur: size,
      bpm: size,
      w: size,
      h: size,
      parts: size,
      look: v.fallback(v.optional(v.picklist(['cube', 'grade'])), undefined),
    }),
    {},
  ),
  /** For those who look after the community. */
  note: words,
  reports: amount,
});
export type CommunityItem = v.InferOutput<typeof Item>;

/** One that can't be read hides none of the others. */
export const readItems = (raw: unknown): CommunityItem[] =>
  (Array.isArray(raw) ? raw : []).flatMap((one) => {
    // Only a bad id or an unknown kind can fail here; the other fields fall back. The id's pattern
    // lets it go into addresses and selectors without escaping.
    const read = v.safeParse(Item, one);
    return read.success ? [read.output] : [];
  });

/** The service has said no. */
export class Refused extends Error {
  /**
   * `code` is the service's short word for the reason, `data` its whole answer, from which
   * refusalText() takes the limit.
   */
  constructor(
    readonly code: string,
    readonly data: Record<string, unknown> = {},
  ) {
    super(code);
  }
}

const OTHER = 'Something went wrong. Try again.';
const UNREACHABLE = 'That didn’t go through. Check your connection and try again.';
/** A map, since the codes come from outside. */
const ERR: ReadonlyMap<string, string> = new Map([
  ['words', 'Please keep it friendly: no swearing or rude words.'],
  ['topic', 'Please leave out politics and religion.'],
  ['links', 'Links aren’t allowed.'],
  ['contact', 'Please don’t add contact details.'],
  ['title', 'Give it a title of 2 characters or more.'],
  ['licence', 'Tick the box to confirm you may share it.'],
  ['type', 'That file type isn’t supported.'],
  ['content', 'That file couldn’t be read.'],
  ['daily', 'You’ve shared a lot today. Try again tomorrow.'],
  ['full', 'The library is full right now. Try again later.'],
  ['slow', 'Slow down a little and try again in a minute.'],
  ['name', 'Pick another name.'],
  ['thumb', 'Couldn’t make the preview picture. Try again.'],
  ['preview', 'Couldn’t make the preview sound. Try again.'],
  ['kind', 'That can’t be shared here.'],
  ['file', 'Pick something to share first.'],
]);

/**
 * Turns whatever was caught into a sentence for people. The codes themselves are not shown.
 */
export function refusalText(error: unknown): string {
  if (isUnreachable(error)) return UNREACHABLE;
  if (!(error instanceof Refused)) return OTHER;
  const { max } = error.data;
  // Needs a number from the answer, so it isn't in the map: a `max` of 8000000 reads "8.0 MB".
  // Without one, the general sentence is used.
  if (error.code === 'size' && typeof max === 'number') {
    return `That’s too big. The limit is ${sizeText(max)}.`;
  }
  return ERR.get(error.code) ?? OTHER;
}

/** Who has it looks after what is shared. */
export const adminKey = {
  get: () => readPlainSetting(ADMIN),
  set: (key: string) => writePlainSetting(ADMIN, key),
};

/**
 * Sends a GET without a body and a POST with one, adding the key if this browser has it. It fails
 * only when no response comes; a refusal is still a response, and the callers check it.
 */
async function ask(path: string, body?: object): Promise<Response> {
  const key = adminKey.get();
  // Forms go out as they are, without a content type: the browser must set it itself, with the
  // boundary between the parts.
  const isForm = body instanceof FormData;
  return fetch(PATH + path, {
    method: body ? 'POST' : 'GET',
    headers: {
      ...(key && { 'X-Community-Key': key }),
      ...(body && !isForm && { 'Content-Type': 'application/json' }),
    },
    ...(body && { body: isForm ? body : JSON.stringify(body) }),
  }).catch((error: unknown) => {
    // Gives a failed fetch a type of its own, apart from a Refused, so that the two can be told
    // differently.
    throw new Failure('network', { cause: error });
  });
}

/**
 * Gives the answer's object, or throws Refused with its code and data.
 */
export async function api(path: string, body?: object): Promise<Record<string, unknown>> {
  const response = await ask(path, body);
  // An answer that isn't JSON, such as a proxy's error page, becomes an empty object, and the
  // status below decides.
  const read: unknown = await response.json().catch(() => null);
  const answer = typeof read === 'object' && read !== null ? (read as Record<string, unknown>) : {};
  if (response.ok) return answer;
  const { error } = answer;
  // "server" has no sentence of its own in ERR, so people read the general one.
  throw new Refused(typeof error === 'string' ? error : 'server', answer);
}

/** A part of an item, with the key of those who may see hidden ones. */
export async function fetchFile({ id }: CommunityItem, part = ''): Promise<Blob> {
  // An empty part adds no slash: "file/ab1" is the item itself, "file/ab1/thumb" its small
  // picture.
  const response = await ask(`file/${id}${part && `/${part}`}`);
  if (!response.ok) throw new Refused('gone');
  return response.blob();
}

export async function fetchItem(id: string): Promise<CommunityItem> {
  // Goes through the same check as a list. An item that can't be read is treated like one that is
  // gone.
  const [item] = readItems([await api(`item/${id}`)]);
  if (!item) throw new Refused('gone');
  return item;
}

/**
 * Kinds that have something to look at; the others are known by their icon.
 */
const SHOWN: ReadonlySet<Kind> = new Set(['design', 'image', 'look']);

/** Without a preview, lists show the picture itself; of very large ones, some would fill the memory. */
const MOST_PIXELS = 8_000_000;

/**
 * Null tells the caller to show an icon instead.
 */
export function thumbOf({ id, kind, meta, parts }: CommunityItem): string | null {
  if (!SHOWN.has(kind)) return null;
  if (parts.includes('thumb')) return `${PATH}file/${id}/thumb`;
  // 4000 × 3000 is 12 million pixels and gives null; 2000 × 1500 gives the picture itself. An
  // unknown size counts as 0 and so gives the picture too.
  return (meta.w ?? 0) * (meta.h ?? 0) > MOST_PIXELS ? null : `${PATH}file/${id}`;
}

/**
 * A sound is its own file. Beats and melodies can be heard only through a preview made when they
 * were shared, and other kinds give null.
 */
export function soundOf({ id, kind, parts }: CommunityItem): string | null {
  if (kind === 'sound') return `${PATH}file/${id}`;
  return (kind === 'beat' || kind === 'melody') && parts.includes('preview')
    ? `${PATH}file/${id}/preview`
    : null;
}

export const fileOf = ({ id }: CommunityItem) => `${PATH}file/${id}`;

// ---------------------------------------------------------------- What was shared from this browser

const Row = v.tuple([v.string(), v.string(), v.string(), v.picklist(KINDS), v.number()]);
/** Its token is the only right to delete an item, so no row ever goes by itself. */
export type OwnUpload = v.InferOutput<typeof Row>;

/**
 * Checks each row by itself, so one that is damaged doesn't take the rest of the list with it.
 */
export const readMine = (): OwnUpload[] =>
  readSetting('wzcm.mine', v.array(v.unknown()), []).flatMap((row) => (v.is(Row, row) ? [row] : []));

export function rememberUpload(upload: OwnUpload): void {
  // Newest first, which is the order readMine() gives back.
  writeSetting('wzcm.mine', [upload, ...readMine()]);
}

export function forgetUpload(id: string): void {
  // Reads the list afresh, so uploads remembered meanwhile, in another tab for example, are kept.
  writeSetting(
    'wzcm.mine',
    readMine().filter(([known]) => known !== id),
  );
}

export const readAuthor = () => readSetting('wzcm.author', v.string(), '');
export const writeAuthor = (name: string) => void writeSetting('wzcm.author', name);

const Status = v.object({ id: v.string(), status: v.string(), uses: amount, note: words });
export type UploadStatus = v.InferOutput<typeof Status>;
const ASKED_AT_ONCE = 1000;

/**
 * Gives what the service knows, by id. An upload it doesn't answer for, or answers unreadably, is
 * missing from the map, and callers must expect that.
 */
export async function uploadStatuses(rows: readonly OwnUpload[]): Promise<Map<string, UploadStatus>> {
  const known = new Map<string, UploadStatus>();
  // 2500 rows make three requests of 1000, 1000 and 500, one after another; no rows make none. If
  // one fails, the whole call fails.
  for (let at = 0; at < rows.length; at += ASKED_AT_ONCE) {
    // Only id and token are sent; the rest of the row stays in this browser.
    const items = rows.slice(at, at + ASKED_AT_ONCE).map(([id, token]) => [id, token]);
    const answer = await api('mine', { items });
    for (const one of Array.isArray(answer['items']) ? answer['items'] : []) {
      const read = v.safeParse(Status, one);
      if (read.success) known.set(read.output.id, read.output);
    }
  }
  return known;
}
