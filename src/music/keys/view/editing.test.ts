// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from 'vitest';
import { showToast } from '../../../shell';
import { beatHits } from '../operations';
import { ksAddPart, ksRedo, ksUndo } from '../song';
import { currentPart, KS, type PianoRollNote } from '../state';
import { pressGrid } from './gestures';
import { pitchToY, stepToX } from './grid';
import { pressNoteKey } from './note-keys';
import { fixToKey, ROLL } from './notes';
import { flip, setBars, setInstrument, setVolume } from './song-actions';

// No sound in these tests. The preview still returns a promise, as its callers expect.
vi.mock('../playback', () => ({ ksPreviewNote: vi.fn(async () => {}), ksStop: vi.fn() }));
// The rest of the shell stays real; only the toast is a spy, so that its text can be checked.
vi.mock(import('../../../shell'), async (original) => ({ ...(await original()), showToast: vi.fn() }));

const note = (p: number, s: number, l = 2): PianoRollNote => ({ p, s, l, v: 0.8 });

/**
 * Pitch, start and length of each note in the current part, in stored order. Velocity is left out.
 */
function notes(): number[][] {
  return (currentPart()?.notes ?? []).map(({ p, s, l }) => [p, s, l]);
}

/** In the middle of a cell; `right` moves it towards the cell's end. */
const at = (pitch: number, step: number, right = 0) => ({
  x: stepToX(step) + KS.cellW / 2 + right,
  y: pitchToY(pitch) + KS.rowH / 2,
});

interface How {
  select?: boolean;
  add?: boolean;
  cancel?: boolean;
}

/**
 * Without `to`, both points are the same object and `move` is not called: a plain click. A gesture
 * may be null, as when a press only changes the selection, and then nothing follows.
 */
function drag(
  from: ReturnType<typeof at>,
  to = from,
  { select = false, add = false, cancel = false }: How = {},
) {
  const gesture = pressGrid({ at: from, touch: false, select, add });
  if (to !== from) gesture?.move(to);
  if (cancel) gesture?.cancel();
  else gesture?.end();
}

/**
 * A plain object with the key and the modifiers, not a real event, so methods such as
 * preventDefault are absent.
 */
const press = (key: string, held: Partial<KeyboardEvent> = {}) =>
  pressNoteKey({
    key,
    ctrlKey: false,
    metaKey: false,
    altKey: false,
    shiftKey: false,
    ...held,
  } as KeyboardEvent);

beforeEach(() => {
  document.body.innerHTML = '<div id="ksScroll"></div>';
  // KS is shared by all tests, so what one of them changes has to be put back here. Four bars give
  // 64 steps, and key 0 in major is C major, on which the expected pitches rest.
  Object.assign(KS, {
    parts: [],
    bars: 4,
    key: 0,
    scale: 'major',
    len: 2,
    cur: 0,
    start: 0,
    undo: [],
    lastVel: null,
  });
  KS.sel.clear();
  ROLL.stayInKey = true;
  ksAddPart('piano');
});

// Six changes are made here: three notes drawn, one stretched, one moved and one deleted. Each
// must be exactly one step to undo, however the pointer moved.
test('notes are drawn, stretched, moved and deleted, and every step can be undone', () => {
  drag(at(60, 0));
  // Three cells to the right add three steps to the usual two, which makes 5.
  drag(at(62, 4), at(62, 7));
  expect(notes()).toEqual([
    [60, 0, 2],
    [62, 4, 5],
  ]);
  // The next note is as long as the last one that was drawn.
  drag(at(64, 16));
  expect(notes()[2]).toEqual([64, 16, 5]);
  // By its right end
  drag(at(60, 1, 10), at(60, 4, 10));
  expect(notes()[0]).toEqual([60, 0, 5]);
  // Taken by its second step and dropped on step 9, the note moves by 8 steps, so it starts at 8
  // and not at 9.
  drag(at(60, 1), at(67, 9));
  expect(notes()[0]).toEqual([67, 8, 5]);
  // A click on a note that is not one of several selected deletes it.
  drag(at(67, 8));
  expect(notes()).toHaveLength(2);
  // The first undo brings the deleted note back, the second returns it to pitch 60 and step 0. The
  // four below take back the stretch and the three drawings.
  ksUndo();
  ksUndo();
  expect(notes()[0]).toEqual([60, 0, 5]);
  for (let i = 0; i < 4; i++) ksUndo();
  expect(notes()).toEqual([]);
});

