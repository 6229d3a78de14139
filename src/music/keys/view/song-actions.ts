/** What the controls of the piano roll do to the song and its parts. */
import { clamp, confirmDialog, operation, promptText, showToast } from '../../../shell';
import { type ChordPattern, ksChordFill, type ProgressionKey } from '../chords';
import { INSTR, type InstrumentKey } from '../instruments/bank';
import { DRUM_PITCHES } from '../instruments/drum-kit';
import { beatHits, ksRenderPartsBar, ksSyncUi } from '../operations';
import { ksPreviewNote, ksStop } from '../playback';
import { ksAddPart, ksPushUndo, ksSave, ksUndo, restoreSong, songSnapshot } from '../song';
import {
  currentPart,
  KS,
  MAX_BPM,
  MIN_BPM,
  type PianoRollPart,
  type PianoRollSong,
  STEPS_PER_BAR,
  songSteps,
} from '../state';
import { cutToSong, isDrumPart } from './notes';
import { showDrums, showPart } from './window';

/** Called before undoing brings back the song from before. Whoever keeps songs as projects extends it. */
export const ksSongReturns = operation('ksSongReturns', (): void => {});

/** For what another song takes the place of: answers how to bring it back, its length and tempo as well. */
export function keepForUndo(): () => void {
  const before: PianoRollSong = structuredClone(songSnapshot());
  const undo = [...KS.undo];
  return () => {
    ksStop();
    ksSongReturns();
    restoreSong(before);
    KS.undo = undo;
    ksSyncUi();
    ksSave();
  };
}

/** Begins an empty song. The one before stays in Projects. */
export const ksNewSong = operation<() => void>('ksNewSong');

/** Sets one of the song's own values. */
export function setSong<K extends 'key' | 'scale' | 'len' | 'withBeat'>(key: K, value: PianoRollSong[K]): void {
  Object.assign(KS, { [key]: value });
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
  const wasDrums = isDrumPart(currentPart());
  if (index !== KS.cur) KS.sel.clear();
  KS.cur = index;
  settleDrums(wasDrums);
  ksSyncUi();
  ksSave();
}

/** How long new notes were before a drum part was shown. */
let lengthBefore: number | null = null;

/** On drums, new notes are short, and the kit's rows show. */
export function settleDrums(wasDrums: boolean): void {
  const drums = isDrumPart(currentPart());
  if (drums && !wasDrums) {
    lengthBefore = KS.len;
    KS.len = 1;
  } else if (!drums && wasDrums && lengthBefore !== null) {
    KS.len = lengthBefore;
    lengthBefore = null;
  }
  if (drums) showDrums();
  else showPart();
}

export function addPart(): void {
  ksPushUndo();
  ksAddPart(KS.parts.length % 2 === 1 ? 'lead' : 'pad');
  choosePart(KS.parts.length - 1);
}

/** What somebody has made in the beat maker is where a new drum part begins. */
function takeOverBeat(part: PianoRollPart): void {
  const hits = beatHits();
  if (hits.length === 0) return;
  part.notes = Array.from({ length: KS.bars }, (_, bar) =>
    hits.map(({ drum, step, accent }) => ({
      p: DRUM_PITCHES[drum],
      s: bar * STEPS_PER_BAR + step,
      l: 1,
      v: accent ? 0.95 : 0.65,
    })),
  ).flat();
  showToast('Your beat maker pattern was copied into the drum part.');
}

/** A part that was named after its instrument is named after the new one. */
export function setInstrument(inst: InstrumentKey): void {
  const part = currentPart();
  if (!part) return;
  const wasDrums = isDrumPart(part);
  ksPushUndo();
  if (part.name === INSTR[part.inst]?.name) part.name = INSTR[inst].name;
  part.inst = inst;
  settleDrums(wasDrums);
  if (isDrumPart(part) && part.notes.length === 0) takeOverBeat(part);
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
