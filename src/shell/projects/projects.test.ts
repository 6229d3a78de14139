// @vitest-environment happy-dom
import * as v from 'valibot';
import { beforeEach, expect, test, vi } from 'vitest';
import { Store } from '../store/store';
import { autosave } from './autosave';
import { forgetLastMoment, keepLastMoment, lastMomentOf } from './last-moment';
import { projectKeeper } from './project-keeper';
import { type ListEntry, recordFamily } from './record-family';

/**
 * Unknown fields pass through a loose object, but the three named ones must have their types: an
 * entry with the number 7 as its id doesn't fit.
 */
const Entry = v.looseObject({ id: v.string(), name: v.string(), updated: v.number() });

/**
 * Stands for the one store that all tabs of a test share, under the keys that the family gives:
 * `note:` and the id for a record, `note:index` for the list.
 */
let records: Map<string, unknown>;
/** Keys that the store can't write just now, or not read. */
let broken: { put?: string; get?: string };

/** Tells the other tabs at once. */
class Channel {
  /**
   * Emptied before each test, so that a tab of an earlier test hears nothing of a later one.
   */
  static all: Channel[] = [];
  onmessage: ((event: { data: unknown }) => void) | null = null;
  constructor(readonly name: string) {
    Channel.all.push(this);
  }
  /**
   * The handlers run before this returns, whereas a browser calls them in a later task. As there,
   * the sender doesn't hear itself.
   */
  postMessage(data: unknown) {
    for (const other of Channel.all)
      if (other !== this && other.name === this.name) other.onmessage?.({ data });
  }
}

beforeEach(() => {
  Channel.all = [];
  vi.stubGlobal('BroadcastChannel', Channel);
  records = new Map();
  broken = {};
  localStorage.clear();
  sessionStorage.clear();
  // The toast writes its text into these elements, and a test reads it there.
  document.body.innerHTML = '<div id="toast"><span id="toastMsg"></span><button id="toastAct"></button></div>';
  vi.spyOn(Store, 'get').mockImplementation(async (key) => {
    if (key === broken.get) throw new Error('read');
    // A copy, as a real database gives it: whatever is read holds new objects, so a sound is not
    // the same object after its project is opened again.
    return structuredClone(records.get(key));
  });
  vi.spyOn(Store, 'put').mockImplementation(async (key, value) => {
    if (key === broken.put) throw new Error('quota');
    records.set(key, structuredClone(value));
    return key;
  });
  vi.spyOn(Store, 'del').mockImplementation(async (key) => void records.delete(key));
  let turn: Promise<unknown> = Promise.resolve();
  // One queue for all lock names. The next work starts whether the one before it succeeded or
  // failed, and the caller gets the outcome of its own work.
  const request = (_: string, work: () => Promise<unknown>) => (turn = turn.then(work, work));
  vi.stubGlobal('navigator', { locks: { request } });
});

/**
 * Each call makes a family of its own, as every tab has one. They have only the store and the
 * settings in common.
 */
const notes = () => recordFamily<ListEntry>({ prefix: 'note', entry: Entry, idStart: 'n', openKey: 'note' });
const names = async () => (await notes().list()).map(({ name }) => name);

test('a list that can’t be read is never taken for an empty one, and keeps what it can’t understand', async () => {
  const family = notes();
  const id = await family.add({ text: 'a' }, { name: 'First' });
  // The number as id makes this entry one that the schema refuses. It must be missing from the
  // names, yet stay in the index through every later write.
  records.set('note:index', [...(records.get('note:index') as object[]), { id: 7, from: 'the future' }]);
  broken.get = 'note:index';
  await expect(family.list()).rejects.toThrow();
  await expect(family.add({ text: 'b' }, { name: 'Lost' })).rejects.toThrow();
  broken = {};
  // Nothing of the one that failed is left behind.
  expect([...records.keys()]).toEqual([`note:${id}`, 'note:index']);
  // Two families change the same index at once. Without taking turns, both would read the list
  // with one entry, and the later write would drop what the other added.
  await Promise.all([
    family.add({ text: 'c' }, { name: 'Second' }),
    notes().add({ text: 'd' }, { name: 'Third' }),
  ]);
  expect(await names()).toEqual(['Third', 'Second', 'First']);
  await family.remove(id);
  expect(records.get('note:index')).toContainEqual({ id: 7, from: 'the future' });
  expect(await names()).toEqual(['Third', 'Second']);
});

