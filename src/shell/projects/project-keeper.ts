/**
 * Keeps an editor's open project in the store: saved by itself, one save at a time, never over what another tab has
 * stored meanwhile, and with nothing lost when the page closes.
 */
import { listen } from '../../base';
import { isCovered } from '../layers';
import { showStorageProblem } from '../storage-notice';
import { Store } from '../store/store';
import { showToast } from '../toast';
import type { Autosave } from './autosave';
import { forgetLastMoment, keepLastMoment, lastMomentOf } from './last-moment';
import type { About, ListEntry, RecordFamily } from './record-family';
import { openVersions, type Stored, type Version, versionsChannel } from './versions';

/** The store has the project only when it says so; one that is silent for this long may never do. */
const SILENCE_MS = 5000;

/** What an editor tells of its open project. */
export interface KeptEditor<R extends object, E extends ListEntry> {
  family: RecordFamily<E>;
  /** Saves the project by the operation that other rooms extend, and gives a new one its place. */
  autosave: Autosave;
  /** The id is `null` before the project has a place in the store. The keeper changes both when tabs part. */
  open: { id: string | null; name: string };
  /** Whether there is anything that somebody would miss. */
  hasContent(): boolean;
  /** Something else lies in the project for the moment, or it is being read: it must not be saved. */
  isHeld?(): boolean;
  /** Other tabs get the same edits by another way than the store, so that none of them needs a copy of its own. */
  isShared?(): boolean;
  /**
   * The project as it is stored, with the very files and arrays that the editor holds: the store knows them again. A page
   * that is closing writes no new arrays in time, and does without those that can be made again.
   */
  record(isClosing: boolean): R;
  /** What the list tells of it besides the name. */
  about(): About<E>;
  /** Files and sounds of a record, else of the open project. New ones take too long to be written by a closing page. */
  bulk(record?: R): readonly object[];
  /** Equal values mean equal work. They are kept, so a large array is no good one. */
  signs(record: R): readonly unknown[];
  /** Small parts of the record that a setting can hold, for when the store is too slow. */
  lastMoment?(): Partial<R>;
  /** A look at the record before it is written. Waits only if it must: the page may be closing. */
  beforeWriting?(record: R, fresh: ReadonlySet<object>): R | Promise<R>;
  /** Answers what the editor holds of the store's own copies from now on. */
  afterWriting?(id: string, record: R, fresh: ReadonlySet<object>): Promise<readonly object[]>;
  /** Opens the stored project anew, since another tab has changed it. */
  reopen(id: string): Promise<boolean>;
}

export interface StoredProject {
  /** As it came from the store: whoever reads it checks its shape. */
  record: object;
  /** Newer edits, which the store lacks. They take the place of the record's fields. */
  lastMoment: object | null;
  version: Version;
}

export interface ProjectKeeper {
  /** Begins to watch the page and other tabs. */
  listen(): void;
  /** `true` once the project is stored, `false` when it can't be, `undefined` when there is nothing to store. */
  save(): Promise<boolean | undefined>;
  /** `undefined` when there is none. Fails when the store can't be read. */
  read(id: string): Promise<StoredProject | undefined>;
  /** Called once the editor shows what was read. `made` are files that it made of the stored ones, to be stored soon. */
  noteOpened(version: Version, made?: readonly object[]): void;
  /** From now on the open project is a new one. It is stored by the next save. */
  becomeNew(name: string): void;
  /**
   * Called at the moment when something else takes the editor: no project is open any more. What the store lacks of the
   * one that was is still written; answers as `save` does.
   */
  leave(): Promise<boolean | undefined>;
  /** Deletes a project for good; when it fails, it is still there. Answers whether it was the open one. */
  remove(id: string): Promise<boolean>;
  isSaving(): boolean;
  /** Whether closing the page now would lose a file, or everything since the store refused the last save. */
  isLeftUnsaved(): boolean;
}

/** What the editor holds at one moment, to be written when its turn has come. */
interface Taken<R, E extends ListEntry> {
  record: R;
  about: About<E>;
  signs: readonly unknown[];
  /** How many changes there had been. */
  changes: number;
  save: Stored;
}

