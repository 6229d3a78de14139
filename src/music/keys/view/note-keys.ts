/** Keys that change the selected notes. */
import { clamp, counted, shortcutKey, showToast } from '../../../shell';
import { DRUM_PITCHES } from '../instruments/drum-kit';
import { ksDrawGrid, ksSyncUi } from '../operations';
import { ksPreviewNote } from '../playback';
import { ksPushUndo, ksSave } from '../song';
import {
  currentPart,
  DEFAULT_VELOCITY,
  KS,
  ksPlayhead,
  type PianoRollNote,
  type PianoRollPart,
  STEPS_PER_BAR,
  songSteps,
} from '../state';
import { copiesLater, HeldNotes, isDrumPart, noteLength, snapToKey, spanOf } from './notes';
import { hundredths } from './side-pointer';
import { revealNote } from './window';

/** Copied notes; the earliest begins at step 0. It outlives the song they came from. */
let ksClipboard: PianoRollNote[] = [];

const VELOCITY_STEP = 0.05;

function changed(): void {
  ksSyncUi();
  ksSave();
}

function addCopies(part: PianoRollPart, notes: readonly PianoRollNote[], later: number): void {
  const copies = copiesLater(notes, later);
  if (copies.length === 0) return;
  ksPushUndo();
  part.notes.push(...copies);
  KS.sel = new Set(copies);
  changed();
}

/** The playhead, or else behind what is selected, or else where playback begins. */
function pastePlace(): number {
  if (KS.playing) return Math.round(ksPlayhead());
  return KS.sel.size > 0 ? spanOf(KS.sel).end : KS.start;
}

function select(note: PianoRollNote): void {
  KS.sel = new Set([note]);
  revealNote(note);
  void ksPreviewNote(note.p);
  ksSyncUi();
}

/** The next or the last note before, in the order in which they are heard. */
function stepToNote(part: PianoRollPart, direction: 1 | -1): void {
  const order = part.notes.toSorted((a, b) => a.s - b.s || a.p - b.p);
  const chosen = order.filter((note) => KS.sel.has(note));
  const from = direction > 0 ? chosen.at(-1) : chosen[0];
  const next = from ? order[order.indexOf(from) + direction] : order.find(({ s }) => s >= KS.start);
  if (next) select(next);
}

const MIDDLE_C = 60;

/** A new note behind the chosen one, or else where playback begins. */
function addNote(part: PianoRollPart): void {
  const last = [...KS.sel].at(-1);
  const start = last ? last.s + last.l : KS.start;
  const room = songSteps() - start;
  if (room < 1) return;
  const pitch = last?.p ?? (isDrumPart(part) ? DRUM_PITCHES.kick : snapToKey(MIDDLE_C));
  const note = { p: pitch, s: start, l: Math.min(noteLength(), room), v: KS.lastVel ?? DEFAULT_VELOCITY };
  ksPushUndo();
  part.notes.push(note);
  select(note);
  ksSave();
}

function pressWithControl(key: string, part: PianoRollPart): boolean {
  if (key === 'arrowright' || key === 'arrowleft') {
    stepToNote(part, key === 'arrowright' ? 1 : -1);
  } else if (key === 'a') {
    KS.sel = new Set(part.notes);
    ksDrawGrid();
  } else if (key === 'c' && KS.sel.size > 0) {
    ksClipboard = copiesLater([...KS.sel], -spanOf(KS.sel).start);
    showToast(`Copied ${counted(ksClipboard.length, 'note')}`);
  } else if (key === 'v' && ksClipboard.length > 0) {
    addCopies(part, ksClipboard, pastePlace());
  } else if (key === 'd' && KS.sel.size > 0) {
    const { start, end } = spanOf(KS.sel);
    addCopies(part, [...KS.sel], end - start);
  } else {
    // The browser's bookmark for Ctrl+D would only surprise here.
    return key === 'd';
  }
  return true;
}

/** Moves the selection; with Alt, changes how long and how loud it is. */
function pressArrow(event: KeyboardEvent): boolean {
  const across = { ArrowLeft: -1, ArrowRight: 1 }[event.key] ?? 0;
  const up = { ArrowDown: -1, ArrowUp: 1 }[event.key] ?? 0;
  if (across === 0 && up === 0) return false;
  const notes = [...KS.sel];
  const { start, end } = spanOf(notes);
  const steps = across * (event.shiftKey ? STEPS_PER_BAR : 1);
  const semitones = up * (event.shiftKey ? 12 : 1);
  const fits =
    event.altKey ||
    (start + steps >= 0 &&
      end + steps <= songSteps() &&
      notes.every(({ p }) => p + semitones >= KS.lo && p + semitones <= KS.hi));
  if (!fits) return true;
  // A key that is held down makes one step to undo.
  if (!event.repeat) ksPushUndo();
  if (!event.altKey) {
    new HeldNotes(notes).move(steps, semitones);
    if (up !== 0) void ksPreviewNote(notes[0]!.p);
  } else if (across !== 0) {
    new HeldNotes(notes).stretch(across);
  } else {
    for (const note of notes) {
      note.v = hundredths(clamp((note.v ?? DEFAULT_VELOCITY) + up * VELOCITY_STEP, VELOCITY_STEP, 1));
    }
  }
  changed();
  return true;
}

/** Answers whether it was a key for the notes. */
export function pressNoteKey(event: KeyboardEvent): boolean {
  const part = currentPart();
  if (!part) return false;
  if (event.ctrlKey || event.metaKey) {
    return !event.altKey && !event.shiftKey && pressWithControl(shortcutKey(event), part);
  }
  if (event.key === 'Enter' && !event.altKey) {
    addNote(part);
    return true;
  }
  if (KS.sel.size === 0) return false;
  if (event.key.startsWith('Arrow')) return pressArrow(event);
  if (event.altKey) return false;
  if (event.key === 'Delete' || event.key === 'Backspace') {
    ksPushUndo();
    part.notes = part.notes.filter((note) => !KS.sel.has(note));
    KS.sel.clear();
    changed();
    return true;
  }
  if (event.key !== 'Escape') return false;
  KS.sel.clear();
  ksDrawGrid();
  return true;
}