test('what is saved counts as later than what came from a device whose clock is ahead', async () => {
  const isSynced = ({ name }: ListEntry) => name === 'Synced';
  const family = recordFamily<ListEntry>({ prefix: 'note', entry: Entry, idStart: 'n', isSynced });
  const ahead = Date.now() + 600_000;
  // The third argument sets the time, so both entries begin ten minutes ahead of this device's
  // clock. The saves below give none.
  for (const name of ['Synced', 'Only here']) await family.putEntry(name, { name }, ahead);
  for (const { id } of await family.list()) await family.putEntry(id, {});
  // The list is not sorted by time: the entry that comes first here has the earlier one.
  const [here, synced] = await family.list();
  // Half a second is no difference for other devices.
  expect(synced!.updated).toBeGreaterThan(ahead + 500);
  // Elsewhere, a clock that was wrong once leaves no trace.
  expect(here!.updated).toBeLessThan(ahead);
});

/** An editor of one text with its sounds, as it is in one tab. Without `isSmall`, no setting holds its text. */
function tab({ isSmall = true } = {}) {
  const open = { id: null as string | null, name: 'Note' };
  const editor = { text: '', sounds: [] as object[] };
  const family = notes();
  // The timer only counts changes and knows whether a save is due; its save does nothing. What
  // gets stored here comes from direct calls of `save` and `leave`.
  const timer = autosave(async () => {});
  const keeper = projectKeeper<{ text: string; sounds: object[] }, ListEntry>({
    family,
    open,
    autosave: timer,
    hasContent: () => editor.text !== '',
    // A shallow copy: later typing doesn't reach a record that was taken, while the sounds remain
    // the very objects by which the keeper knows what is stored.
    record: () => ({ ...editor }),
    about: () => ({}),
    bulk: (record) => (record ?? editor).sounds,
    // Sounds are left out, so a change to them alone looks like no change unless the timer is told
    // of one.
    signs: ({ text }) => [text],
    ...(isSmall && { lastMoment: () => ({ text: editor.text }) }),
    async reopen(id) {
      if (!records.has(`note:${id}`)) return false;
      await show(id);
      return true;
    },
  });
  keeper.listen();
  const show = async (id: string) => {
    const stored = await keeper.read(id);
    if (!stored) throw new Error('There is none.');
    // The order matters: newer edits replace the fields of the record, and `null` adds nothing.
    // The record's `version` lands in the editor too, but each write puts its own over it.
    Object.assign(editor, stored.record, stored.lastMoment);
    // Must come before `noteOpened`, which files the sounds that were read under the open id.
    open.id = id;
    keeper.noteOpened(stored.version);
  };
  return { open, editor, keeper, show, timer };
}

test('of two tabs with one project, the later one goes on under another name', async () => {
  const first = tab();
  // Gives the project its id. Without one, `save` answers `undefined` and stores nothing.
  first.keeper.becomeNew('Note');
  first.editor.text = 'one';
  expect(await first.keeper.save()).toBe(true);
  const { id } = first.open;
  const second = tab();
  // What the other tab stores while this one still reads counts, too.
  const reading = second.show(id!);
  first.editor.text = 'one two';
  // The second tab has the text "one" or the newer one, depending on who was first. If it has the
  // older, its save below must find its signs unchanged and write nothing.
  await Promise.all([reading, first.keeper.save()]);
  // Without a change of its own, it leaves the other's work alone.
  expect(await second.keeper.save()).toBe(true);
  expect(second.open.id).toBe(id);
  // Now the signs differ from those noted at opening, so the next save can't be skipped and takes
  // a new id before it writes.
  second.editor.text = 'one three';
  expect(await second.keeper.save()).toBe(true);
  expect(second.open).toMatchObject({ name: 'Note (2)' });
  expect(document.getElementById('toastMsg')?.textContent).toBe(
    '“Note” was changed in another tab, too. What you do here is kept as “Note (2)”.',
  );
  expect(records.get(`note:${id}`)).toMatchObject({ text: 'one two' });
  expect(records.get(`note:${second.open.id}`)).toMatchObject({ text: 'one three' });
  expect(await names()).toEqual(['Note (2)', 'Note']);
});