export function projectKeeper<R extends object, E extends ListEntry>(editor: KeptEditor<R, E>): ProjectKeeper {
  const { autosave, family, open } = editor;
  const isHeld = () => editor.isHeld?.() ?? false;
  const isShared = () => editor.isShared?.() ?? false;
  const versions = openVersions(versionsChannel(family.prefix), () => open.id, {
    newer: () => {
      if (isBack) void catchUp();
    },
    clash: () => void settle(),
  });
  /**
   * What each project's record holds of its bulk, by the project's id. Only that counts as stored: what an edit took out
   * left the record with the next save, and Undo may bring it back.
   */
  const stored = new Map<string, WeakSet<object>>();
  /** The store refused the last save, or has been silent for long. */
  let failed = false;
  /** Of the open project as the store has it. */
  let last: readonly unknown[] | null = null;
  let lastChanges = 0;
  /** How many changes the save at work has in it. */
  let takenChanges = 0;
  let isClosing = false;
  /** A second save begins when the first is through, with what the project holds by then. */
  let running: Promise<unknown> = Promise.resolve();
  let waiting = 0;
  /** Somebody came back to this tab and has done nothing here yet. Another one may still be storing what they did there. */
  let isBack = false;
  let isCatchingUp = false;

  const freshOf = (record?: R, id = open.id) => {
    const known = stored.get(id ?? '');
    return new Set(editor.bulk(record).filter((data) => !known?.has(data)));
  };
  const isLeftUnsaved = () => failed || freshOf().size > 0;
  const isSaving = () => waiting > 0;
  /**
   * Whether the last change waits for what a closing page doesn't live to see: the end of a save that began before it, or a
   * place of its own for all the project, since another tab has gone on with this one.
   */
  const isLate = () => {
    const isBehind = isSaving() && autosave.changes() !== takenChanges;
    const mustPart = versions.isOvertaken() && !isShared() && editor.bulk().length > 0;
    return (isBehind && !editor.lastMoment) || (mustPart && (isBehind || autosave.isDue()));
  };

  const keepNow = () => {
    if (open.id === null || isHeld() || !editor.lastMoment) return;
    keepLastMoment(family.prefix, open.id, versions.inStore(), editor.lastMoment());
  };

  const signsOf = (record: R) => [open.name, ...editor.signs(record)];

  const isSame = (signs: readonly unknown[]) =>
    last?.length === signs.length && signs.every((sign, i) => sign === last?.[i]);

  const take = (id: string): Taken<R, E> => {
    const record = editor.record(isClosing);
    const signs = signsOf(record);
    const changes = autosave.changes();
    takenChanges = changes;
    const save = versions.begin(id, changes !== lastChanges || !isSame(signs));
    return { record, about: { ...editor.about(), name: open.name }, signs, changes, save };
  };

  const write = async ({ record, about, signs, changes, save }: Taken<R, E>): Promise<void> => {
    const { id, version } = save;
    const looked = editor.beforeWriting?.(record, freshOf(record, id)) ?? record;
    const written = looked instanceof Promise ? await looked : looked;
    const fresh = freshOf(written, id);
    await putRecord(id, { ...written, version }, editor.bulk(written), fresh);
    // Whoever has typed another name meanwhile finds that one in the list.
    await family.putEntry(id, id === open.id ? { ...about, name: open.name } : about);
    if (id === open.id) [last, lastChanges] = [signs, changes];
    const hadCompany = versions.isOvertaken() && id === open.id;
    versions.end(save);
    if (hadCompany) await settle();
    forgetLastMoment(family.prefix, id, version);
    const copies = await editor.afterWriting?.(id, written, fresh).catch(() => []);
    for (const copy of copies ?? []) stored.get(id)?.add(copy);
  };

  const putRecord = async (id: string, record: object, bulk: readonly object[], fresh: ReadonlySet<object>) => {
    const before = stored.get(id);
    // From now on the record may be the old one or the new one: sure is only what both hold.
    stored.set(id, new WeakSet(bulk.filter((data) => !fresh.has(data))));
    try {
      await Store.put(family.key(id), record);
      stored.set(id, new WeakSet(bulk));
    } catch (error) {
      if (before) stored.set(id, before);
      throw error;
    }
  };

  /** Two tabs have written at the same time. The one whose work is gone stores it again, under another name. */
  const settle = async () => {
    const { id } = open;
    const [mine] = versions.inStore();
    const found = id === null ? undefined : await Store.get(family.key(id)).catch(() => undefined);
    if (id !== open.id || mine !== versions.inStore()[0]) return;
    if ((found as { version?: Version } | undefined)?.version === mine) {
      versions.win();
    } else if (!isShared()) {
      last = null;
      autosave.soon();
    }
  };

  /** Neither tab's work may take the place of the other's. Tells whether this one has any to store. */
  const keepApart = (): boolean => {
    if (!versions.isOvertaken() || isShared()) return true;
    if (isSame(signsOf(editor.record(isClosing)))) return false;
    const { name } = open;
    becomeNew(`${name} (2)`);
    showToast(`“${name}” was changed in another tab, too. What you do here is kept as “${open.name}”.`, 'warn');
    return true;
  };

  const saveOnce = async (): Promise<boolean | undefined> => {
    if (open.id === null || isHeld()) return undefined;
    autosave.cancel();
    const isNews = keepApart();
    const { id } = open;
    try {
      if (isNews) await write(take(id));
      failed = false;
      return true;
    } catch (error) {
      // The store tells its own failures; this is for work that didn't even get there.
      showStorageProblem(error);
      if (id !== open.id) return false;
      failed = true;
      keepNow();
      return false;
    }
  };

  const inTurn = <T>(work: () => Promise<T>): Promise<T> => {
    const turn = running.then(work);
    // One that fails must not fail all that come after it.
    running = turn.catch(() => {});
    return turn;
  };

  const becomeNew = (name: string) => {
    open.id = family.newId();
    open.name = name;
    versions.note(null);
    family.remember(open.id);
  };

  /** What waits for its quiet moment, or for the store, is kept now. */
  const saveAtOnce = () => {
    if (autosave.isDue() || isSaving()) keepNow();
    autosave.now();
  };

  /** Whoever comes back to a tab finds the project as they left it in another one. */
  const catchUp = async () => {
    if (isShared()) return;
    const isBusy = autosave.isDue() || isSaving() || isLeftUnsaved() || isCovered() || isHeld();
    if (open.id === null || !versions.isOvertaken() || isBusy || isCatchingUp) return;
    isCatchingUp = true;
    try {
      if (!(await editor.reopen(open.id))) return;
    } finally {
      isCatchingUp = false;
    }
    showToast(`“${open.name}” was changed in another tab. This is how it is now.`);
  };

  return {
    isSaving,
    isLeftUnsaved,
    becomeNew,

    listen() {
      versions.listen();
      // A tab that is put away may be closed without another word.
      listen(document, 'visibilitychange', () => {
        if (document.hidden) saveAtOnce();
      });
      listen(window, 'focus', () => {
        isBack = true;
        void catchUp();
      });
      for (const type of ['blur', 'pointerdown', 'keydown']) {
        const acted = () => {
          isBack = false;
        };
        listen(window, type, acted, { capture: true });
      }
      listen(window, 'beforeunload', (event) => {
        const losesChange = isLate();
        isClosing = true;
        saveAtOnce();
        // The user may stay.
        setTimeout(() => {
          isClosing = false;
        });
        if (editor.hasContent() && (losesChange || isLeftUnsaved())) event.preventDefault();
      });
    },

    save() {
      // This may take long, and the page may not last as long.
      if (isSaving() || isLeftUnsaved()) keepNow();
      waiting++;
      const silence = setTimeout(() => {
        failed = true;
      }, SILENCE_MS);
      return inTurn(saveOnce).finally(() => {
        waiting--;
        clearTimeout(silence);
      });
    },

    leave() {
      const isStored = last !== null && !autosave.isDue() && !isSaving() && !isLeftUnsaved();
      const isLost = open.id === null || isHeld();
      autosave.cancel();
      const left = isLost || isStored || !keepApart() ? null : take(open.id!);
      open.id = null;
      family.remember(null);
      versions.note(null);
      last = null;
      failed = false;
      if (!left) return Promise.resolve(isLost ? undefined : true);
      return inTurn(() =>
        write(left).then(
          () => true,
          () => false,
        ),
      );
    },

    async remove(id) {
      const isOpen = id === open.id;
      // It must not be saved again, neither meanwhile nor on the way out.
      if (isOpen) {
        autosave.cancel();
        open.id = null;
      }
      try {
        await running;
        await family.remove(id);
      } catch (error) {
        // Another one may have been opened meanwhile.
        if (isOpen && open.id === null) {
          open.id = id;
          // The last change may have waited to be saved, and others may have come since.
          autosave.soon();
        }
        throw error;
      }
      return isOpen;
    },

    async read(id) {
      // It may be one that was left a moment ago.
      await running;
      versions.reading(id);
      const record = await Store.get(family.key(id));
      if (typeof record !== 'object' || record === null) return undefined;
      const found = 'version' in record ? record.version : null;
      const version = typeof found === 'string' ? found : null;
      return { record, lastMoment: lastMomentOf(family.prefix, id, version), version };
    },

    noteOpened(version, made = []) {
      const record = editor.record(isClosing);
      last = signsOf(record);
      lastChanges = autosave.changes();
      const read = editor.bulk(record).filter((data) => !made.includes(data));
      if (open.id !== null) stored.set(open.id, new WeakSet(read));
      versions.note(version);
    },
  };
}
