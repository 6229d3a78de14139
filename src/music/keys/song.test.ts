// @vitest-environment happy-dom
import { beforeEach, expect, it } from 'vitest';
import { chordNotes, ksChordFill } from './chords';
import {
  exchangeSong,
  ksAddPart,
  ksLoadSaved,
  ksPushUndo,
  ksRedo,
  ksSave,
  ksUndo,
  ksUndoSong,
  restoreSong,
  songOf,
  startEmptySong,
} from './song';
import { currentPart, isPartAudible, KS, ksStepSeconds } from './state';

// KS lives in the module and outlasts a test, so each test begins from the same song. The toast
// elements stand in for the page's own, and an empty store means no song from a last visit.
beforeEach(() => {
  document.body.innerHTML = '<div id="toast"><span id="toastMsg"></span><button id="toastAct"></button></div>';
  localStorage.clear();
  // startEmptySong leaves tempo, key, scale and beat as they were, so they have to be set here
  // first. Its three parts then get the ids 1, 2 and 3.
  restoreSong({
    bpm: 100,
    bars: 4,
    key: 0,
    scale: 'major',
    len: 2,
    parts: [],
    cur: 0,
    nextId: 1,
    withBeat: false,
  });
  startEmptySong();
});

it('brings back the song of the last visit, whatever somebody has made of it', () => {
  expect(ksLoadSaved()).toBe(false);
  KS.parts[2]!.notes = [{ p: 60, s: 3, l: 2 }];
  KS.cur = 2;
  ksSave();
  const stored = JSON.parse(localStorage.getItem('velmoran.keys')!);
  startEmptySong();
  expect(ksLoadSaved()).toBe(true);
  expect(currentPart()).toMatchObject({ name: 'Melody', notes: [{ p: 60, s: 3, l: 2 }] });

  // Nothing of it may stop the page, or leave parts without an instrument.
  const strange = {
    ...stored,
    bpm: 1e9,
    bars: 1e6,
    cur: 99,
    parts: [{ ...stored.parts[0], inst: 'kazoo', vol: 50 }],
  };
  localStorage.setItem('velmoran.keys', JSON.stringify(strange));
  expect(ksLoadSaved()).toBe(true);
  // Each field is mended by itself: the tempo is clamped to 220, a number of bars that isn't
  // offered becomes 4, and the volume is clamped to 1.2. The schema lets cur 99 through;
  // restoreSong then clamps it to the only part, 0.
  expect(KS).toMatchObject({ bpm: 220, bars: 4, cur: 0, parts: [{ inst: 'piano', vol: 1.2 }] });
  // Set directly, this tempo gets past the schema, so ksStepSeconds itself must still give a short
  // step.
  KS.bpm = 0;
  expect(ksStepSeconds()).toBeLessThan(1);

  // One has no parts, one has notes that are no list, and one isn't JSON. Parts and notes have no
  // fallback, so the whole song is refused.
  for (const useless of ['{"parts":[]}', '{"parts":[{"notes":7}]}', '{']) {
    localStorage.setItem('velmoran.keys', useless);
    expect(ksLoadSaved()).toBe(false);
  }
});

it('takes back the last sixty changes of the parts', () => {
  for (let i = 1; i <= 61; i++) {
    ksPushUndo();
    KS.parts[0]!.name = `Change ${i}`;
  }
  // Of 61 steps the oldest, with the name from before Change 1, has been dropped. Sixty undos
  // therefore end at Change 1, and the other ten find an empty list.
  for (let i = 0; i < 70; i++) ksUndo();
  expect(KS.parts[0]!.name).toBe('Change 1');
});

it('takes back another song together with its tempo and key', () => {
  Object.assign(KS, { bpm: 84, key: 2, scale: 'minor', cur: 2 });
  exchangeSong(
    songOf([{ inst: 'drums', notes: [] }], { bpm: 124, key: 5, scale: 'major', bars: 8, withBeat: true }),
    null,
  );
  // This step lies on top of the one for the exchange, so the first undo takes back only the name
  // and the second brings back the whole earlier song.
  ksPushUndo();
  KS.parts[0]!.name = 'Loud drums';
  ksUndo();
  expect(KS).toMatchObject({ bpm: 124, key: 5, parts: [{ name: 'Drum kit' }] });
  ksUndo();
  const whole = { bpm: 84, key: 2, scale: 'minor', bars: 4, cur: 2, withBeat: false };
  expect(KS).toMatchObject(whole);
  expect(currentPart()?.name).toBe('Melody');
  // A message about the new song takes back what was done to that, too.
  exchangeSong(songOf([{ inst: 'piano', notes: [] }], { bpm: 60 }), null);
  for (const name of ['One', 'Two']) {
    ksPushUndo();
    KS.parts[0]!.name = name;
  }
  // The two renamings above the exchange are cut off the list without being shown, then one undo
  // restores the song from before.
  ksUndoSong();
  expect(KS).toMatchObject(whole);
});