test('of two tabs that store at the same time, neither loses its work', async () => {
  const [first, second] = [tab(), tab()];
  first.keeper.becomeNew('Note');
  first.editor.text = 'one';
  await first.keeper.save();
  await second.show(first.open.id!);
  first.editor.text = 'one, with a large file';
  second.editor.text = 'one two';
  // The first begins earlier, and writes longer.
  vi.mocked(Store.put).mockImplementationOnce(async (key, value) => {
    await second.keeper.save();
    records.set(key, structuredClone(value));
    return key;
  });
  await first.keeper.save();
  // What was written over is stored again as soon as that is known.
  await vi.waitFor(() => expect(second.timer.isDue()).toBe(true), { timeout: 30_000 });
  expect(first.timer.isDue()).toBe(false);
  await Promise.all([first.keeper.save(), second.keeper.save()]);
  expect(records.get(`note:${first.open.id}`)).toMatchObject({ text: 'one, with a large file' });
  expect(records.get(`note:${second.open.id}`)).toMatchObject({ text: 'one two' });
  expect(await names()).toEqual(['Note (2)', 'Note']);
});

test('what the store refuses is there again at the next visit', async () => {
  const { keeper, editor, open } = tab();
  keeper.becomeNew('Note');
  await keeper.save();
  editor.text = 'written late';
  // Only the record's key is refused; the list could still be written.
  broken.put = `note:${open.id}`;
  expect(await keeper.save()).toBe(false);
  expect(keeper.isLeftUnsaved()).toBe(true);
  broken = {};
  const later = tab();
  // The store still has the empty text. The late one comes from the setting, which was kept for
  // the version that this tab reads.
  await later.show(open.id!);
  expect(later.editor.text).toBe('written late');
  expect(await keeper.save()).toBe(true);
  expect([keeper.isLeftUnsaved(), localStorage.length]).toEqual([false, 1]);
});

test('what Undo brings back counts as unsaved until a save holds it again', async () => {
  const { keeper, editor, open, show } = tab();
  const [first, second] = [{ sound: 1 }, { sound: 2 }];
  // Puts these sounds into the editor and asks at once. They count by identity, so the same two
  // objects are used throughout.
  const stands = (sounds: object[]) => {
    editor.sounds = sounds;
    return keeper.isLeftUnsaved() ? 'unsaved' : 'stored';
  };
  keeper.becomeNew('Note');
  expect(stands([first, second])).toBe('unsaved');
  await keeper.save();
  expect(stands([first, second])).toBe('stored');
  // While the store is at work, its record may lose the sound at any moment.
  const meanwhile: string[] = [];
  vi.mocked(Store.put).mockImplementationOnce(async (key, value) => {
    // The old record holds both sounds, the coming one only the first. Until the write ends, just
    // what is in both counts as stored.
    meanwhile.push(stands([first]), stands([first, second]));
    records.set(key, structuredClone(value));
    return key;
  });
  editor.sounds = [first];
  await keeper.save();
  expect(meanwhile).toEqual(['stored', 'unsaved']);
  expect(stands([first, second])).toBe('unsaved');

  // A record that the store refuses leaves the one before it.
  broken.put = `note:${open.id}`;
  editor.sounds = [second];
  // The second sound was new to this record, so nothing counted as stored during the write. The
  // failure brings back the set from before, which has the first sound.
  expect(await keeper.save()).toBe(false);
  broken = {};
  editor.sounds = [first];
  await keeper.save();
  expect(stands([first])).toBe('stored');

  // What one project holds is in no other, and one that is opened again holds what was read.
  const { id } = open;
  keeper.becomeNew('Another');
  // The same object, but under a new id for which nothing is noted yet.
  expect(stands([first])).toBe('unsaved');
  await keeper.save();
  await show(id!);
  expect(keeper.isLeftUnsaved()).toBe(false);
  expect(stands([...editor.sounds, second])).toBe('unsaved');
});

