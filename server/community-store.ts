/**
 * What people have shared: a folder for each item, with its record and its files. A new one appears whole, and goes
 * whole. Lists come from memory.
 */
import { mkdir, readdir, readFile, rename, rm } from 'node:fs/promises';
import { join } from 'node:path';
import * as v from 'valibot';
import { mapAtOnce } from '../src/base/at-once';
import { damaged, newId, replaceFile, writeThrough } from './records';
import { parseJson } from './service';
import { SHARED, type Shared } from './shared-work';

/**
 * Checked when records are read at the start. A field added here without v.optional makes the
 * records already on the disk fail, and their items stay out of the lists.
 */
const Item = v.object({
  id: v.pipe(v.string(), v.regex(/^[a-z\d]{8,40}$/)),
  kind: v.picklist(SHARED),
  title: v.string(),
  desc: v.string(),
  tags: v.array(v.string()),
  author: v.string(),
  at: v.number(),
  uses: v.number(),
  size: v.number(),
  parts: v.array(v.picklist(['thumb', 'preview'])),
  meta: v.object({
    dur: v.optional(v.number()),
    bpm: v.optional(v.number()),
    w: v.optional(v.number()),
    h: v.optional(v.number()),
    parts: v.optional(v.number()),
    look: v.optional(v.picklist(['cube', 'grade'])),
  }),
  /** Of the main file. */
  type: v.string(),
  ending: v.pipe(v.string(), v.regex(/^[a-z\d]+$/)),
  /** A hash of what its maker needs to delete it. */
  token: v.string(),
  /** Hashes of who has reported it. */
  reports: v.array(v.string()),
  isHidden: v.boolean(),
  /** Why, for its maker and for whoever looks after the site. */
  note: v.string(),
});
export type Item = v.InferOutput<typeof Item>;
export type PartName = 'file' | 'thumb' | 'preview';

const RECORD = 'item.json';
const READ_AT_ONCE = 32;
export const PAGE_SIZE = 24;

export interface Search {
  readonly kinds: ReadonlySet<string>;
  readonly words: readonly string[];
  readonly sort: 'top' | 'new';
  readonly page: number;
}

interface Listed {
  readonly item: Item;
  /** All that is searched. */
  readonly text: string;
}

/**
 * More uses come first, and among equals the newer one. With 3 uses against 5 the result is 2, so
 * the second goes ahead.
 */
const byUse = (a: Listed, b: Listed) => b.item.uses - a.item.uses || b.item.at - a.item.at;

export class CommunityStore {
  /**
   * Holds hidden items too. The lists below share these same objects, so a change to an item shows
   * in them at once.
   */
  private readonly all = new Map<string, Item>();
  /** What everybody may see, newest first and most used first. */
  private newest: Listed[] = [];
  private mostUsed: Listed[] = [];
  /** How many there are of each kind. */
  counts: Partial<Record<Shared, number>> = {};
  /**
   * The end of the queue of disk work. inTurn() hangs each new piece on it.
   */
  private saving: Promise<unknown> = Promise.resolve();

  private constructor(private readonly folder: string) {}

  static async in(folder: string): Promise<CommunityStore> {
    const store = new CommunityStore(folder);
    for (const part of [store.fresh(), store.place()]) await mkdir(part, { recursive: true });
    // What was on its way in or out when the server ended.
    for (const name of await readdir(store.fresh()))
      await rm(store.fresh(name), { recursive: true, force: true });
    // The folder's name has to equal the id in its record, since place() finds the files by id
    // alone. A record that is unreadable, doesn't fit or names another id is passed to damaged()
    // and not listed.
    await mapAtOnce(await readdir(store.place()), READ_AT_ONCE, async (id) => {
      const text = await readFile(join(store.place(id), RECORD), 'utf8').catch(() => '');
      const read = v.safeParse(Item, parseJson(text));
      if (read.success && read.output.id === id) store.all.set(id, read.output);
      else damaged(store.place(id));
    });
    store.sort();
    return store;
  }

  get(id: string): Item | null {
    return this.all.get(id) ?? null;
  }

  file(id: string, part: PartName): string {
    return join(this.place(id), part);
  }

  find({ kinds, words, sort, page }: Search): { items: Item[]; more: boolean } {
    // One more than the pages up to this one hold, to learn whether another follows. Page 1 wants
    // 49: items 24 to 47 are returned, and a 49th only sets "more".
    const wanted = (page + 1) * PAGE_SIZE + 1;
    const found: Item[] = [];
    for (const { item, text } of sort === 'new' ? this.newest : this.mostUsed) {
      // An empty set of kinds lets all of them through, as an empty list of words does below.
      if (kinds.size > 0 && !kinds.has(item.kind)) continue;
      // Every word has to occur, but in any field and also inside a longer word.
      if (!words.every((word) => text.includes(word))) continue;
      found.push(item);
      if (found.length === wanted) break;
    }
    return { items: found.slice(page * PAGE_SIZE, wanted - 1), more: found.length === wanted };
  }

