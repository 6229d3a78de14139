/**
 * Records of one kind, each under a key of its own, and the list that tells of them: the videos under "vproj:…", the
 * files of the library under "lib:…". Several tabs may change both at once.
 */
import * as v from 'valibot';
import { Store } from '../store/store';
import { dropLastMoment } from './last-moment';
import { announce, type Version, versionsChannel } from './versions';

/** What the list tells of a record. Rooms add what their cards show. */
export interface ListEntry {
  id: string;
  name: string;
  /** Milliseconds since 1970. */
  updated: number;
  /** Older lists lack it. */
  created?: number;
}

/** What a room says of a record; the list adds the rest. */
export type About<E extends ListEntry> = Partial<Omit<E, 'id' | 'updated' | 'created'>>;

export interface FamilyOptions<E extends ListEntry> {
  /** Begins the keys: "vproj" for "vproj:index" and "vproj:<id>". */
  prefix: string;
  /** Loose, so that an entry keeps what other versions know of it. */
  entry: v.GenericSchema<unknown, E>;
  /** Begins every new id. */
  idStart: string;
  /** Where new entries stand in the list. Default first. */
  newest?: 'first' | 'last';
  /** The setting that holds the id of the record that is open. */
  openKey?: string;
  /** Whether other devices have it, too, and take the one with the latest time for the newest. */
  isSynced?(entry: E): boolean;
}

/** Times that are nearer to each other may count as one save. */
const NEXT_SAVE_MS = 1000;

export interface RecordFamily<E extends ListEntry = ListEntry> {
  readonly prefix: string;
  key(id: string): string;
  newId(): string;
  /** Fails when the store can't be read: that is no empty list. */
  list(): Promise<E[]>;
  /**
   * Changes the list as it stands now, one change after the other in all tabs. Never written is a list that couldn't
   * be read, and entries that this version can't read stay in it.
   */
  changeList(change: (entries: E[]) => E[]): Promise<void>;
  /**
   * Tells the list about a record, new or not. Fields that aren't given stay as they were. `updated` is for one that was
   * changed elsewhere, some time ago. What is saved here counts as later than what it was made from, though that may come
   * from a device whose clock is ahead.
   */
  putEntry(id: string, about: About<E>, updated?: number): Promise<void>;
  /** Stores a record beside the others; leaves nothing behind when there is no room. Answers its id. */
  add(record: unknown, about: About<E>): Promise<string>;
  /** Puts a record in the place of one that came from elsewhere or is none yet. Editors that have it open hear of it. */
  replace(id: string, record: object, about: About<E>, updated?: number): Promise<void>;
  /** When it fails, the record is still there. */
  remove(id: string): Promise<void>;
  /** The record that was open last in this tab, else in any. */
  remembered(): string | null;
  remember(id: string | null): void;
}

export function recordFamily<E extends ListEntry>(options: FamilyOptions<E>): RecordFamily<E> {
  const { prefix, entry, idStart, newest = 'first', openKey, isSynced = () => false } = options;
  const key = (id: string) => `${prefix}:${id}`;
  const listKey = key('index');

  const readList = async (): Promise<{ entries: E[]; others: unknown[] }> => {
    const stored = await Store.get(listKey);
    const entries: E[] = [];
    const others: unknown[] = [];
    for (const raw of Array.isArray(stored) ? (stored as unknown[]) : []) {
      const read = v.safeParse(entry, raw);
      if (read.success) entries.push(read.output);
      else others.push(raw);
    }
    return { entries, others };
  };

  const family: RecordFamily<E> = {
    prefix,
    key,
    newId: () => `${idStart}${Date.now().toString(36)}${Math.random().toString(36).slice(2, 6)}`,
    list: async () => (await readList()).entries,
    changeList: (change) =>
      navigator.locks.request(`velmoran-${prefix}`, async () => {
        const { entries, others } = await readList();
        await Store.put(listKey, [...change(entries), ...others]);
      }) as Promise<void>,

    putEntry(id, about, updated) {
      const now = Date.now();
      const savedAfter = (old: E) => (isSynced(old) && old.updated >= now ? old.updated + NEXT_SAVE_MS : now);
      return family.changeList((entries) => {
        if (entries.some((old) => old.id === id)) {
          return entries.map((old) =>
            old.id === id ? { ...old, ...about, updated: updated ?? savedAfter(old) } : old,
          );
        }
        const time = updated ?? now;
        const added = { name: '', ...about, id, created: time, updated: time } as E;
        return newest === 'first' ? [added, ...entries] : [...entries, added];
      });
    },

    async add(record, about) {
      const id = family.newId();
      try {
        await Store.put(key(id), record);
        await family.putEntry(id, about);
        return id;
      } catch (error) {
        await Store.del(key(id)).catch(() => {});
        throw error;
      }
    },

    async replace(id, record, about, updated) {
      const before = (await Store.get(key(id))) as { version?: Version } | undefined;
      const version = crypto.randomUUID();
      await Store.put(key(id), { ...record, version });
      await family.putEntry(id, about, updated);
      announce(versionsChannel(prefix), { id, version, after: before?.version ?? null });
    },

    async remove(id) {
      await Store.del(key(id));
      dropLastMoment(prefix, id);
      await family.changeList((entries) => entries.filter((other) => other.id !== id));
    },

    remembered() {
      if (!openKey) return null;
      try {
        return sessionStorage.getItem(openKey) ?? localStorage.getItem(openKey);
      } catch {
        return null;
      }
    },

    remember(id) {
      if (!openKey) return;
      try {
        for (const settings of [sessionStorage, localStorage]) {
          if (id === null) settings.removeItem(openKey);
          else settings.setItem(openKey, id);
        }
      } catch {
        // The latest one opens instead next time.
      }
    },
  };
  return family;
}
