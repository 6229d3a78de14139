// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from 'vitest';
import { once, Store } from '../../shell';
import { type BeatHit, beatHits } from '../keys/operations';
import { keepOwnBeat, ksPushUndo, ksRedo, ksSave, ksUndo, songOf, startEmptySong } from '../keys/song';
import { KS } from '../keys/state';
import { keptKind, pjList, pjOpen, pjSaveNow } from './kinds';
import { installSongs, replaceSong } from './songs';

/**
 * Installing extends shared hooks, so it happens once for all tests here; whichever test runs
 * first triggers it. Editor state therefore outlives a single test, unlike the records.
 */
const install = once(async () => installSongs());
const records = new Map<string, unknown>();
let isFull = false;

vi.mock('./buttons', () => ({ addProjectButtons: () => {} }));

beforeEach(() => {
  records.clear();
  isFull = false;
  // Copies are made on the way in and out, as a real store does. Without them, later changes to
  // the notes in place would reach the stored records and the checks would prove nothing.
  vi.spyOn(Store, 'get').mockImplementation(async (key) => structuredClone(records.get(key)));
  vi.spyOn(Store, 'put').mockImplementation(async (key, value) => {
    // Stands for a store without room: writes fail while reads go on working.
    if (isFull) throw new Error('quota');
    records.set(key, structuredClone(value));
    return key;
  });
  // The callback is the last argument whether or not options are passed. It runs at once, so this
  // lock doesn't keep two callers apart.
  vi.stubGlobal('navigator', {
    locks: { request: async (...given: unknown[]) => (given.at(-1) as () => unknown)() },
  });
  document.body.innerHTML = `<div id="toast"><span id="toastMsg"></span><button id="toastAct"></button></div>
    <section id="view-keys" hidden></section><div id="ksScroll"></div>`;
  startEmptySong();
});

/**
 * The only note's pitch equals the tempo, so either number tells which song is open.
 */
const song = (bpm: number) => songOf([{ inst: 'piano', notes: [{ p: bpm, s: 0, l: 4 }] }], { bpm });
const names = async () => (await pjList('keys')).map(({ name }) => name);

test('a finished song takes the place of the open one, which is kept, and Undo brings it back with its project', async () => {
  // What the last visit left is still on its way when somebody opens a file.
  const last = { ...song(90), name: 'Mine', version: 'v' };
  records.set('pj:keys:a1', last);
  records.set('pj:keys:index', [{ id: 'a1', name: 'Mine', updated: 1 }]);
  localStorage.setItem('velmoran.pj.keys', 'a1');
  await install();
  const { open } = keptKind('keys');
  // Installing starts the resuming without waiting for it, so this call comes in while the stored
  // song may still be loading.
  expect(await replaceSong(song(120))).toBe(true);
  // The new song has no project until it is first saved; hence the null.
  expect([KS.bpm, open.id]).toEqual([120, null]);
  await pjSaveNow('keys');
  // One project was stored when the fresh name was made, and the count plus one gives "Song 2".
  expect(await names()).toEqual(['Song 2', 'Mine']);

  // Also for who looks into Projects right after that.
  ksUndo();
  expect(await pjSaveNow('keys')).toBe('a1');
  expect(open.name).toBe('Mine');
  expect(await names()).toEqual(['Song 2', 'Mine']);
  expect(KS.parts[0]!.notes[0]!.p).toBe(90);

  // A full store: the user is asked, and stays with the old song.
  isFull = true;
  // A change that the store doesn't have yet, so keeping the old song needs a write, and that
  // write fails.
  KS.bpm = 91;
  ksSave();
  const answer = replaceSong(song(60));
  await vi.waitFor(() => expect(document.querySelector('.modal')?.textContent).toContain('Leave this song?'));
  [...document.querySelectorAll<HTMLButtonElement>('.modal button')]
    .find((b) => b.textContent === 'Cancel')!
    .click();
  expect(await answer).toBe(false);
  expect([KS.bpm, open.name]).toEqual([91, 'Mine']);

  // All its notes are deleted: so it is the next time.
  isFull = false;
  KS.parts = KS.parts.map((part) => ({ ...part, notes: [] }));
  // An emptied song still saves into its own project; the id stays and the stored notes become an
  // empty list.
  expect(await pjSaveNow('keys')).toBe('a1');
  expect(records.get('pj:keys:a1')).toMatchObject({ parts: [{ notes: [] }] });
});

