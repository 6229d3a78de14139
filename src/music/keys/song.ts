/** Keeping the song, its parts, and taking changes back. */
import * as v from 'valibot';
import { clamp, operation, readSetting, writeSetting } from '../../shell';
import { INSTR, type InstrumentKey, isInstrument } from './instruments/bank';
import { ksSyncUi } from './operations';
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

const noteSchema = v.object({
  p: whole(0, 127),
  s: whole(0, Math.max(...SONG_BARS) * STEPS_PER_BAR - 1),
  l: whole(1, Math.max(...SONG_BARS) * STEPS_PER_BAR),
  v: level(),
});

const partSchema = v.object({
  id: whole(0, Number.MAX_SAFE_INTEGER),
  name: v.fallback(v.string(), 'Part'),
  inst: v.fallback(v.custom<InstrumentKey>(isInstrument), 'piano'),
  notes: v.array(noteSchema),
  mute: v.fallback(v.boolean(), false),
  vol: v.fallback(within(0, 1.2), 0.8),
  solo: v.fallback(v.optional(v.boolean()), undefined),
  pan: v.fallback(v.optional(within(-1, 1)), undefined),
  rev: level(),
  dly: level(),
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
  nextId: v.fallback(whole(1, Number.MAX_SAFE_INTEGER), 1),
  withBeat: v.fallback(v.boolean(), false),
});

/** The song as it is stored. The parts are those that the roll goes on changing. */
export function songSnapshot(): PianoRollSong {
  const { bpm, bars, key, scale, len, parts, cur, nextId, withBeat } = KS;
  return { bpm, bars, key, scale, len, parts, cur, nextId, withBeat };
}

/** The slider whose movement is the last step to undo, if it is one. */
let moved = '';

function forgetEdits(): void {
  KS.undo = [];
  moved = '';
  KS.sel.clear();
  KS.start = 0;
}

/** Puts a copy of a song in the place of the one that is open. */
export function restoreSong(song: PianoRollSong): void {
  Object.assign(KS, structuredClone(song));
  KS.cur = clamp(KS.cur, 0, Math.max(0, KS.parts.length - 1));
  KS.nextId = Math.max(KS.nextId, ...KS.parts.map(({ id }) => id + 1));
  forgetEdits();
}

/** Every change of the song ends with it. */
export const ksSave = operation('ksSave', () => {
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

/** To be called before the parts or their notes change. A slider's name makes one step of all its movements. */
export function ksPushUndo(slider = ''): void {
  if (slider && slider === moved) return;
  moved = slider;
  const { bars, parts } = KS;
  pushUndo({ bars, parts });
}

/** To be called before another song takes the place of the open one: undoing that brings back its tempo and key, too. */
export function ksPushSong(): void {
  moved = '';
  const { bpm, key, scale, bars, parts, cur } = KS;
  pushUndo({ bpm, key, scale, bars, parts, cur });
}

function pushUndo(before: Partial<PianoRollSong>): void {
  KS.undo.push(JSON.stringify(before));
  if (KS.undo.length > MAX_UNDO) KS.undo.shift();
}

/** Brings back the parts as they were before the last change, and the length that they need. */
export function ksUndo(): void {
  const before = KS.undo.pop();
  if (before === undefined) return;
  moved = '';
  Object.assign(KS, JSON.parse(before));
  KS.start = Math.min(KS.start, songSteps() - 1);
  KS.cur = clamp(KS.cur, 0, Math.max(0, KS.parts.length - 1));
  KS.sel.clear();
  ksSyncUi();
  ksSave();
}
