/** Keeping the song, its parts, and taking changes back. */
import * as v from 'valibot';
import { DRUM_SOUNDS } from '../../audio/dsp';
import { clamp, endOffer, operation, readSetting, showToast, writeSetting } from '../../shell';
import { withOwnBeat } from './beat-notes';
import { INSTR, type InstrumentKey, isInstrument } from './instruments/bank';
import { beatHits, ksSyncUi } from './operations';
import {
  KS,
  MAX_BPM,
  MIN_BPM,
  type PianoRollPart,
  type PianoRollSong,
  SCALES,
  SONG_BARS,
  type SongScale,
  STEPS_PER_BAR,
  songSteps,
} from './state';

const SETTING = 'velmoran.keys';
const MAX_UNDO = 60;

/** Appends a part; whoever wants it shown sets `KS.cur`. */
export function ksAddPart(inst: InstrumentKey, name: string = INSTR[inst].name): PianoRollPart {
  const part: PianoRollPart = { id: KS.nextId++, name, inst, notes: [], mute: false, vol: 0.8 };
  KS.parts.push(part);
  return part;
}

/** A part that was written, or read from a file. */
export type WrittenPart = Pick<PianoRollPart, 'inst' | 'notes'> & Partial<Omit<PianoRollPart, 'id'>>;

/** A song of these parts. What isn't said about it is as in the open one. */
export function songOf(
  parts: readonly WrittenPart[],
  about: Partial<Omit<PianoRollSong, 'parts' | 'nextId'>> = {},
): PianoRollSong {
  const whole = parts.map((part, i) => ({
    name: INSTR[part.inst].name,
    mute: false,
    vol: 0.8,
    ...part,
    id: i + 1,
  }));
  // Drums of its own need no beat beside them.
  const hasDrums = parts.some(({ inst, notes }) => INSTR[inst].drums && notes.length > 0);
  const withBeat = KS.withBeat && !hasDrums;
  return { ...songSnapshot(), withBeat, cur: 0, ...about, parts: whole, nextId: parts.length + 1 };
}

const within = (low: number, high: number) =>
  v.pipe(
    v.number(),
    v.finite(),
    v.transform((value) => clamp(value, low, high)),
  );
const whole = (low: number, high: number) =>
  v.pipe(
    within(low, high),
    v.transform((value) => Math.round(value)),
  );
const level = (high = 1) => v.fallback(v.optional(within(0, high)), undefined);

/** Higher ones would leave none for the parts that are added to a stranger's song. */
const MOST_ID = 1e9;
const LONGEST_NAME = 200;

const noteSchema = v.object({
  p: whole(0, 127),
  s: whole(0, Math.max(...SONG_BARS) * STEPS_PER_BAR - 1),
  l: whole(1, Math.max(...SONG_BARS) * STEPS_PER_BAR),
  v: level(),
});

const partSchema = v.object({
  id: whole(0, MOST_ID),
  name: v.pipe(
    v.fallback(v.string(), 'Part'),
    v.transform((name) => name.slice(0, LONGEST_NAME)),
  ),
  inst: v.fallback(v.custom<InstrumentKey>(isInstrument), 'piano'),
  notes: v.array(noteSchema),
  mute: v.fallback(v.boolean(), false),
  vol: v.fallback(within(0, 1.2), 0.8),
  solo: v.fallback(v.optional(v.boolean()), undefined),
  pan: v.fallback(v.optional(within(-1, 1)), undefined),
  rev: level(),
  dly: level(),
});

const hitSchema = v.object({
  drum: v.picklist(DRUM_SOUNDS.map(({ key }) => key)),
  step: whole(0, STEPS_PER_BAR - 1),
  accent: v.boolean(),
});

/** A song from the store or a file. What it lacks is as in a new one; without parts it is none. */
export const songSchema = v.object({
  bpm: v.fallback(whole(MIN_BPM, MAX_BPM), 100),
  bars: v.fallback(v.picklist(SONG_BARS), 4),
  key: v.fallback(whole(0, 11), 0),
  scale: v.fallback(v.picklist(Object.keys(SCALES) as SongScale[]), 'major'),
  len: v.fallback(whole(1, STEPS_PER_BAR), 2),
  parts: v.pipe(v.array(partSchema), v.minLength(1)),
  cur: v.fallback(whole(0, Number.MAX_SAFE_INTEGER), 0),
  nextId: v.fallback(whole(1, MOST_ID), 1),
  withBeat: v.fallback(v.boolean(), false),
  beat: v.fallback(v.optional(v.array(hitSchema)), undefined),
});

/** The song as it is stored. The parts are those that the roll goes on changing. */
export function songSnapshot(): PianoRollSong {
  const { bpm, bars, key, scale, len, parts, cur, nextId, withBeat, beat } = KS;
  return { bpm, bars, key, scale, len, parts, cur, nextId, withBeat, beat };
}

/** The slider whose movement is the last step to undo, if it is one. */
let moved = '';

function forgetEdits(): void {
  KS.undo = [];
  KS.redo = [];
  moved = '';
  KS.sel.clear();
  KS.start = 0;
}

