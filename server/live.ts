/**
 * Rooms in which several people edit one design. A room puts their edits in one order and keeps the design and its
 * comments; cursors and greetings it only passes on.
 */
import * as v from 'valibot';
import type { WebSocket } from 'ws';
import {
  mergeDesigns,
  packedDesign,
  type SharedDesign,
  sharedPart,
  unpackedDesign,
} from '../src/image/core/merge';
import type { DesignDocument } from '../src/image/core/types';
import { newId, type Records, recordsIn } from './records';
import { parseJson, refusal, type Service, type ServiceContext } from './service';
import { send, slowDown, watch } from './sockets';
import { HOUR_MS, limitRate } from './visitors';

const Id = v.pipe(v.string(), v.regex(/^[\w-]{1,80}$/));
const Layers = v.array(v.looseObject({ id: Id }));
const Doc = v.pipe(
  v.looseObject({
    layers: v.optional(Layers, []),
    pages: v.optional(v.array(v.looseObject({ id: v.optional(Id), layers: Layers })), []),
  }),
  v.transform((doc): SharedDesign => {
    const { layers, pages, ...fields } = doc as unknown as DesignDocument;
    const list = pages?.length ? pages : [{ layers, bg: fields.bg }];
    const named = list.map((page, i) => ({ ...page, id: page.id ?? `p${i}` }));
    const { layers: shown, bg } = named[0]!;
    return sharedPart({ ...fields, layers: shown, bg, pages: named, cur: 0 });
  }),
);
const Comment = v.looseObject({
  id: Id,
  text: v.pipe(v.string(), v.maxLength(1000)),
  del: v.optional(v.boolean()),
  page: v.optional(v.number()),
  pageId: v.optional(Id),
});
type Comment = v.InferOutput<typeof Comment>;
const Clashes = v.optional(v.pipe(v.array(v.pipe(v.string(), v.maxLength(300))), v.maxLength(10_000)), []);
const Edit = v.object({
  t: v.literal('doc'),
  /** Whole, or packed for those who have the version that it was made on. */
  doc: v.optional(Doc),
  edit: v.optional(v.looseObject({})),
  from: v.optional(v.string()),
  id: v.optional(Id),
  on: v.nullish(Id),
  clashes: Clashes,
});
const Message = v.variant('t', [
  Edit,
  v.object({ t: v.literal('comment'), c: Comment }),
  v.looseObject({ t: v.literal('hi') }),
  v.looseObject({ t: v.literal('cur') }),
]);
const Kept = v.object({
  doc: v.nullable(Doc),
  /** Its versions, newest first, with the fields in which somebody's work was overwritten unseen. */
  past: v.array(v.object({ id: Id, clashes: Clashes })),
  comments: v.array(Comment),
});
type Room = v.InferOutput<typeof Kept>;

const MOST_COMMENTS = 500;
/** Versions that edits may still be made on, and those of which the room knows that there were. */
const VERSIONS = 50;
/** Characters of the edits that made them: in memory, a design may take ten times as much as its text. */
const VERSIONS_TEXT = 50_000_000;
const PAST = 1000;

const MOST_PEOPLE = 50;
/** The code that tells a page to try again later. */
const IS_FULL = 1013;
/** Characters of a message that is no edit. */
const LONGEST_WORD = 20_000;
/** So long pointers wait for those of others, since each message costs every page some time. */
const GATHERED_MS = 50;
const LARGEST = 16_000_000;
/** New rooms: a class may have one for each pupil. */
const mayBegin = limitRate(300, HOUR_MS);

/** As pages take it: the page that is edited is each person's own affair. */
function written(design: SharedDesign): DesignDocument {
  const { layers, bg } = design.pages[0]!;
  return { ...design, pages: [...design.pages], cur: 0, layers, bg };
}

/** The same for the way: each layer stands there once. */
const sent = (design: SharedDesign) => ({ ...written(design), layers: [] });

/** A room without its sockets. */
export class SharedRoom {
  private readonly versions = new Map<string, { design: SharedDesign; text: number }>();