  hidden(): Item[] {
    return [...this.all.values()].filter(({ isHidden }) => isHidden).sort((a, b) => b.at - a.at);
  }

  shown(from: number, count: number): Item[] {
    return this.newest.slice(from, from + count).map(({ item }) => item);
  }

  /**
   * Writes everything into a folder under "fresh" and renames it into place last, so a
   * half-written item never lies among the others. Memory follows only after the rename, so a
   * failed upload is never listed.
   */
  async add(item: Item, files: Partial<Record<PartName, Uint8Array>>): Promise<void> {
    const fresh = this.fresh(newId());
    await mkdir(fresh);
    try {
      for (const [part, bytes] of Object.entries(files)) await writeThrough(join(fresh, part), bytes);
      await writeThrough(join(fresh, RECORD), JSON.stringify(item));
      await rename(fresh, this.place(item.id));
    } catch (error) {
      await rm(fresh, { recursive: true, force: true });
      throw error;
    }
    this.all.set(item.id, item);
    this.sort();
  }

  /**
   * Changes memory before the first await, so callers and lists see the new values at once, while
   * the disk follows in turn. Only hiding or showing rebuilds the lists.
   */
  async change(item: Item, change: Partial<Item>): Promise<void> {
    const isMoved = change.isHidden !== undefined && change.isHidden !== item.isHidden;
    Object.assign(item, change);
    if (isMoved) this.sort();
    await this.inTurn(async () => {
      // The item may have been removed while this waited, and its folder with it. The record is
      // turned into text only now, so it holds the latest values.
      if (!this.all.has(item.id)) return;
      await replaceFile(join(this.place(item.id), RECORD), JSON.stringify(item), this.fresh(newId()));
    });
  }

  async use(item: Item): Promise<void> {
    // A hidden item isn't in the list. The index is then -1 and the loop below doesn't run.
    const at = this.mostUsed.findIndex((listed) => listed.item === item);
    // Not awaited yet: the count has already gone up in memory, and the list is put in order
    // before anything else can run.
    const saved = this.change(item, { uses: item.uses + 1 });
    // It moves up past those that are used less by now.
    for (let i = at; i > 0 && byUse(this.mostUsed[i]!, this.mostUsed[i - 1]!) < 0; i--) {
      [this.mostUsed[i - 1], this.mostUsed[i]] = [this.mostUsed[i]!, this.mostUsed[i - 1]!];
    }
    await saved;
  }

  async remove(item: Item): Promise<void> {
    this.all.delete(item.id);
    this.sort();
    await this.inTurn(async () => {
      const leaving = this.fresh(newId());
      // The rename takes it out of "items" in one step. If the server ends before the deletion is
      // done, the next start clears the rest out of "fresh".
      await rename(this.place(item.id), leaving);
      await rm(leaving, { recursive: true, force: true });
    });
  }

  /** Completes when every change is on the disk. */
  settle(): Promise<void> {
    return this.inTurn(async () => {});
  }

  /**
   * Both lie below the same folder, so an item moves between them by a rename, without copying.
   */
  private readonly place = (id = '') => join(this.folder, 'items', id);
  private readonly fresh = (id = '') => join(this.folder, 'fresh', id);

  private sort(): void {
    // Keeps the search text of items that are already listed, so it isn't built again on each
    // call. A change to a title or tag would therefore not reach the text of a listed item.
    const known = new Map(this.newest.map((listed) => [listed.item, listed]));
    this.newest = [...this.all.values()]
      .filter(({ isHidden }) => !isHidden)
      .map((item) => known.get(item) ?? { item, text: searchedText(item) })
      .sort((a, b) => b.item.at - a.item.at);
    this.mostUsed = this.newest.toSorted(byUse);
    this.counts = {};
    for (const { item } of this.newest) this.counts[item.kind] = (this.counts[item.kind] ?? 0) + 1;
  }

  /**
   * Starts the work when all before it has ended. The caller gets the failure, but the queue keeps
   * a promise that has caught it, so later work still runs.
   */
  private inTurn(work: () => Promise<void>): Promise<void> {
    const turn = this.saving.then(work);
    this.saving = turn.catch(() => {});
    return turn;
  }
}

/**
 * Words from a search contain no white space, so the line breaks keep one from matching across two
 * fields.
 */
const searchedText = ({ author, desc, kind, tags, title }: Item) =>
  [title, kind, ...tags, author, desc].join('\n').toLowerCase();