it('builds chords on the song’s scale', () => {
  expect(chordNotes(0)).toEqual([60, 64, 67]);
  expect(chordNotes(5, 4, true)).toEqual([69, 72, 76, 79]);
  Object.assign(KS, { key: 9, scale: 'minor' });
  expect(chordNotes(0)).toEqual([69, 72, 76]);
  // On the blues scale the chord on A gets a major third, 73 instead of 72.
  KS.scale = 'blues';
  expect(chordNotes(0)).toEqual([69, 73, 76]);
});

it('fills parts as their instruments play', () => {
  KS.scale = 'chromatic';
  ksChordFill('minor', 'arp');
  expect(KS.scale).toBe('minor');
  expect(document.getElementById('toastMsg')?.textContent).toBe('Dark (i VI III VII) in C minor');
  const notes = currentPart()!.notes;
  expect(notes.slice(0, 8).map(({ p }) => p)).toEqual([60, 63, 67, 75, 67, 63, 60, 63]);
  // Step 62 with length 2 ends at 64, exactly the end of four bars of 16 steps.
  expect(notes.at(-1)).toMatchObject({ s: 62, l: 2 });

  KS.cur = KS.parts.indexOf(ksAddPart('upright'));
  ksChordFill('minor', 'bass');
  const bass = currentPart()!.notes;
  // These are the roots of i, VI, III and VII in C minor: C, A flat, E flat and B flat.
  expect([0, 5, 10, 15].map((i) => bass[i]?.p)).toEqual([36, 44, 39, 46]);
  ksUndo();
  expect(currentPart()!.notes).toEqual([]);
});

it('lets a solo be heard alone, also when it is muted', () => {
  const audible = () => KS.parts.map(isPartAudible);
  KS.parts[0]!.mute = true;
  expect(audible()).toEqual([false, true, true]);
  KS.parts[0]!.solo = true;
  expect(audible()).toEqual([true, false, false]);
});

it('gives each part an id of its own, whatever a file says', () => {
  const twins = [1, 1, 2].map(
    (id) => ({ id, name: 'A', inst: 'piano', notes: [], mute: false, vol: 0.8 }) as const,
  );
  // The next id rises to 3 first, past the highest in use. The second twin takes 3 and the added
  // part 4, which makes 1, 3, 2 and 4.
  restoreSong({ ...songOf([]), parts: structuredClone(twins) as never, nextId: 1 });
  ksAddPart('bass');
  expect(new Set(KS.parts.map(({ id }) => id)).size).toBe(4);
});

it('redoes what was taken back, until something else changes', () => {
  const write = (pitch: number) => {
    ksPushUndo();
    KS.parts[0]!.notes.push({ p: pitch, s: 0, l: 1 });
  };
  const pitches = () => KS.parts[0]!.notes.map(({ p }) => p);
  for (const pitch of [60, 62, 64]) write(pitch);
  ksUndo();
  ksUndo();
  ksRedo();
  expect(pitches()).toEqual([60, 62]);
  // A press that changed nothing leaves no step, and all can still be redone.
  ksPushUndo();
  // Redo depends on whether the parts still are as the last undo or redo left them, not on whether
  // a step was pushed.
  KS.undo.pop();
  ksRedo();
  ksRedo();
  expect(pitches()).toEqual([60, 62, 64]);
  ksUndo();
  write(67);
  ksRedo();
  expect(pitches()).toEqual([60, 62, 67]);
  ksUndo();
  ksUndo();
  // The undo after writing 67 emptied the stale redo list. Had the step with 64 stayed at its
  // bottom, the third of these would bring it back.
  for (let i = 0; i < 5; i++) ksRedo();
  expect(pitches()).toEqual([60, 62, 67]);
});
