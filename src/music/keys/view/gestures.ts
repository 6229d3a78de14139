/** What a press on the grid begins. Each gesture counts from where it began, and is one step to undo. */
import { ksDrawGrid, ksSyncUi } from '../operations';
import { ksPreviewNote } from '../playback';
import { ksPushUndo, ksSave } from '../song';
import { currentPart, DEFAULT_VELOCITY, KS, type PianoRollNote, type PianoRollPart, songSteps } from '../state';
import { ksHitTest, notesInBox, type Point } from './grid';
import { HeldNotes, noteLength, setNoteLength, snapToKey } from './notes';

export interface GridGesture {
  move(to: Point): void;
  end(): void;
  cancel(): void;
}

/** The pointer has moved this far either way when it is no click any more. */
const CLICK = 4;

/** The box that is being drawn around notes; the grid shows it. */
export let selectionBox: { from: Point; to: Point } | null = null;

function selectInBox(from: Point, add: boolean): GridGesture {
  const before = new Set(KS.sel);
  const close = () => {
    selectionBox = null;
    ksDrawGrid();
  };
  const select = (to: Point) => {
    KS.sel = new Set([...(add ? before : []), ...notesInBox(from, to)]);
    selectionBox = { from, to };
    ksDrawGrid();
  };
  select(from);
  return {
    move: select,
    end: close,
    cancel() {
      KS.sel = before;
      close();
    },
  };
}

function isClick(from: Point, to: Point): boolean {
  return Math.abs(to.x - from.x) < CLICK && Math.abs(to.y - from.y) < CLICK;
}

/** Moves or stretches notes. A mere click runs `click`, which may change them in another way. */
function dragNotes(
  from: Point,
  notes: readonly PianoRollNote[],
  drag: (held: HeldNotes, steps: number, semitones: number) => void,
  click: () => void,
): GridGesture {
  const held = new HeldNotes(notes);
  let moved = false;
  return {
    move(to) {
      if (!moved) {
        if (isClick(from, to)) return;
        moved = true;
        ksPushUndo();
      }
      drag(held, Math.round((to.x - from.x) / KS.cellW), -Math.round((to.y - from.y) / KS.rowH));
      ksDrawGrid();
    },
    end() {
      if (moved) ksSave();
      else click();
      ksSyncUi();
    },
    cancel() {
      held.restore();
      if (moved) KS.undo.pop();
      ksDrawGrid();
    },
  };
}

function moveNotes(from: Point, grabbed: PianoRollNote, part: PianoRollPart): GridGesture {
  const isAmongOthers = KS.sel.has(grabbed) && KS.sel.size > 1;
  const pitch = grabbed.p;
  let heard = pitch;
  void ksPreviewNote(pitch);
  return dragNotes(
    from,
    KS.sel.has(grabbed) ? [...KS.sel] : [grabbed],
    (held, steps, semitones) => {
      held.move(steps, held.count > 1 ? semitones : snapToKey(pitch + semitones) - pitch);
      if (grabbed.p !== heard) void ksPreviewNote(grabbed.p);
      heard = grabbed.p;
    },
    () => {
      if (isAmongOthers) {
        KS.sel = new Set([grabbed]);
        return;
      }
      ksPushUndo();
      part.notes = part.notes.filter((note) => note !== grabbed);
      KS.sel.delete(grabbed);
      ksSave();
    },
  );
}

/** A new note gets longer while the press goes on. The next ones become as long. */
function drawNote(from: Point, part: PianoRollPart): GridGesture | null {
  const hit = ksHitTest(from);
  const room = songSteps() - hit.step;
  const pitch = snapToKey(hit.pitch);
  KS.sel.clear();
  if (pitch < KS.lo || pitch > KS.hi || hit.step < 0 || room < 1) return null;
  ksPushUndo();
  const length = Math.min(noteLength(), room);
  const note = { p: pitch, s: hit.step, l: length, v: KS.lastVel ?? DEFAULT_VELOCITY };
  part.notes.push(note);
  void ksPreviewNote(pitch);
  ksDrawGrid();
  const held = new HeldNotes([note]);
  return {
    move(to) {
      held.stretch(isClick(from, to) ? 0 : Math.round((to.x - from.x) / KS.cellW));
      ksDrawGrid();
    },
    end() {
      if (note.l !== length) setNoteLength(note.l);
      ksSave();
      ksSyncUi();
    },
    cancel() {
      part.notes = part.notes.filter((other) => other !== note);
      KS.undo.pop();
      ksDrawGrid();
    },
  };
}

export interface Press {
  at: Point;
  touch: boolean;
  /** Selects instead of changing. */
  select: boolean;
  /** Keeps what is selected already. */
  add: boolean;
}

export function pressGrid({ at, touch, select, add }: Press): GridGesture | null {
  const part = currentPart();
  if (!part) return null;
  // Undo and other editors put new notes in the place of those that were selected.
  const own = new Set(part.notes);
  KS.sel = new Set([...KS.sel].filter((note) => own.has(note)));

  const { note, edge } = ksHitTest(at, touch);
  if (select && !note) return selectInBox(at, add);
  if (!note) return drawNote(at, part);
  if (select) {
    if (!KS.sel.delete(note)) KS.sel.add(note);
    ksDrawGrid();
    return null;
  }
  if (!KS.sel.has(note)) KS.sel.clear();
  if (!edge) return moveNotes(at, note, part);
  const stretched = KS.sel.has(note) ? [...KS.sel] : [note];
  return dragNotes(
    at,
    stretched,
    (held, steps) => held.stretch(steps),
    () => {},
  );
}