  constructor(readonly room: Room = { doc: null, past: [], comments: [] }) {
    if (room.doc) this.versions.set(this.newest, { design: room.doc, text: JSON.stringify(room.doc).length });
    room.comments = room.comments.map(this.placed);
  }

  /** Comments of earlier times know only their page's number, which changes when others are moved or deleted. */
  private readonly placed = (comment: Comment): Comment => {
    const pageId = comment.pageId ?? this.room.doc?.pages[comment.page ?? 0]?.id;
    return pageId ? { ...comment, pageId } : comment;
  };

  private get newest(): string {
    return this.room.past[0]?.id ?? '';
  }

  /** What somebody who comes in hears first. */
  hello() {
    const { doc, past, comments } = this.room;
    return { t: 'hello', comments, past, ...(doc ? { doc: sent(doc) } : {}) };
  }

  /**
   * Puts an edit, of so many characters, on top of what there is. None when it was made on something that the room has
   * long forgotten.
   */
  edit(message: v.InferOutput<typeof Edit>, text = JSON.stringify(message).length) {
    const { doc, edit, from, id = newId(), on, clashes } = message;
    const { room } = this;
    const before = room.doc;
    // Whoever names no version has taken over the last one.
    const base = on === undefined ? this.newest : on;
    const isNext = base === this.newest || !before;
    const origin = this.versions.get(base ?? '')?.design;
    if (!isNext && !origin) return null;
    const design = edit && origin ? v.parse(Doc, unpackedDesign(edit, origin)) : doc;
    if (!design) return null;
    const merged = isNext ? { design, clashes: [] } : mergeDesigns(origin!, design, before!, 'mine');
    // What stayed as it was is the same object, so that it needn't be told.
    const newest = before ? sharedPart(written(merged.design), before) : merged.design;
    const told = { t: 'doc', from, id, on: base, clashes: [...clashes, ...merged.clashes] };
    room.doc = newest;
    room.past = [{ id, clashes: told.clashes }, ...room.past].slice(0, PAST);
    this.versions.set(id, { design: newest, text });
    this.forgetOldest();
    const toAll = { ...told, edit: before ? packedDesign(newest, before) : newest };
    return { toAll, toSender: isNext ? told : toAll, whole: () => ({ ...told, doc: sent(newest) }) };
  }

  private forgetOldest(): void {
    let text = 0;
    for (const version of this.versions.values()) text += version.text;
    for (const [id, version] of this.versions) {
      const { size } = this.versions;
      if (size === 1 || (size <= VERSIONS && text <= VERSIONS_TEXT)) return;
      this.versions.delete(id);
      text -= version.text;
    }
  }

  comment(comment: Comment): void {
    const others = this.room.comments.filter(({ id }) => id !== comment.id);
    this.room.comments = (comment.del ? others : [...others, this.placed(comment)]).slice(-MOST_COMMENTS);
  }
}

const CODE = /^[a-z0-9]{20,40}$/;
const SAVED_AFTER_MS = 300;

/** What a page understands. Older ones get whole designs, or each pointer by itself. */
interface Takes {
  readonly packed: boolean;
  readonly gathered: boolean;
}

class OpenRoom extends SharedRoom {
  private readonly sockets = new Map<WebSocket, Takes>();
  /** The newest of each page, on their way to those who take them together. */
  private readonly pointers = new Map<WebSocket, string>();
  private pointerTimer: ReturnType<typeof setTimeout> | undefined;
  private timer: ReturnType<typeof setTimeout> | undefined;
  private saving: Promise<void> = Promise.resolve();

  constructor(
    private readonly code: string,
    private readonly kept: Records<Room>,
    private readonly disk: ServiceContext['space'],
    room: Room | null,
    private readonly left: () => void,
  ) {
    super(room ?? undefined);
  }

  enter(socket: WebSocket, takes: Takes): void {
    if (this.sockets.size >= MOST_PEOPLE) {
      socket.close(IS_FULL);
      return;
    }
    slowDown(socket);
    watch(socket);
    this.sockets.set(socket, takes);
    socket.on('message', (data) => {
      try {
        this.hear(socket, String(data));
      } catch (error) {
        // What one page sends must not end the server for all.
        console.warn(`A message in a room could not be read: ${error}`);
      }
    });
    socket.on('close', () => {
      this.sockets.delete(socket);
      if (this.sockets.size > 0) return;
      const saving = this.settle();
      void saving.then(() => {
        // Somebody may have come back for a moment, and left more to save.
        if (this.sockets.size === 0 && saving === this.saving) this.left();
      });
    });
    send(socket, JSON.stringify(this.hello()));
  }

