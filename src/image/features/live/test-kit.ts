/** For tests: people who edit one design, each with the copy that their page has, and the room of the server between them. */
import type { SharedRoom } from '../../../../server/shared-room';
import { packedDesign, type SharedDesign, sharedPart, unpackedDesign } from '../../core';
import { type Origin, type PastVersion, SharedCopy } from './shared-copy';

type Fields = Record<string, unknown>;
export interface Layer extends Fields {
  id: string;
}
export interface Doc {
  name: string;
  w: number;
  h: number;
  v: 1;
  pages: { id: string; bg: string; layers: Layer[] }[];
}
/**
 * The first page's fields are spread over the document too, with `cur` 0, so a document needs at
 * least one page.
 */
export const shared = (doc: Doc, known?: SharedDesign) =>
  sharedPart({ ...doc, cur: 0, ...doc.pages[0]! } as unknown as Parameters<typeof sharedPart>[0], known);
/**
 * A deep clone, so that edits made straight in a person's `doc` can't change the designs that
 * `SharedCopy` keeps as bases for merging.
 */
export const copy = (design: SharedDesign) => structuredClone(design) as unknown as Doc;

/**
 * Layer ids join page and letter: page `p` has `pa`, `pb`, `pc` and `pstill`, page `q` has `qa`
 * and so on.
 */
export const START: Doc = {
  name: 'Flyer',
  w: 100,
  h: 100,
  v: 1,
  pages: ['p', 'q'].map((page) => ({
    id: page,
    bg: '#ffffff',
    layers: ['a', 'b', 'c', 'still'].map((id) => ({
      id: page + id,
      type: 'text',
      text: id,
      x: 1,
      y: 1,
      adj: {},
    })),
  })),
};

export interface Net {
  room: SharedRoom;
  /** By person: what is on its way to the room, and back. */
  up: string[][];
  down: string[][];
}

export class Person {
  copy: SharedCopy;
  doc: Doc;
  isIn = false;
  /** An open drag or text: what others do shows later. */
  isBusy = false;
  lost: SharedDesign[] = [];

  constructor(
    private readonly net: Net,
    private readonly me: number,
    start: Origin,
  ) {
    this.copy = new SharedCopy(start.design, start);
    this.doc = copy(start.design);
  }

  /**
   * Looks first: `catchUp` replaces `doc`, so edits not yet taken in would be gone. While busy,
   * `shown` stays behind `latest` and remains the base for the next look.
   */
  tick(): void {
    this.copy.look(shared(this.doc, this.copy.shown));
    if (!this.isBusy && this.copy.latest !== this.copy.shown) this.show(this.copy.catchUp());
    const next = this.isIn ? this.copy.next() : null;
    if (!next) return;
    const { design, ...about } = next;
    // Packed against the room's newest version known here, whose id goes along as `on`.
    const edit = packedDesign(design, this.copy.head!.design);
    this.net.up[this.me]!.push(JSON.stringify({ t: 'doc', edit, ...about }));
  }

  protected read(doc: Doc, known: SharedDesign): SharedDesign {
    return shared(doc, known);
  }

  protected show(design: SharedDesign): void {
    this.doc = copy(design);
  }

  hear(text: string): void {
    const { t, id, doc, edit, clashes, past } = JSON.parse(text) as {
      t: string;
      id: string;
      doc?: Doc;
      edit?: object;
      clashes: string[];
      past: PastVersion[];
    };
    this.copy.look(shared(this.doc, this.copy.shown));
    // Read before `join` or `receive` moves `head` on, since a packed edit builds on the version
    // before it.
    const known = this.copy.head!.design;
    const whole = edit ? (unpackedDesign(edit, known) as Doc) : doc;
    // With neither `doc` nor `edit` this is null, and `receive` falls back on the design in
    // flight.
    const design = whole ? this.read(whole, known) : null;
    if (t === 'hello') this.isIn = true;
    const lost = t === 'hello' ? this.copy.join(design, past) : this.copy.receive(id, design, clashes);
    if (lost) this.lost.push(lost.design);
    this.tick();
  }

  /** The page is closed and opened again: only what was stored is left. */
  reload(): void {
    const { shown, origin, latest } = this.copy;
    this.isIn = false;
    this.isBusy = false;
    this.doc = copy(shown === latest ? latest : shown);
    // The JSON round trip leaves only what storage could hold. The constructor pairs the origin's
    // `next` id with the shown design, so a later `join` can tell whether that edit arrived.
    this.copy = new SharedCopy(shared(this.doc), JSON.parse(JSON.stringify(origin)));
  }
}
