/**
 * Rooms in which several people edit one design. A room puts their edits in one order and keeps the design and its
 * comments; cursors and greetings it only passes on.
 */
import * as v from 'valibot';
import type { WebSocket } from 'ws';
import { mergeDesigns, type SharedDesign, sharedPart } from '../src/image/core/merge';
import type { DesignDocument } from '../src/image/core/types';
import { newId, type Records, recordsIn } from './records';
import type { Service } from './service';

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
});
const Clashes = v.optional(v.array(v.pipe(v.string(), v.maxLength(300))), []);
const Edit = v.object({
  t: v.literal('doc'),
  doc: Doc,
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
const PAST = 200;

/** As pages take it: the page that is edited is each person's own affair. */
const written = (design: SharedDesign) => ({ ...design, cur: 0, bg: design.pages[0]?.bg ?? null, layers: [] });

/** A room without its sockets. */
export class SharedRoom {
  private readonly versions = new Map<string, SharedDesign>();

  constructor(readonly room: Room = { doc: null, past: [], comments: [] }) {
    if (room.doc) this.versions.set(this.newest, room.doc);
  }

  private get newest(): string {
    return this.room.past[0]?.id ?? '';
  }

  /** What somebody who comes in hears first. */
  hello() {
    const { doc, past, comments } = this.room;
    return { t: 'hello', comments, past, ...(doc ? { doc: written(doc) } : {}) };
  }

  /** Puts an edit on top of what there is. None when it was made on something that the room has long forgotten. */
  edit({ doc, from, id = newId(), on, clashes }: v.InferOutput<typeof Edit>) {
    const { room } = this;
    // Whoever names no version has taken over the last one.
    const base = on === undefined ? this.newest : on;
    const isNext = base === this.newest || !room.doc;
    const origin = this.versions.get(base ?? '');
    if (!isNext && !origin) return null;
    const merged = isNext ? { design: doc, clashes: [] } : mergeDesigns(origin!, doc, room.doc!, 'mine');
    const told = { t: 'doc', from, id, on: base, clashes: [...clashes, ...merged.clashes] };
    room.doc = merged.design;
    room.past = [{ id, clashes: told.clashes }, ...room.past].slice(0, PAST);
    this.versions.set(id, merged.design);
    const [oldest] = this.versions.keys();
    if (this.versions.size > VERSIONS && oldest !== undefined) this.versions.delete(oldest);
    const toAll = { ...told, doc: written(merged.design) };
    return { toAll, toSender: isNext ? told : toAll };
  }

  comment(comment: v.InferOutput<typeof Comment>): void {
    const others = this.room.comments.filter(({ id }) => id !== comment.id);
    this.room.comments = (comment.del ? others : [...others, comment]).slice(-MOST_COMMENTS);
  }
}

const CODE = /^[a-z0-9]{20,40}$/;
const SAVED_AFTER_MS = 300;

class OpenRoom extends SharedRoom {
  private readonly sockets = new Set<WebSocket>();
  private timer: ReturnType<typeof setTimeout> | undefined;
  private saving: Promise<void> = Promise.resolve();

  constructor(
    private readonly code: string,
    private readonly kept: Records<Room>,
    room: Room | null,
    private readonly left: () => void,
  ) {
    super(room ?? undefined);
  }

  enter(socket: WebSocket): void {
    this.sockets.add(socket);
    socket.on('message', (data) => this.hear(socket, String(data)));
    socket.on('close', () => {
      this.sockets.delete(socket);
      if (this.sockets.size === 0) void this.save().then(() => this.sockets.size === 0 && this.left());
    });
    socket.send(JSON.stringify(this.hello()));
  }

  private hear(from: WebSocket, text: string): void {
    const read = v.safeParse(Message, parsed(text));
    if (!read.success) return;
    const message = read.output;
    if (message.t === 'doc') {
      const told = this.edit(message);
      from.send(JSON.stringify(told?.toSender ?? this.hello()));
      if (!told) return;
      this.tell(from, JSON.stringify(told.toAll));
    } else {
      if (message.t === 'comment') this.comment(message.c);
      this.tell(from, text);
    }
    if (message.t === 'hi' || message.t === 'cur') return;
    this.timer ??= setTimeout(() => void this.save(), SAVED_AFTER_MS);
  }

  private tell(from: WebSocket, text: string): void {
    for (const socket of this.sockets) if (socket !== from) socket.send(text);
  }

  private save(): Promise<void> {
    clearTimeout(this.timer);
    this.timer = undefined;
    this.saving = this.saving.then(() => this.kept.put(this.code, this.room)).catch(console.error);
    return this.saving;
  }
}

function parsed(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return null;
  }
}

const open = new Map<string, Promise<OpenRoom>>();

async function openRoom(folder: string, code: string): Promise<OpenRoom> {
  const kept = recordsIn(folder, Kept);
  return new OpenRoom(code, kept, await kept.get(code), () => open.delete(folder + code));
}

export const live: Service = {
  path: '/api/live',
  limit: 16_000_000,
  answer: () => new Response(null, { status: 426 }),
  async connect(request, { folder }) {
    const code = new URL(request.url).pathname.split('/')[3] ?? '';
    if (!CODE.test(code)) return new Response(null, { status: 400 });
    const key = folder + code;
    const opening = open.get(key) ?? openRoom(folder, code);
    open.set(key, opening);
    opening.catch(() => open.delete(key));
    const room = await opening;
    return (socket) => room.enter(socket);
  },
};
