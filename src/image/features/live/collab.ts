/** Who edits the open design together, and what this page knows of them. */
import * as v from 'valibot';
import {
  colour,
  type DesignDocument,
  type DesignPage,
  imSyncPage,
  newId,
  openDesign,
  plainId,
  rewriteSteps,
  someNumber,
} from '../../core';
import type { SharedCopy } from './shared-copy';

const LONGEST_NAME = 30;
export const LONGEST_COMMENT = 1000;
const COLOURS = ['#f97316', '#22c55e', '#3b82f6', '#ec4899', '#a855f7', '#14b8a6', '#eab308', '#ef4444'];

const name = v.fallback(
  v.pipe(
    v.string(),
    v.transform((text) => text.slice(0, LONGEST_NAME)),
  ),
  '',
);
const ownColour = v.fallback(colour, '#f59e0b');

/** A page of the shared design: the number it has for whoever tells of it, and its id, which stays. */
const somePage = {
  page: v.fallback(v.number(), 0),
  pageId: v.fallback(v.optional(plainId), undefined),
};

export const Greeting = v.object({ id: plainId, name, color: ownColour });
export const Cursor = v.object({
  ...Greeting.entries,
  x: someNumber,
  y: someNumber,
  sel: v.fallback(v.array(v.string()), []),
  ...somePage,
});

type Identity = v.InferOutput<typeof Greeting>;
/** What its last messages said, and when that was. */
export type Peer = Identity & Partial<v.InferOutput<typeof Cursor>> & { seen: number };

export const Comment = v.object({
  id: plainId,
  /** On the page, in its pixels. */
  x: someNumber,
  y: someNumber,
  ...somePage,
  text: v.pipe(v.string(), v.maxLength(LONGEST_COMMENT)),
  name,
  color: ownColour,
  /** Milliseconds since 1970. */
  made: v.fallback(v.number(), 0),
  done: v.optional(v.boolean()),
  /** Only in the message that takes it away. */
  del: v.optional(v.boolean()),
});
export type DesignComment = v.InferOutput<typeof Comment>;

export interface CollabState {
  ws: WebSocket | null;
  /** The room that it belongs to. */
  code: string | null;
  /** The design as the room and this page have it. */
  copy: SharedCopy | null;
  /** The files that the room has. */
  sent: Set<string>;
  /** Those for which it has no space. They are tried again when the design is opened anew. */
  refused: Set<string>;
  peers: Map<string, Peer>;
  comments: DesignComment[];
  /** Comments that the room hasn't heard of. */
  unsent: Map<string, DesignComment>;
  me: Identity | null;
  timer: ReturnType<typeof setInterval> | undefined;
  /** Attempts since the last connection that stood. */
  retry: number;
  /** The room's design hasn't come yet. */
  joining: boolean;
}

export const IMC: CollabState = {
  ws: null,
  code: null,
  copy: null,
  sent: new Set(),
  refused: new Set(),
  peers: new Map(),
  comments: [],
  unsent: new Map(),
  me: null,
  timer: undefined,
  retry: 0,
  joining: false,
};

const NAME = 'velmoran.name';

function storedName(): string {
  try {
    return localStorage.getItem(NAME) ?? '';
  } catch {
    return '';
  }
}

/** Lasts as long as the page. */
export function collabIdentity(): Identity {
  IMC.me ??= {
    id: Math.random().toString(36).slice(2, 10).padEnd(8, '0'),
    name: storedName() || `Guest ${100 + Math.floor(Math.random() * 900)}`,
    color: COLOURS[Math.floor(Math.random() * COLOURS.length)]!,
  };
  return IMC.me;
}

/** An emptied field keeps the old name. */
export function renameMe(text: string): void {
  const chosen = text.trim().slice(0, LONGEST_NAME);
  if (!chosen) return;
  collabIdentity().name = chosen;
  try {
    localStorage.setItem(NAME, chosen);
  } catch {
    // It lasts as long as the page.
  }
}

export const isLive = () => IMC.ws?.readyState === WebSocket.OPEN && !IMC.joining;

export function sendCollab(message: object): void {
  if (IMC.ws?.readyState === WebSocket.OPEN) IMC.ws.send(JSON.stringify(message));
}

const HERE_MS = 30_000;
/** Who has been heard of lately. */
export const peersHere = (within = HERE_MS) =>
  [...IMC.peers.values()].filter(({ seen }) => Date.now() - seen <= within);

/** The connection has gone. The first attempt to get one doesn't count. */
export const isCutOff = () => !isLive() && IMC.retry > 0;
export const NO_CONNECTION = 'No connection right now. Your changes are kept here, and shared once it is back.';

/** Two people of one colour can't be told apart: the one with the greater id takes another, as long as there is one. */
export function differFrom(other: Identity): void {
  const me = collabIdentity();
  if (me.color !== other.color || me.id < other.id) return;
  const taken = new Set(peersHere().map(({ color }) => color));
  me.color = COLOURS.find((one) => !taken.has(one)) ?? me.color;
}

/** The page that is looked at, as messages name it. */
export function openPage() {
  const { cur = 0, pages } = openDesign() ?? {};
  return { page: cur, pageId: pages?.[cur]?.id };
}

interface OnPage {
  readonly page?: number | undefined;
  readonly pageId?: string | undefined;
}

/** Where the page of a comment or a cursor stands by now; -1 when it has been deleted. */
export function pageOf({ page = 0, pageId }: OnPage): number {
  // Older ones have nothing but the number.
  return pageId ? (openDesign()?.pages ?? []).findIndex(({ id }) => id === pageId) : page;
}

export const isOnOpenPage = (one: OnPage) => pageOf(one) === openPage().page;

/** Pages without an id get that of the known page whose layers they have; where no page has one, also by their place. */
function nameAs({ pages = [], cur = 0, layers: shown }: DesignDocument, known: readonly DesignPage[]): void {
  const idOf = new Map(known.flatMap(({ id, layers }) => layers.map((layer) => [layer.id, id])));
  const taken = new Set(pages.map(({ id }) => id));
  // Among others that have one, it may be new, in the place of one that has just been deleted.
  const places = pages.every(({ id }) => !id) ? known : [];
  const name = (page: DesignPage, ids: readonly (string | undefined)[]) => {
    page.id ??= ids.find((id) => id && !taken.has(id));
    taken.add(page.id);
  };
  for (const [i, page] of pages.entries()) {
    const layers = i === cur ? shown : page.layers;
    name(
      page,
      layers.map(({ id }) => idOf.get(id)),
    );
  }
  for (const [i, page] of pages.entries()) name(page, [places[i]?.id, newId('p')]);
}

/**
 * Gives the pages ids by which edits find them, in the steps that can be undone, too. Older versions may have none: they
 * take the place of the pages that they were.
 */
export function namePages(): void {
  const doc = openDesign();
  imSyncPage(doc);
  if (!doc?.pages || doc.pages.every(({ id }) => id)) return;
  nameAs(doc, IMC.copy?.shown.pages ?? []);
  rewriteSteps((old) => nameAs(old, doc.pages!));
}