/** Puts a copy of a song in the place of the one that is open. */
export function restoreSong(song: PianoRollSong): void {
  Object.assign(KS, structuredClone(withOwnBeat(song)));
  KS.cur = clamp(KS.cur, 0, Math.max(0, KS.parts.length - 1));
  KS.nextId = Math.max(KS.nextId, ...KS.parts.map(({ id }) => id + 1));
  // Each part has its own volume and place, which are found by its id.
  const ids = new Set<number>();
  for (const part of KS.parts) {
    if (ids.has(part.id)) part.id = KS.nextId++;
    ids.add(part.id);
  }
  forgetEdits();
}

/** Every change of the song ends with it. */
export const ksSave = operation('ksSave', () => {
  KS.beat = KS.withBeat ? beatHits() : undefined;
  writeSetting(SETTING, songSnapshot());
});

/** Brings back the song of the last visit; false when there is none. */
export function ksLoadSaved(): boolean {
  const song = readSetting(SETTING, v.nullable(songSchema), null);
  if (song) restoreSong(song);
  return song !== null;
}

/** What a new song begins with; tempo and key stay as they were. */
export function startEmptySong(): void {
  forgetEdits();
  KS.bars = 4;
  KS.parts = [];
  ksAddPart('piano', 'Chords');
  ksAddPart('bass', 'Bass');
  ksAddPart('lead', 'Melody');
  KS.cur = 0;
}

/**
 * To be called before the parts or their notes change. A slider's name makes one step of all its movements. `more` is what
 * else changes with them.
 */
export function ksPushUndo(slider = '', more: readonly StepKey[] = []): void {
  if (slider && slider === moved) return;
  moved = slider;
  endOffer(ksUndo);
  KS.undo.push(stepNow(more));
  if (KS.undo.length > MAX_UNDO) KS.undo.shift();
}

type StepKey = 'bars' | 'parts' | 'withBeat';

const stepNow = (more: readonly StepKey[] = []) =>
  JSON.stringify(Object.fromEntries((['bars', 'parts', ...more] as const).map((key) => [key, KS[key]])));

/** Called when the beat maker may hold another beat than the song was written to. Undo takes that over. */
export function keepOwnBeat(): void {
  const own = withOwnBeat(songSnapshot());
  if (own.withBeat === KS.withBeat) return;
  ksPushUndo('', ['withBeat']);
  Object.assign(KS, own);
  ksSyncUi();
  ksSave();
  const told = 'Your song keeps the beat that it had, as a part.';
  // Where the old beat was kept is told right after it.
  showToast(told, 'tip', { label: 'Use the new one', fn: ksUndo });
}

/** Another song, as a step to undo. `left` is the project in which the one from before is kept, if there is one. */
export function exchangeSong(song: PianoRollSong, left: string | null): void {
  const before: UndoStep = { ...songSnapshot(), left };
  const undo = [...KS.undo, JSON.stringify(before)].slice(-MAX_UNDO);
  restoreSong(song);
  KS.undo = undo;
}

/** A step back. One that another song took holds the whole song from before. */
type UndoStep = Partial<PianoRollSong> & { left?: string | null };

const readStep = (step: string) => JSON.parse(step) as UndoStep;

/** How things stood after the last Undo or Redo: once something else has changed, there is nothing to redo. */
let stood = '';

export const ksCanRedo = () => KS.redo.length > 0 && stepNow() === stood;

/**
 * Called at the moment when Undo or Redo brings back the song of a project, or one without. Answers the project that is
 * left by that.
 */
export const ksReturn = operation('ksReturn', (_project: string | null): string | null => null);

/**
 * Goes a step from one list to the other. Where another song was put in, the whole one is exchanged, with its project:
 * so nothing that was done to either is lost.
 */
function move(from: string[], to: string[]): void {
  const { left, ...song } = readStep(from.pop()!);
  if (left === undefined) to.push(stepNow(Object.keys(song) as StepKey[]));
  else to.push(JSON.stringify({ ...songSnapshot(), left: ksReturn(left) } satisfies UndoStep));
  showStep(song);
}

/** Takes back the last change. After another song was put in, that is the one from before. */
export function ksUndo(): void {
  endOffer(ksUndo);
  endOffer(ksUndoSong);
  if (!ksCanRedo()) KS.redo = [];
  if (KS.undo.length > 0) move(KS.undo, KS.redo);
}

export function ksRedo(): void {
  if (ksCanRedo()) move(KS.redo, KS.undo);
}

function showStep(step: UndoStep): void {
  moved = '';
  Object.assign(KS, step);
  stood = stepNow();
  KS.start = Math.min(KS.start, songSteps() - 1);
  KS.cur = clamp(KS.cur, 0, Math.max(0, KS.parts.length - 1));
  KS.sel.clear();
  keepOwnBeat();
  ksSyncUi();
  ksSave();
}

/** Takes back everything since another song was put in, and that, too. */
export function ksUndoSong(): void {
  const exchanged = KS.undo.findLastIndex((step) => 'left' in readStep(step));
  if (exchanged < 0) return;
  KS.undo.length = exchanged + 1;
  ksUndo();
}
