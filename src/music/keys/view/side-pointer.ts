/** Presses on the keys, the bars and the velocities. */
import { byId, capturePointer, clamp, holdKeys } from '../../../shell';
import { ksDrawGrid, ksSyncUi } from '../operations';
import { ksPreviewNote, ksStop, ksTogglePlay } from '../playback';
import { ksPushUndo, ksSave } from '../song';
import { currentPart, KS, type PianoRollNote, songSteps } from '../state';
import { stemX, yToVelocity } from './draw-sides';
import { yToPitch } from './grid';
import { gridWindow } from './window';

export function onKeysPress(event: PointerEvent): void {
  if (event.button !== 0) return;
  const pitch = yToPitch(event.offsetY + gridWindow().top);
  if (pitch >= KS.lo && pitch <= KS.hi) void ksPreviewNote(pitch);
}

/** Playback begins there, on a whole beat; when it runs, it goes on from there. */
async function setStart(step: number): Promise<void> {
  KS.start = clamp(4 * Math.round(step / 4), 0, songSteps() - 1);
  ksDrawGrid();
  if (!KS.playing || KS.rec) return;
  ksStop();
  await ksTogglePlay();
}

export function onRulerClick(event: MouseEvent): void {
  void setStart((event.offsetX + gridWindow().left) / KS.cellW);
}

export function onRulerKey(event: KeyboardEvent): void {
  const to = { ArrowLeft: KS.start - 4, ArrowRight: KS.start + 4, Home: 0 }[event.key];
  if (to === undefined || event.ctrlKey || event.metaKey || event.altKey) return;
  event.preventDefault();
  event.stopPropagation();
  void setStart(to);
}

/** How far from its stem a note is still meant. */
const REACH = 6;

export const hundredths = (value: number) => Math.round(100 * value) / 100;

/** The notes whose velocity is set there: all that are selected, when one of them is meant. */
function notesAt(x: number): PianoRollNote[] {
  const step = Math.floor(x / KS.cellW);
  const meant = (currentPart()?.notes ?? []).filter(
    (note) => note.s === step || Math.abs(stemX(note) - x) <= REACH,
  );
  return meant.some((note) => KS.sel.has(note)) ? [...KS.sel] : meant;
}

/** Velocities as they were when the lane was pressed, for Escape. */
let before: Map<PianoRollNote, number | undefined> | null = null;
let freeKeys = () => {};

function paint(event: PointerEvent): void {
  const level = hundredths(clamp(yToVelocity(event.offsetY), 0.05, 1));
  for (const note of notesAt(event.offsetX + gridWindow().left)) {
    if (!before?.has(note)) before?.set(note, note.v);
    note.v = level;
    KS.lastVel = level;
  }
  ksDrawGrid();
}

export function onVelocityPress(event: PointerEvent): void {
  if (event.button !== 0 || !currentPart()) return;
  capturePointer(byId('ksVel'), event);
  ksPushUndo();
  before = new Map();
  freeKeys = holdKeys(() => {
    for (const [note, v] of before ?? []) note.v = v;
    before?.clear();
    endVelocities();
  });
  paint(event);
}

export function onVelocityMove(event: PointerEvent): void {
  if (before) paint(event);
}

export function endVelocities(): void {
  if (!before) return;
  // Nothing was hit, or all is as it was.
  if (before.size === 0) KS.undo.pop();
  else ksSave();
  before = null;
  freeKeys();
  ksSyncUi();
}
