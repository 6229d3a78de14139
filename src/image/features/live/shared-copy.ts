/**
 * This device's copy of a design that several people edit. The room puts all edits in one order; whatever it hasn't
 * confirmed yet stands on top of what it has. So everybody ends up with the same, and nothing waits for the network.
 */
import { type Merged, mergeDesigns, type SharedDesign, sameValue } from '../../core';

/** The design as the room had it at one moment. */
export interface SharedVersion {
  readonly id: string;
  readonly design: SharedDesign;
}

/** An edit that waits for the room. */
export interface SharedEdit extends SharedVersion {
  /** Fields that somebody else had changed meanwhile, unseen. */
  readonly clashes: readonly string[];
  /** The version that it was made on. */
  readonly on: string | null;
  /** Earlier edits that never arrived: all of their work is in this one. */
  readonly has: readonly string[];
}

/**
 * Where work goes on after the page was closed: the last version that the editor showed, with those of its own edits
 * that the room has.
 */
export interface Origin extends SharedVersion {
  readonly clashes: readonly string[];
  /** Edits that may have arrived, the oldest first. Whatever each design has is in the room then. */
  readonly sent?: readonly SharedVersion[] | undefined;
  /** The edit that was to be sent next. With it, the room has all that was kept together with this. */
  readonly next?: string | undefined;
  /** The versions that are in it, with it itself. */
  readonly past?: readonly string[] | undefined;
}

/** What somebody's edit took the place of, unseen. */
export interface LostWork {
  readonly fields: string;
  readonly design: SharedDesign;
}

/** What the room tells of each of its versions, newest first. */
export interface PastVersion {
  readonly id: string;
  readonly clashes: readonly string[];
  readonly has?: readonly string[] | undefined;
}

const REMEMBERED = 50;

const newEditId = () => crypto.randomUUID().slice(0, 13);

export class SharedCopy {
  /** What everybody will have once all has arrived. */
  latest: SharedDesign;
  private seen: SharedVersion | null;
  /** The room's newest version, as far as it has come here. */
  head: SharedVersion | null;
  private flight: Omit<SharedEdit, 'on' | 'has'> | null = null;
  /** Edits of which nobody knows yet whether they have arrived, each with what the editor shows of it. */
  private sent: readonly SharedVersion[];
  private nextId = newEditId();
  /** Edits that never arrived. Pages may have been stored that count on them. */
  private readonly untold = new Set<string>();
  private readonly versions = new Map<string, SharedVersion>();
  private readonly clashes: Set<string>;
  private readonly past: ReadonlySet<string>;
  private readonly mixed = new Set<string>();

  constructor(
    /** As the editor had it at the last look. */
    public shown: SharedDesign,
    origin: Origin | null,
  ) {
    this.latest = shown;
    this.seen = origin;
    this.head = origin;
    this.clashes = new Set(origin?.clashes);
    this.past = new Set(origin?.past);
    if (origin) this.versions.set(origin.id, origin);
    const { sent = [], next } = origin ?? {};
    this.sent = next ? [...sent, { id: next, design: shown }] : sent;
  }

  /** Takes in what has been edited here since the last look. */
  look(editor: SharedDesign): void {
    if (editor === this.shown) return;
    this.latest = this.onTop(this.shown, editor, this.latest);
    this.shown = editor;
  }

  /** The editor shows the newest from now on. */
  catchUp(): SharedDesign {
    this.shown = this.latest;
    this.noteSeen();
    return this.latest;
  }

  /** Texts that have words or looks of several people since the last time: they may need other lines. */
  takeMixed(): ReadonlySet<string> {
    const mixed = new Set(this.mixed);
    this.mixed.clear();
    return mixed;
  }

  /** To be stored with what the editor shows. */
  get origin(): Origin | null {
    const { sent, nextId: next } = this;
    const seen = this.seen ?? sent[0];
    if (!seen) return null;
    const clashes = [...this.clashes, ...(this.flight?.clashes ?? [])];
    const known = [...this.versions.keys()];
    return { ...seen, clashes, past: known.slice(0, known.indexOf(seen.id) + 1), sent, next };
  }

  /** An edit is on its way, and the room hasn't answered yet. */
  get isWaiting(): boolean {
    return this.flight !== null;
  }

  /** There is something to send now. There is one edit on its way at a time. */
  get hasNews(): boolean {
    return !this.flight && !(this.head && sameValue(this.head.design, this.latest));
  }