test('the browser asks before a change is lost that waits for a slow save, or for a place beside another tab’s', async () => {
  // `dispatchEvent` answers `false` when a listener has prevented the default, so `true` here
  // means that the browser would ask. An event that isn't cancelable could never tell.
  const leave = () => !dispatchEvent(new Event('beforeunload', { cancelable: true }));
  const { keeper, editor, open, timer } = tab({ isSmall: false });
  const change = (text: string) => {
    editor.text = text;
    timer.soon();
  };
  keeper.becomeNew('Note');
  change('one');
  // A project with a sound can't get a place of its own while the page closes. Without one, the
  // last question below would not be asked.
  editor.sounds = [{}];
  await keeper.save();
  let store = () => {};
  // This write stays open until `store` is called, and leaves the records as they were.
  vi.mocked(Store.put).mockImplementationOnce((key) => new Promise((resolve) => (store = () => resolve(key))));
  change('one two');
  const saving = keeper.save();
  // A save takes the record only when its turn comes. Changing the text before that would put the
  // change into this very save.
  await vi.waitFor(() => expect(Store.put).toHaveBeenLastCalledWith(`note:${open.id}`, expect.anything()));
  expect(leave()).toBe(false);
  change('one two three');
  // The third text came after the record was taken, and this editor has no `lastMoment` to keep it
  // in a setting.
  expect(leave()).toBe(true);
  store();
  await saving;
  await keeper.save();
  expect(leave()).toBe(false);

  const other = tab({ isSmall: false });
  await other.show(open.id!);
  Object.assign(other.editor, { text: 'four' });
  await other.keeper.save();
  // Another tab has gone on with the project, but nothing was changed here since, so nothing would
  // be lost.
  expect(leave()).toBe(false);
  change('five');
  expect(leave()).toBe(true);
});

test('the last moment stays until the store has it, and never comes back after that', () => {
  const edits = { text: 'a' };
  // Two versions, as while a save is under way: the one in the store and the one being written.
  // Either may be found at the next visit.
  keepLastMoment('note', 'n1', ['old', 'coming'], edits);
  expect(lastMomentOf('note', 'n2', 'old')).toBeNull();
  expect(lastMomentOf('note', 'n1', 'old')).toEqual(edits);
  // This save was under way already, without the last edits.
  forgetLastMoment('note', 'n1', 'coming');
  expect(lastMomentOf('note', 'n1', 'coming')).toEqual(edits);
  // The project has gone on meanwhile: what is stored is newer, whatever the clock says.
  expect(lastMomentOf('note', 'n1', 'newer')).toBeNull();
  forgetLastMoment('note', 'n1', 'newer');
  expect(lastMomentOf('note', 'n1', 'coming')).toBeNull();
});