test('one Undo too many loses nothing of a new song: Redo brings it back with its edits and its project', async () => {
  await install();
  const { open } = keptKind('keys');
  const pitches = () => KS.parts[0]!.notes.map(({ p }) => p);
  await replaceSong(song(90), 'Old');
  await pjSaveNow('keys');
  expect(await replaceSong(song(120), 'New')).toBe(true);
  // Each round is one step to undo. With the exchange of songs before them, that makes three steps
  // back to the old song.
  for (const p of [60, 62]) {
    ksPushUndo();
    KS.parts[0]!.notes.push({ p, s: 0, l: 1 });
    ksSave();
  }
  // Changed without a step of its own, so Redo has to bring back the state as it was left, not
  // just the recorded steps.
  KS.bpm = 121;
  await pjSaveNow('keys');

  for (let i = 0; i < 3; i++) ksUndo();
  // The song changes at once, but its project follows asynchronously, so the name has to be waited
  // for.
  await vi.waitFor(() => expect(open.name).toBe('Old'));
  expect([KS.bpm, pitches()]).toEqual([90, [90]]);
  ksRedo();
  // Nobody waits for the store between two presses.
  ksUndo();
  // The first press brings the new song back with pitch 120 alone, the next two add 60 and 62.
  for (let i = 0; i < 3; i++) ksRedo();
  expect([KS.bpm, pitches()]).toEqual([121, [120, 60, 62]]);
  await vi.waitFor(() => expect(open.name).toBe('New'));
  await pjSaveNow('keys');
  expect((await names()).slice(0, 2)).toEqual(['New', 'Old']);
  const [newOne, oldOne] = await pjList('keys');
  expect(records.get(`pj:keys:${newOne!.id}`)).toMatchObject({
    bpm: 121,
    parts: [{ notes: [{}, {}, { p: 62 }] }],
  });
  expect(records.get(`pj:keys:${oldOne!.id}`)).toMatchObject({ bpm: 90, parts: [{ notes: [{ p: 90 }] }] });
});

test('a song keeps the beat that it was written to when the beat maker holds another one; Undo takes that over', async () => {
  // The hook reads this variable at each call, so assigning it plays the part of another beat in
  // the beat maker.
  let hits: BeatHit[] = [{ drum: 'kick', step: 0, accent: true }];
  beatHits.extend('test', () => () => hits);
  await install();
  await replaceSong({ ...song(90), bars: 2, withBeat: true }, 'With beat');
  await pjSaveNow('keys');
  const { id } = keptKind('keys').open;
  const drums = () => KS.parts.flatMap(({ inst, notes }) => (inst === 'drums' ? notes.map(({ s }) => s) : []));
  // A change of the same beat is heard in the song.
  hits = [...hits, { drum: 'kick', step: 8, accent: false }];
  ksSave();
  // While the beat plays along, the song has no drum notes of its own, only the flag.
  expect([drums(), KS.withBeat]).toEqual([[], true]);
  await pjSaveNow('keys');
  await replaceSong(song(60), 'Next');
  hits = [{ drum: 'snare', step: 4, accent: false }];
  expect(await pjOpen('keys', id!)).toBe(true);
  // The beat it was saved with, steps 0 and 8, is written out over two bars of 16 steps: 0, 8, 16
  // and 24. The flag goes off, so the snare doesn't play along as well.
  expect([drums(), KS.withBeat]).toEqual([[0, 8, 16, 24], false]);

  await replaceSong({ ...song(60), withBeat: true });
  hits = [];
  keepOwnBeat();
  // The beat maker is empty by now, so these notes come from the snare that the song was opened
  // with: step 4, and 4 + 16 = 20.
  expect([drums(), KS.withBeat]).toEqual([[4, 20], false]);
  ksUndo();
  expect([drums(), KS.withBeat]).toEqual([[], true]);
  // There is no beat now: the next one plays along.
  hits = [{ drum: 'kick', step: 0, accent: true }];
  keepOwnBeat();
  // With no former beat to hold on to, nothing is written out and the flag stays on.
  expect([drums(), KS.withBeat]).toEqual([[], true]);
});

test('of two songs that come in at once, each is kept before the next one takes its place', async () => {
  await install();
  await replaceSong(song(90), 'First');
  // Both would keep the same song, and the later one find it gone.
  const both = Promise.all([replaceSong(song(100), 'Second'), replaceSong(song(110), 'Third')]);
  expect(await both).toEqual([true, true]);
  expect(KS.bpm).toBe(110);
  await pjSaveNow('keys');
  // The second song was open only between the two exchanges, yet it has a project of its own.
  expect((await names()).slice(0, 3)).toEqual(['Third', 'Second', 'First']);
});