  next(): SharedEdit | null {
    if (!this.hasNews) return null;
    const id = this.nextId;
    this.nextId = newEditId();
    this.flight = { id, design: this.latest, clashes: [...this.clashes] };
    this.clashes.clear();
    this.sent = [{ id, design: this.shown }];
    return { ...this.flight, on: this.head?.id ?? null, has: [...this.untold].slice(-REMEMBERED) };
  }

  /** The room has a new version; without a design it is the edit that was sent, as it was. */
  receive(id: string, design: SharedDesign | null, clashes: readonly string[] = []): LostWork | null {
    const before = this.latest;
    const { flight, head } = this;
    const isOwn = flight?.id === id;
    const version = { id, design: design ?? flight?.design ?? before };
    if (isOwn) {
      this.latest = this.onTop(flight.design, before, version.design);
      this.flight = null;
      this.untold.clear();
      this.noteArrived(this.sent[0]);
    } else if (flight) {
      const rebased = this.merge(head?.design ?? version.design, flight.design, version.design, 'mine');
      this.latest = this.onTop(flight.design, before, rebased.design);
      // The room finds them, too, unless the edit never gets there.
      this.flight = { id: flight.id, design: rebased.design, clashes: [...flight.clashes, ...rebased.clashes] };
    } else {
      this.latest = this.onTop(head?.design ?? version.design, before, version.design);
    }
    this.advance(version);
    return clashes.length > 0 && !isOwn ? { fields: clashes.join(), design: before } : null;
  }

  /**
   * The connection stands, for the first time or again: this is the room's newest design. Where both sides have changed
   * the same field meanwhile, the room's value counts.
   */
  join(design: SharedDesign | null, past: readonly PastVersion[]): LostWork | null {
    const before = this.latest;
    const { flight, sent } = this;
    this.flight = null;
    const [newest] = past;
    // Edits that were on their way may have arrived, by themselves or within later ones.
    const inRoom = new Set(past.flatMap(({ id, has = [] }) => [id, ...has]));
    const arrived = sent.findLast(({ id }) => inRoom.has(id));
    for (const { id } of sent) if (!inRoom.has(id)) this.untold.add(id);
    if (!arrived) for (const field of flight?.clashes ?? []) this.clashes.add(field);
    this.noteArrived(arrived);
    if (!design || !newest) {
      this.head = null;
      return null;
    }
    // A room that has lost its last moments gets them back.
    const known = past.findIndex(({ id }) => this.versions.has(id));
    const isBehind = known < 0 && this.past.has(newest.id);
    const last = isBehind ? { design } : this.head;
    const origin = (arrived && flight) ?? arrived ?? this.versions.get(past[known]?.id ?? '') ?? last;
    const merged = this.merge(origin?.design ?? before, before, design, 'theirs');
    this.latest = merged.design;
    this.advance({ id: newest.id, design });
    // After a long time nobody can tell who has seen what.
    if (known < 0) return sameValue(before, this.latest) ? null : { fields: '', design: before };
    const missed = past.slice(0, known).flatMap(({ id, clashes }) => (id === arrived?.id ? [] : clashes));
    const fields = [...merged.clashes, ...missed].join();
    return fields ? { fields, design: before } : null;
  }

  /** Edits of one side on top of another version, which they win against. */
  private onTop(origin: SharedDesign, mine: SharedDesign, theirs: SharedDesign): SharedDesign {
    const { design, clashes } = this.merge(origin, mine, theirs, 'mine');
    for (const field of clashes) this.clashes.add(field);
    return design;
  }

  private merge(...sides: Parameters<typeof mergeDesigns>): Merged {
    const merged = mergeDesigns(...sides);
    for (const id of merged.mixed) this.mixed.add(id);
    return merged;
  }

  private advance(version: SharedVersion): void {
    this.head = version;
    this.versions.set(version.id, version);
    const [oldest] = this.versions.keys();
    if (this.versions.size > REMEMBERED) this.versions.delete(oldest!);
    this.noteSeen();
  }

  /** The room has what the editor shows of that edit. */
  private noteArrived(edit: SharedVersion | undefined): void {
    if (edit) this.seen = { id: this.seen?.id ?? edit.id, design: edit.design };
    this.sent = [];
  }

  private noteSeen(): void {
    if (this.shown !== this.latest) return;
    this.seen = this.head;
    // What others have done meanwhile is shown with it.
    if (this.flight) this.sent = [this.flight];
  }
}
