/** Draws the notes and the lines behind them. */
import { fill, SANS, type Surface } from '../../../audio/editor';
import { THEME } from '../../../shell';
import { DRUM_NOTES } from '../instruments/drum-kit';
import {
  currentPart,
  DEFAULT_VELOCITY,
  isInSongScale,
  KS,
  ksPlayhead,
  type PianoRollNote,
  partColour,
  STEPS_PER_BAR,
  songSteps,
} from '../state';
import { selectionBox } from './gestures';
import { gridSize, pitchToY, stepToX, yToPitch } from './grid';
import { isDrumPart, midiNoteName } from './notes';
import type { GridWindow } from './window';

/**
 * Pitch classes counted from C: C sharp, D sharp, F sharp, G sharp and A sharp.
 */
const BLACK_KEYS: ReadonlySet<number> = new Set([1, 3, 6, 8, 10]);
/** On the colours of the parts, which are all light. */
const INK = '#10151b';
/**
 * Opacity of the notes that belong to parts other than the current one.
 */
const GHOST = 0.22;
/**
 * Pixels between the mark near a note's right end and that end.
 */
const GRIP = 4;
/** A name needs this much room. */
const NAMED_FROM = 34;

export const isBlackKey = (pitch: number) => BLACK_KEYS.has(pitch % 12);

/** The pitches in view, the highest first. */
export function pitchesIn({ top, height }: GridWindow): number[] {
  // Higher pitches lie further up, so the window's top gives the highest one. Both ends are held
  // within the grid.
  const highest = Math.min(KS.hi, yToPitch(top));
  const lowest = Math.max(KS.lo, yToPitch(top + height));
  // From 72 down to 60 makes 13 rows. The lower bound of 0 gives an empty list when the window
  // lies outside the grid.
  return Array.from({ length: Math.max(0, highest - lowest + 1) }, (_, i) => highest - i);
}

/** Draws in pixels from the grid's corner, within the window. */
export function inWindow(surface: Surface, left: number, top: number, paint: () => void): void {
  const { context, k } = surface;
  context.save();
  // Replaces the transform instead of adding to it, so `k` has to be included for the shift as
  // well. With k = 2 and left = 100, grid x 110 lands on device pixel 220 - 200 = 20.
  context.setTransform(k, 0, 0, k, -left * k, -top * k);
  paint();
  context.restore();
}

/**
 * Later steps cover earlier ones: rows, step lines, other parts, the current part, the selection
 * box, then the start line and the playhead.
 */
export function drawNotes(surface: Surface, view: GridWindow): void {
  const { context } = surface;
  const { left, top, width, height } = view;
  fill(surface, THEME.deep);
  inWindow(surface, left, top, () => {
    drawRows(context, view);
    drawSteps(context, view);
    // A note counts as soon as any of it shows. `pitchToY(p - 1)` is the top of the row below, and
    // so the bottom of this one.
    const isInView = ({ p, s, l }: PianoRollNote) =>
      stepToX(s) < left + width && stepToX(s + l) > left && pitchToY(p) < top + height && pitchToY(p - 1) > top;
    KS.parts.forEach(({ notes }, index) => {
      if (index === KS.cur) return;
      context.fillStyle = partColour(index);
      context.globalAlpha = GHOST;
      for (const note of notes) if (isInView(note)) fillNote(context, note);
    });
    const part = currentPart();
    for (const note of part?.notes ?? []) {
      if (isInView(note)) drawNote(context, note, partColour(KS.cur), !isDrumPart(part));
    }
    // The other parts leave the opacity at `GHOST` if the current part has no note in view, which
    // would make the box and the lines faint.
    context.globalAlpha = 1;
    drawBox(context);
    // A start at step 0 is the usual case and gets no line.
    if (KS.start > 0) drawLine(context, KS.start, THEME.muted, view);
    const playhead = ksPlayhead();
    if (playhead >= 0) drawLine(context, playhead, THEME.head, view);
  });
}

function drawRows(context: CanvasRenderingContext2D, view: GridWindow): void {
  const { width } = gridSize();
  const drums = isDrumPart(currentPart());
  // With all twelve notes in the scale a tint would tell nothing, and for drums a row stands for a
  // sound. The chromatic scale shades the black keys instead.
  const hasScale = KS.scale !== 'chromatic' && !drums;
  context.fillStyle = THEME.panel;
  context.fillRect(0, 0, width, gridSize().height);
  for (const pitch of pitchesIn(view)) {
    const y = pitchToY(pitch);
    // An opacity of 0 leaves the panel colour as it is. Rows with a drum sound, or in the scale,
    // are tinted.
    const [colour, alpha] = drums
      ? [THEME.warn, pitch in DRUM_NOTES ? 0.08 : 0]
      : hasScale
        ? [partColour(KS.cur), isInSongScale(pitch) ? 0.07 : 0]
        : [THEME.deep, isBlackKey(pitch) ? 0.5 : 0];
    context.globalAlpha = alpha;
    context.fillStyle = colour;
    context.fillRect(0, y, width, KS.rowH);
    context.globalAlpha = 1;
    // The line under each C is stronger and marks the octaves.
    context.fillStyle = pitch % 12 === 0 ? THEME.line2 : THEME.grid;
    context.fillRect(0, y + KS.rowH - 1, width, 1);
  }
}