test('what is left behind is stored as it was, and is no more saved under what comes next', async () => {
  const { keeper, editor, open, timer } = tab();
  keeper.becomeNew('First');
  const first = open.id;
  editor.text = 'one';
  const saving = keeper.save();
  open.name = 'First, renamed';
  await saving;
  expect(await names()).toEqual(['First, renamed']);

  editor.text = 'one, with a last change';
  timer.soon();
  // The record is taken before `leave` returns, so the text set on the next line doesn't get into
  // it, although the write comes later.
  const left = keeper.leave();
  editor.text = 'two';
  keeper.becomeNew('Second');
  // Reading it again waits until it is there.
  const reading = keeper.read(first!);
  expect(await Promise.all([left, keeper.save()])).toEqual([true, true]);
  expect((await reading)?.record).toMatchObject({ text: 'one, with a last change' });
  expect(records.get(`note:${open.id}`)).toMatchObject({ text: 'two' });
  expect(await names()).toEqual(['Second', 'First, renamed']);

  // A failure belongs to what was left, not to what is open now.
  editor.text = 'two, lost';
  timer.soon();
  broken.put = `note:${open.id}`;
  const lost = keeper.leave();
  keeper.becomeNew('Third');
  // `leave` reports its failure only through this answer. The mark for a refused save stays unset,
  // since it would speak of the project that is open now.
  expect(await lost).toBe(false);
  expect(keeper.isLeftUnsaved()).toBe(false);

  // Nobody has touched this one, nor is it stored.
  editor.text = 'three';
  // No change was announced, but a new project has no signs of a stored state, and that alone
  // makes `leave` write it.
  expect(await keeper.leave()).toBe(true);
  expect(await names()).toContain('Third');
});

test('a project that couldn’t be deleted is saved with its last changes', async () => {
  const { keeper, editor, open, timer } = tab();
  keeper.becomeNew('Note');
  const { id } = open;
  editor.text = 'one';
  await keeper.save();
  editor.text = 'one two';
  timer.soon();
  // By then `remove` has cleared the open id and cancelled the timer. The failure must undo both,
  // or the last change would never be stored.
  vi.mocked(Store.del).mockRejectedValueOnce(new Error('busy'));
  await expect(keeper.remove(id!)).rejects.toThrow();
  expect([open.id, timer.isDue()]).toEqual([id, true]);
  expect(await keeper.leave()).toBe(true);
  expect(records.get(`note:${id}`)).toMatchObject({ text: 'one two' });
});

test('a tab that is closed leaves its last change to the others, also to one that was faster', async () => {
  const [first, second] = [tab(), tab()];
  first.keeper.becomeNew('Note');
  first.editor.text = 'one';
  await first.keeper.save();
  await second.show(first.open.id!);
  // The store still takes what a closing page has given it, but nothing runs there any more.
  vi.mocked(Store.put).mockImplementationOnce((key, value) => {
    records.set(key, structuredClone(value));
    return new Promise(() => {});
  });
  // Both tabs listen to the same window. Nothing is newer yet, but from now on the first tab takes
  // over what another one stores, until somebody acts in it.
  dispatchEvent(new Event('focus'));
  second.editor.text = 'one two';
  // Not awaited, since this save never ends.
  void second.keeper.save();
  await vi.waitFor(() => expect(records.get(`note:${first.open.id}`)).toMatchObject({ text: 'one two' }));
  dispatchEvent(new Event('pagehide'));
  await vi.waitFor(() => expect(first.editor.text).toBe('one two'));
  first.editor.text = 'one two three';
  // Reading the project again has noted its new version, so the first tab is no longer behind and
  // keeps the name.
  expect(await first.keeper.save()).toBe(true);
  expect(first.open.name).toBe('Note');
});

test('a project that was only looked at in another tab has not changed', async () => {
  const [first, second] = [tab(), tab()];
  first.keeper.becomeNew('Note');
  first.editor.text = 'one';
  await first.keeper.save();
  await second.show(first.open.id!);
  // The record is written, but with equal signs and no counted change it is not announced as news,
  // so the first tab isn't overtaken.
  expect(await second.keeper.save()).toBe(true);
  first.editor.text = 'one two';
  expect(await first.keeper.save()).toBe(true);
  expect(first.open.name).toBe('Note');
  // What shows in no sign is told by whoever changes it.
  await second.show(first.open.id!);
  // The text is the same as before. Only the count of changes has moved, and that is enough to
  // make this save a change for the other tab.
  second.timer.soon();
  await second.keeper.save();
  first.editor.text = 'one two three';
  await first.keeper.save();
  expect(first.open.name).toBe('Note (2)');
});
