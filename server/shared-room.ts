/**
 * A design that several people edit, without those people: it puts their edits in one order, and knows the versions that
 * an edit may have been made on.
 */
import * as v from 'valibot';
import {
  type Merged,
  mergeDesigns,
  packedDesign,
  type SharedDesign,
  sharedPart,
  unpackedDesign,
} from '../src/image/core/merge';
import type { DesignDocument } from '../src/image/core/types';
import { newId } from './records';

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
/** Edits that never arrived, and whose work is in this one: pages ask for them when they come back. */
const Has = v.optional(v.pipe(v.array(Id), v.maxLength(100)));
const Edit = v.object({
  t: v.literal('doc'),
  /** Whole, or packed for those who have the version that it was made on. */
  doc: v.optional(Doc),
  edit: v.optional(v.looseObject({})),
  from: v.optional(v.string()),
  id: v.optional(Id),
  on: v.nullish(Id),
  clashes: Clashes,
  has: Has,
});
export const RoomMessage = v.variant('t', [
  Edit,
  v.object({ t: v.literal('comment'), c: Comment }),
  v.looseObject({ t: v.literal('hi') }),
  v.looseObject({ t: v.literal('cur') }),
]);
export const KeptRoom = v.object({
  doc: v.nullable(Doc),
  /** Its versions, newest first, with the fields in which somebody's work was overwritten unseen. */
  past: v.array(v.object({ id: Id, clashes: Clashes, has: Has })),
  comments: v.array(Comment),
});
export type KeptRoom = v.InferOutput<typeof KeptRoom>;

const MOST_COMMENTS = 500;
/** Versions that edits may still be made on, and those of which the room knows that there were. */
const VERSIONS = 50;
/** The weight of the edits that made them. */
const VERSIONS_WEIGHT = 50_000_000;
const PAST = 1000;
/** Versions that an edit is put together with one by one. */
const MOST_STEPS = 20;

/** In characters: a record without much in it takes as much memory as so many of them. */
const RECORD_WEIGHT = 15;
/** Bytes of memory for each character, at most. */
export const WEIGHT_BYTES = 4;

/** What a design takes in memory, by its text. */
export function weightOf(text: string): number {
  let weight = text.length;
  for (const start of ['{', '[']) {
    for (let at = text.indexOf(start); at >= 0; at = text.indexOf(start, at + 1)) weight += RECORD_WEIGHT;
  }
  return weight;
}

/** As pages take it: the page that is edited is each person's own affair. */
function written(design: SharedDesign): DesignDocument {
  const { layers, bg } = design.pages[0]!;
  return { ...design, pages: [...design.pages], cur: 0, layers, bg };
}

/** The same for the way: each layer stands there once. */
const sent = (design: SharedDesign) => ({ ...written(design), layers: [] });

export class SharedRoom {
  /** The oldest first. What one has in common with the next lies in memory once. */
  private readonly versions = new Map<string, { design: SharedDesign; weight: number }>();
  /** Of the design with all its comments, as it was stored last. */
  protected storedWeight = 0;

  constructor(readonly room: KeptRoom = { doc: null, past: [], comments: [] }) {
    if (room.doc) {
      this.storedWeight = weightOf(JSON.stringify(room.doc));
      this.versions.set(this.newest, { design: room.doc, weight: this.storedWeight });
    }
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

  /** What it takes in memory. The newest version is what is stored, or will be in a moment. */
  get weight(): number {
    let weight = 0;
    let newest = 0;
    for (const version of this.versions.values()) {
      weight += newest;
      newest = version.weight;
    }
    return weight + Math.max(newest, this.storedWeight);
  }

  /** What somebody who comes in hears first. */
  hello() {
    const { doc, past, comments } = this.room;
    return { t: 'hello', comments, past, ...(doc ? { doc: sent(doc) } : {}) };
  }

  /**
   * Puts an edit, of so much weight, on top of what there is. None when it was made on something that the room has long
   * forgotten: whoever made it puts it together with the newest then.
   */
  edit(message: v.InferOutput<typeof Edit>, weight = weightOf(JSON.stringify(message))) {
    const { doc, edit, from, id = newId(), on, clashes, has } = message;
    const { room } = this;
    const before = room.doc;
    // Whoever names no version has taken over the last one.
    const base = on === undefined ? this.newest : on;
    const isNext = base === this.newest || !before;
    const origin = this.versions.get(base ?? '')?.design;
    if (!isNext && !origin) return null;
    const design = edit && origin ? v.parse(Doc, unpackedDesign(edit, origin)) : doc;
    if (!design) return null;
    const merged = isNext ? { design, clashes: [] } : this.onTop(base ?? '', design);
    // What stayed as it was is the same object, so that it needn't be told.
    const newest = sharedPart(written(merged.design), before ?? undefined);
    const told = { t: 'doc', from, id, on: base, clashes: [...clashes, ...merged.clashes] };
    room.doc = newest;
    room.past = [{ id, clashes: told.clashes, ...(has?.length && { has }) }, ...room.past].slice(0, PAST);
    this.versions.set(id, { design: newest, weight });
    this.forgetOldest();
    const toAll = { ...told, edit: before ? packedDesign(newest, before) : newest };
    return { toAll, toSender: isNext ? told : toAll, whole: () => ({ ...told, doc: sent(newest) }) };
  }

  /**
   * An edit on top of the versions since the one that it was made on. It is put together with one after the other, as its
   * page does it with what it hears of them: both come to the same, in which the page finds what it has gone on with.
   */
  private onTop(base: string, design: SharedDesign): Pick<Merged, 'design' | 'clashes'> {
    const versions = [...this.versions];
    const [origin, ...since] = versions.slice(versions.findIndex(([id]) => id === base));
    // All other rooms wait meanwhile.
    const steps = since.length > MOST_STEPS ? since.slice(-1) : since;
    let before = origin![1].design;
    let merged = design;
    const clashes: string[] = [];
    for (const [, version] of steps) {
      const next = mergeDesigns(before, merged, version.design, 'mine');
      [before, merged] = [version.design, next.design];
      clashes.push(...next.clashes);
    }
    return { design: merged, clashes };
  }

  /** Keeps no more of its versions, and always the newest. */
  forgetOldest(most = VERSIONS, mostWeight = VERSIONS_WEIGHT): void {
    let weight = 0;
    for (const version of this.versions.values()) weight += version.weight;
    for (const [id, version] of this.versions) {
      const { size } = this.versions;
      if (size === 1 || (size <= most && weight <= mostWeight)) return;
      this.versions.delete(id);
      weight -= version.weight;
    }
  }

  comment(comment: Comment): void {
    const others = this.room.comments.filter(({ id }) => id !== comment.id);
    this.room.comments = (comment.del ? others : [...others, this.placed(comment)]).slice(-MOST_COMMENTS);
  }
}