test('what is cancelled, or was no more than a click, leaves nothing to undo', () => {
  // Set directly, so that the undo list is still empty when the gestures begin.
  currentPart()!.notes = [note(60, 0), note(64, 0), note(67, 0)];
  drag(at(60, 0), at(72, 9), { cancel: true });
  drag(at(50, 3), at(50, 9), { cancel: true });
  KS.sel = new Set(currentPart()!.notes);
  // With several notes selected, a click on one keeps only that one selected instead of deleting
  // it.
  drag(at(64, 0));
  expect([...KS.sel].map(({ p }) => p)).toEqual([64]);
  // A click at the right end begins a stretch that never happens, so it neither deletes nor saves
  // an undo step.
  drag(at(60, 1, 10));
  expect(notes()).toEqual([
    [60, 0, 2],
    [64, 0, 2],
    [67, 0, 2],
  ]);
  expect(KS.undo).toEqual([]);
});

test('notes stay within the song and the grid', () => {
  KS.len = 16;
  // Step 63 is the last of 64, so there is room for one step only. The length for later notes
  // stays 16, because the note was cut by the song's end and not by the user.
  drag(at(60, 63));
  expect(notes()).toEqual([[60, 63, 1]]);
  expect(KS.len).toBe(16);
  drag(at(60, 64));
  expect(notes()).toHaveLength(1);

  currentPart()!.notes = [note(40, 2), note(60, 10)];
  KS.sel = new Set(currentPart()!.notes);
  // The drag asks for 24 semitones down and 10 steps back. The note at 40 can only go down 4 and
  // back 2, so both notes do that and keep their distance.
  drag(at(60, 10), at(36, 0));
  expect(notes()).toEqual([
    [36, 0, 2],
    [56, 8, 2],
  ]);
  press('ArrowDown');
  press('ArrowLeft');
  expect(notes()[1]).toEqual([56, 8, 2]);
  // With Shift the arrows go a whole bar or an octave: step 8 becomes 24 and pitch 56 becomes 68.
  press('ArrowRight', { shiftKey: true });
  press('ArrowUp', { shiftKey: true });
  expect(notes()[1]).toEqual([68, 24, 2]);
});

test('new notes go to the key, but drums stay where they are', () => {
  // 61 and 66 lie just between two notes of C major, and the lower one wins. 60 is in the key and
  // stays.
  expect([61, 66, 60].map(fixToKey)).toEqual([60, 65, 60]);
  drag(at(61, 0));
  // A single note snaps while it is moved: 63 becomes 62.
  drag(at(60, 0), at(63, 0));
  expect(notes()).toEqual([[62, 0, 2]]);
  setInstrument('drums');
  drag(at(37, 8));
  expect(notes()[1]).toEqual([37, 8, 1]);
});

test('a box selects what it touches; copies end with the song', () => {
  currentPart()!.notes = [note(60, 0, 4), note(64, 8, 4), note(72, 8, 4)];
  // The box covers pitches 59 to 65 from step 3 on. The note at 60 lasts until step 4, so it is
  // touched although it starts outside; 72 is too high.
  drag(at(65, 3), at(59, 9), { select: true });
  expect([...KS.sel].map(({ p }) => p)).toEqual([60, 64]);
  // Select-clicks switch one note at a time: 72 joins, 60 leaves.
  drag(at(72, 8), undefined, { select: true });
  drag(at(60, 0), undefined, { select: true });
  expect([...KS.sel].map(({ p }) => p)).toEqual([64, 72]);

  KS.sel = new Set(currentPart()!.notes.slice(0, 2));
  // The two notes span steps 0 to 12, so their copies start 12 steps later. The copies are then
  // the selection, which is why Delete removes them and not the originals.
  press('d', { ctrlKey: true });
  expect(notes().slice(3)).toEqual([
    [60, 12, 4],
    [64, 20, 4],
  ]);
  press('Delete');
  press('a', { ctrlKey: true });
  press('c', { ctrlKey: true });
  expect(showToast).toHaveBeenLastCalledWith('Copied 3 notes');
  KS.sel.clear();
  // Pasted at 54, the later two notes begin at 62 and are cut to the 2 steps left before 64.
  KS.start = 54;
  press('v', { ctrlKey: true });
  expect(notes().slice(3)).toEqual([
    [60, 54, 4],
    [64, 62, 2],
    [72, 62, 2],
  ]);
  KS.sel.clear();
  // From 60 the later two would begin at 68, past the end, so only the first is pasted, with its
  // full length.
  KS.start = 60;
  press('v', { metaKey: true });
  expect(notes().slice(6)).toEqual([[60, 60, 4]]);
});