function drawSteps(context: CanvasRenderingContext2D, { left, top, width, height }: GridWindow): void {
  // Includes the step just after the song, so that its last bar gets a closing line.
  const last = Math.min(songSteps(), Math.ceil((left + width) / KS.cellW));
  for (let step = Math.floor(left / KS.cellW); step <= last; step++) {
    const isBar = step % STEPS_PER_BAR === 0;
    context.fillStyle = isBar ? THEME.line2 : step % 4 === 0 ? THEME.line : THEME.grid;
    // A bar line is 2 pixels wide and moved 1 to the left, which centres it on the step.
    context.fillRect(Math.round(stepToX(step)) - (isBar ? 1 : 0), top, isBar ? 2 : 1, height);
  }
}

function fillNote(context: CanvasRenderingContext2D, { p, s, l }: PianoRollNote): void {
  context.beginPath();
  // One pixel is left free on each side, so neighbouring notes stay apart. The path remains
  // current after the fill, and `drawNote` relies on that.
  context.roundRect(stepToX(s) + 1, pitchToY(p) + 1, stepToX(l) - 2, KS.rowH - 2, 3);
  context.fill();
}

/**
 * The end is exclusive: a note at step 4 of length 2 sounds from 4 up to just before 6. The
 * playhead's -1 for a stopped song matches no note that starts at 0 or later.
 */
export function isSounding({ s, l }: PianoRollNote, playhead: number): boolean {
  return playhead >= s && playhead < s + l;
}

function drawNote(
  context: CanvasRenderingContext2D,
  note: PianoRollNote,
  colour: string,
  named: boolean,
): void {
  const { p, s, l, v = DEFAULT_VELOCITY } = note;
  const x = stepToX(s);
  const y = pitchToY(p);
  const width = stepToX(l);
  // What lies beneath (a line, another part's note) would make soft notes muddy.
  context.globalAlpha = 1;
  context.fillStyle = THEME.panel;
  fillNote(context, note);
  // Louder notes are more solid: 0.8 gives 0.89, and even velocity 0 stays visible at 0.45.
  context.globalAlpha = 0.45 + 0.55 * v;
  context.fillStyle = colour;
  fillNote(context, note);
  context.globalAlpha = 1;
  if (isSounding(note, ksPlayhead())) {
    context.fillStyle = 'rgba(255,255,255,.45)';
    // Fills the path that `fillNote` left, as the outline of a selected note below does. Starting
    // another path in between would break both.
    context.fill();
  }
  if (KS.sel.has(note)) {
    context.strokeStyle = '#fff';
    context.lineWidth = 2;
    context.stroke();
  }
  context.fillStyle = INK;
  context.globalAlpha = 0.45;
  context.fillRect(x + width - GRIP - 2, y + 4, 2, KS.rowH - 8);
  context.globalAlpha = 1;
  // At 24 pixels a step, one step is too narrow for a name and two, at 48, have room.
  if (!named || width <= NAMED_FROM) return;
  context.font = `600 10px ${SANS}`;
  context.textBaseline = 'middle';
  context.fillText(midiNoteName(p), x + 5, y + KS.rowH / 2 + 0.5);
}

function drawBox(context: CanvasRenderingContext2D): void {
  if (!selectionBox) return;
  const { from, to } = selectionBox;
  // Width and height turn negative when the drag goes left or up; canvas rectangles accept that.
  const box = [from.x, from.y, to.x - from.x, to.y - from.y] as const;
  context.fillStyle = THEME.sel;
  context.fillRect(...box);
  context.strokeStyle = THEME.selEdge;
  context.lineWidth = 1;
  context.strokeRect(...box);
}

/**
 * `step` may be a fraction, so the playhead glides between the grid lines.
 */
export function drawLine(
  context: CanvasRenderingContext2D,
  step: number,
  colour: string,
  { top, height }: Pick<GridWindow, 'top' | 'height'>,
): void {
  context.fillStyle = colour;
  context.fillRect(stepToX(step) - 1, top, 2, height);
}
