/** The part of the song that shows. Only that is drawn: a long song would need more pixels than canvases have. */
import { byId } from '../../../shell';
import { currentPart, KS, ksPlayhead, type PianoRollNote } from '../state';
import { gridSize, KEYS_WIDTH, pitchToY, RULER_HEIGHT, stepToX, VELOCITY_HEIGHT } from './grid';

export interface GridWindow {
  /** In pixels from the grid's corner. */
  left: number;
  top: number;
  width: number;
  height: number;
}

export function gridWindow(): GridWindow {
  const { scrollLeft, scrollTop, clientWidth, clientHeight } = byId('ksScroll');
  return {
    left: scrollLeft,
    top: scrollTop,
    width: clientWidth - KEYS_WIDTH,
    height: clientHeight - RULER_HEIGHT - VELOCITY_HEIGHT,
  };
}

/** Gives the scrolled box the song's size, and what is drawn in it the size of its window. */
export function fitSong(): void {
  const { width, height } = gridSize();
  const { clientWidth, clientHeight } = byId('ksScroll');
  for (const [id, across, down] of [
    ['ksSize', width + KEYS_WIDTH, height + RULER_HEIGHT + VELOCITY_HEIGHT],
    ['ksWindow', clientWidth, clientHeight],
  ] as const) {
    Object.assign(byId(id).style, { width: `${across}px`, height: `${down}px` });
  }
}

/** Where songs without notes show. */
const MIDDLE_PITCH = 62;

/** Scrolls up or down to where these notes are. */
export function showNotes(notes: readonly PianoRollNote[] = KS.parts.flatMap((part) => part.notes)): void {
  const sum = notes.reduce((total, { p }) => total + p, 0);
  const mean = notes.length > 0 ? sum / notes.length : MIDDLE_PITCH;
  byId('ksScroll').scrollTop = pitchToY(mean) + (KS.rowH - gridWindow().height) / 2;
}

/** Scrolls as far as one needs to see a note's beginning. */
export function revealNote({ p, s }: PianoRollNote): void {
  const { left, top, width, height } = gridWindow();
  const [x, y] = [stepToX(s), pitchToY(p)];
  const scroller = byId('ksScroll');
  if (x < left || x + KS.cellW > left + width) scroller.scrollLeft = Math.max(0, x - width / 3);
  if (y < top || y + KS.rowH > top + height) scroller.scrollTop = y + (KS.rowH - height) / 2;
}

const DRUMS_TOP_PITCH = 57;

/** Scrolls to the rows of the drum kit. */
export function showDrums(): void {
  byId('ksScroll').scrollTop = pitchToY(DRUMS_TOP_PITCH) - 10;
}

/** Where the playhead stood when it was last drawn; -1 while it doesn't move. */
let before = -1;

/** Turns the page when the playhead leaves it. Who has scrolled elsewhere stays there. */
export function followPlayhead(): void {
  const now = ksPlayhead();
  const { left, width } = gridWindow();
  const isInView = (step: number) => step >= 0 && stepToX(step) >= left && stepToX(step) <= left + width;
  if (now >= 0 && isInView(before) && !isInView(now))
    byId('ksScroll').scrollLeft = stepToX(Math.floor(now / 4) * 4);
  before = now;
}

/** A part that lies mostly above or below the window comes into view. */
export function showPart(): void {
  const notes = currentPart()?.notes ?? [];
  const { top, height } = gridWindow();
  const isInView = ({ p }: PianoRollNote) => pitchToY(p) >= top && pitchToY(p) + KS.rowH <= top + height;
  if (2 * notes.filter(isInView).length < notes.length) showNotes(notes);
}