test('a shorter song keeps what it has room for', () => {
  currentPart()!.notes = [note(60, 0, 16), note(62, 12, 8), note(64, 16)];
  KS.start = 20;
  // One bar is 16 steps: the second note is cut from 8 to 4, the third would start at 16 and goes,
  // and the start moves to the last step, 15.
  setBars(1);
  expect(notes()).toEqual([
    [60, 0, 16],
    [62, 12, 4],
  ]);
  expect(KS.start).toBe(15);
  ksUndo();
  expect(KS.bars).toBe(4);
  expect(notes()).toHaveLength(3);
});

test('undo takes back one thing at a time, also what was set for a part', () => {
  const part = () => {
    const { inst, mute, vol, notes } = currentPart()!;
    return [inst, mute, vol, notes.length];
  };
  drag(at(60, 0));
  // Volume changes in a row, as a dragged slider makes them, count as one step to undo.
  for (const volume of [0.7, 0.6, 0.5]) setVolume(volume);
  flip('mute');
  setInstrument('lead');
  expect(part()).toEqual(['lead', true, 0.5, 1]);
  const before = [1, 2, 3, 4].map(() => {
    ksUndo();
    return part();
  });
  expect(before).toEqual([
    ['piano', true, 0.5, 1],
    ['piano', false, 0.5, 1],
    ['piano', false, 0.8, 1],
    ['piano', false, 0.8, 0],
  ]);
});

test('drum hits are short, and other notes are as long as before, whatever led away from the drums', () => {
  // The drum hit of length 1 must not replace the chosen 4, even when undo and not the menu leads
  // back to the piano.
  KS.len = 4;
  setInstrument('drums');
  drag(at(36, 0));
  expect(notes()).toEqual([[36, 0, 1]]);
  ksUndo();
  ksUndo();
  drag(at(60, 0));
  expect(notes()).toEqual([[60, 0, 4]]);
});

test('a part is named after its instrument until somebody names it', () => {
  setInstrument('lead');
  expect(currentPart()?.name).toBe('Synth lead');
  // A name that is no longer the instrument's own counts as given by the user and survives the
  // next change.
  currentPart()!.name = 'Solo';
  setInstrument('piano');
  expect(currentPart()?.name).toBe('Solo');
});

test('an empty part that becomes drums takes over the beat, which no longer plays along', () => {
  // One bar of beat with two hits. Two bars of song repeat it 16 steps later, and accented hits
  // come out louder.
  beatHits.extend('test', () => () => [
    { drum: 'kick', step: 0, accent: true },
    { drum: 'hat', step: 15, accent: false },
  ]);
  KS.bars = 2;
  KS.withBeat = true;
  setInstrument('drums');
  expect(currentPart()?.notes).toEqual([
    { p: 36, s: 0, l: 1, v: 0.95 },
    { p: 42, s: 15, l: 1, v: 0.65 },
    { p: 36, s: 16, l: 1, v: 0.95 },
    { p: 42, s: 31, l: 1, v: 0.65 },
  ]);
  // Notes and the beat switch must change together in undo and redo, or the beat would be heard
  // twice or not at all.
  const heard = () => [currentPart()?.notes.length, KS.withBeat];
  expect(heard()).toEqual([4, false]);
  ksUndo();
  expect(heard()).toEqual([0, true]);
  ksRedo();
  expect(heard()).toEqual([4, false]);
});