  private hear(from: WebSocket, text: string): void {
    const read = v.safeParse(Message, parseJson(text));
    if (!read.success) return;
    const message = read.output;
    // Cursors and greetings aren't kept.
    if ((message.t === 'doc' || message.t === 'comment') && !this.disk.take(text.length)) {
      from.close(IS_FULL);
      return;
    }
    if (message.t === 'doc') {
      const told = this.edit(message, text.length);
      send(from, JSON.stringify(told?.toSender ?? this.hello()));
      if (!told) return;
      const packed = JSON.stringify(told.toAll);
      const isAnyPlain = [...this.sockets.values()].some((takes) => !takes.packed);
      this.tell(from, packed, isAnyPlain ? JSON.stringify(told.whole()) : packed);
    } else {
      if (text.length > LONGEST_WORD) return;
      if (message.t === 'comment') {
        this.comment(message.c);
        // So its author knows that it has arrived.
        send(from, text);
      }
      if (message.t === 'cur') this.point(from, text);
      else this.tell(from, text);
    }
    if (message.t === 'hi' || message.t === 'cur') return;
    this.timer ??= setTimeout(() => void this.save(), SAVED_AFTER_MS);
  }

  private tell(from: WebSocket, packed: string, whole = packed): void {
    for (const [socket, takes] of this.sockets) {
      if (socket !== from) send(socket, takes.packed ? packed : whole);
    }
  }

  private point(from: WebSocket, text: string): void {
    for (const [socket, { gathered }] of this.sockets) if (socket !== from && !gathered) send(socket, text);
    this.pointers.set(from, text);
    this.pointerTimer ??= setTimeout(() => this.tellPointers(), GATHERED_MS);
  }

  private tellPointers(): void {
    this.pointerTimer = undefined;
    for (const [socket, { gathered }] of this.sockets) {
      const others = [...this.pointers].flatMap(([from, text]) => (from === socket ? [] : text));
      if (gathered && others.length > 0) send(socket, `{"t":"curs","all":[${others.join()}]}`);
    }
    this.pointers.clear();
  }

  /** Completes when everything that was confirmed is on the disk. */
  settle(): Promise<void> {
    return this.timer ? this.save() : this.saving;
  }

  private save(): Promise<void> {
    clearTimeout(this.timer);
    this.timer = undefined;
    this.saving = this.saving.then(() => this.kept.put(this.code, this.room)).catch(console.error);
    return this.saving;
  }
}

const open = new Map<string, Promise<OpenRoom | null>>();

/** `null` for a new one, when this visitor has begun too many. */
async function openRoom(code: string, { folder, space, visitor }: ServiceContext): Promise<OpenRoom | null> {
  const kept = recordsIn(folder, Kept);
  const room = await kept.get(code);
  if (!room && !mayBegin(visitor)) return null;
  return new OpenRoom(code, kept, space, room, () => open.delete(folder + code));
}

export const live: Service = {
  path: '/api/live',
  limit: LARGEST,
  answer: () => new Response(null, { status: 426 }),
  async connect(request, context) {
    const { pathname, searchParams } = new URL(request.url);
    const code = pathname.split('/')[3] ?? '';
    if (!CODE.test(code)) return new Response(null, { status: 400 });
    const key = context.folder + code;
    const opening = open.get(key) ?? openRoom(code, context);
    open.set(key, opening);
    const forget = () => open.delete(key);
    opening.catch(forget);
    const room = await opening;
    if (!room) {
      forget();
      return refusal('slow', 429);
    }
    const takes = { packed: searchParams.has('packed'), gathered: searchParams.has('gathered') };
    return (socket) => room.enter(socket, takes);
  },
  async end() {
    await Promise.allSettled([...open.values()].map(async (room) => (await room)?.settle()));
  },
};
