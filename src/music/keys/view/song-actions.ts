/** What the controls of the piano roll do to the song and its parts. */
import { clamp, confirmDialog, promptText, showToast } from '../../../shell';
import { beatNotes } from '../beat-notes';
import { type ChordPattern, ksChordFill, type ProgressionKey } from '../chords';
import { INSTR, type InstrumentKey } from '../instruments/bank';
import { ksRenderPartsBar, ksSyncUi } from '../operations';
import { ksPreviewNote } from '../playback';
import { ksAddPart, ksPushUndo, ksSave, ksUndo } from '../song';
import {
  currentPart,
  KS,
  MAX_BPM,
  MIN_BPM,
  type PianoRollNote,
  type PianoRollPart,
  type PianoRollSong,
  songSteps,
} from '../state';
import { cutToSong, isDrumPart, setNoteLength } from './notes';
import { showDrums, showPart } from './window';

/** Sets one of the song's own values. */
export function setSong<K extends 'key' | 'scale' | 'withBeat'>(key: K, value: PianoRollSong[K]): void {
  Object.assign(KS, { [key]: value });
  ksSyncUi();
  ksSave();
}

export function chooseLength(steps: number): void {
  setNoteLength(steps);
  ksSyncUi();
  ksSave();
}

export function setTempo(typed: string): void {
  KS.bpm = clamp(Math.round(Number(typed) || 100), MIN_BPM, MAX_BPM);
  ksSyncUi();
  ksSave();
}

/** A shorter song loses the notes behind its end. */
export function setBars(bars: number): void {
  ksPushUndo();
  KS.bars = bars;
  KS.start = Math.min(KS.start, songSteps() - 1);
  for (const part of KS.parts) part.notes = cutToSong(part.notes);
  KS.sel.clear();
  ksSyncUi();
  ksSave();
}

export function choosePart(index: number): void {
  if (index !== KS.cur) KS.sel.clear();
  KS.cur = index;
  showCurrent();
  ksSyncUi();
  ksSave();
}

/** Scrolls to the kit's rows, or to where the part's notes are. */
function showCurrent(): void {
  if (isDrumPart(currentPart())) showDrums();
  else showPart();
}

export function addPart(): void {
  ksPushUndo();
  ksAddPart(KS.parts.length % 2 === 1 ? 'lead' : 'pad');
  choosePart(KS.parts.length - 1);
}

/** What somebody has made in the beat maker is where a new drum part begins. */
function takeOverBeat(part: PianoRollPart, beat: PianoRollNote[]): void {
  part.notes = beat;
  // It would be heard twice.
  KS.withBeat = false;
  showToast('Your beat maker pattern was copied into the drum part.');
}

/** A part that was named after its instrument is named after the new one. */
export function setInstrument(inst: InstrumentKey): void {
  const part = currentPart();
  if (!part) return;
  const beat = INSTR[inst].drums && part.notes.length === 0 ? beatNotes() : [];
  ksPushUndo('', beat.length > 0 ? ['withBeat'] : []);
  if (part.name === INSTR[part.inst]?.name) part.name = INSTR[inst].name;
  part.inst = inst;
  showCurrent();
  if (beat.length > 0) takeOverBeat(part, beat);
  ksSyncUi();
  ksSave();
  void ksPreviewNote(isDrumPart(part) ? 36 : 60);
}

export function setVolume(volume: number): void {
  const part = currentPart();
  if (!part) return;
  ksPushUndo(`vol ${part.id}`);
  part.vol = volume;
  ksRenderPartsBar();
  ksSave();
}

export function flip(key: 'mute' | 'solo'): void {
  const part = currentPart();
  if (!part) return;
  ksPushUndo();
  part[key] = !part[key];
  ksRenderPartsBar();
  ksSave();
}

export async function renamePart(): Promise<void> {
  const id = currentPart()?.id;
  const name = await promptText('Name this part', currentPart()?.name ?? '', { label: 'Name', longest: 40 });
  const part = KS.parts.find((one) => one.id === id);
  if (!name || !part) return;
  ksPushUndo();
  part.name = name;
  ksRenderPartsBar();
  ksSave();
}

export async function fillWithChords(progression: ProgressionKey, pattern: ChordPattern): Promise<void> {
  const part = currentPart();
  const text = 'The chords take the place of the notes that are there now. You can undo it.';
  if (part?.notes.length && !(await confirmDialog('Replace the notes in this part?', text, 'Replace'))) return;
  if (currentPart()?.id === part?.id) ksChordFill(progression, pattern);
}

/** Changes the current part's notes, or the parts, as one step to undo. */
export function change(edit: () => void, message = ''): void {
  ksPushUndo();
  edit();
  KS.sel.clear();
  ksSyncUi();
  ksSave();
  if (message) showToast(message, '', { label: 'Undo', fn: ksUndo });
}
