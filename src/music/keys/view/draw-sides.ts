/** Draws what stands around the notes: the keys, the bars and the velocities. */
import { DRUM_SOUNDS } from '../../../audio/dsp';
import { fill, MONO, SANS, type Surface } from '../../../audio/editor';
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
import { drawLine, inWindow, isBlackKey, isSounding, pitchesIn } from './draw-grid';
import { KEYS_WIDTH, pitchToY, RULER_HEIGHT, stepToX, VELOCITY_HEIGHT } from './grid';
import { isDrumPart } from './notes';
import type { GridWindow } from './window';

const WHITE = '#b7c0ca';
const BLACK = '#12171d';
const DRUM_KEY = '#252d37';
const BLACK_WIDTH = 34;

export function drawKeys(surface: Surface, view: GridWindow): void {
  const { context } = surface;
  const drums = isDrumPart(currentPart());
  const showsScale = KS.scale !== 'chromatic' && !drums;
  const playhead = ksPlayhead();
  // Only the current part lights up keys. While the song is stopped the playhead is -1, so no key
  // is lit.
  const heard = (currentPart()?.notes ?? []).filter((note) => isSounding(note, playhead));
  const sounding = new Set(heard.map(({ p }) => p));
  fill(surface, THEME.deep);
  // The left edge stays 0, so the keys scroll up and down with the notes but never sideways.
  inWindow(surface, 0, view.top, () => {
    context.textBaseline = 'middle';
    for (const pitch of pitchesIn(view)) {
      const y = pitchToY(pitch);
      const middle = y + KS.rowH / 2 + 0.5;
      // False for a melodic part and undefined for a pitch without a drum sound. Either way the
      // row is drawn as a piano key.
      const drum = drums && DRUM_SOUNDS.find(({ key }) => key === DRUM_NOTES[pitch]);
      context.fillStyle = drum ? DRUM_KEY : WHITE;
      context.fillRect(0, y, KEYS_WIDTH - 1, KS.rowH - 1);
      // The colour covers the whole key, which is why the black key below is left out while its
      // pitch sounds.
      if (sounding.has(pitch)) {
        context.fillStyle = partColour(KS.cur);
        context.fillRect(0, y, KEYS_WIDTH - 1, KS.rowH - 1);
      }
      if (drum) {
        context.fillStyle = sounding.has(pitch) ? BLACK : THEME.fg;
        context.font = `550 10px ${SANS}`;
        context.fillText(drum.name, 5, middle);
        // A drum's row has its own name, so the octave label and the scale mark are skipped.
        continue;
      }
      context.fillStyle = BLACK;
      if (isBlackKey(pitch) && !sounding.has(pitch)) context.fillRect(0, y, BLACK_WIDTH, KS.rowH - 1);
      if (pitch % 12 === 0) {
        context.font = `600 10px ${SANS}`;
        // Pitch 60 becomes C4, and 36, the lowest on the grid, C2.
        context.fillText(`C${pitch / 12 - 1}`, 34, middle);
      }
      if (showsScale && isInSongScale(pitch)) {
        context.fillStyle = partColour(KS.cur);
        context.fillRect(KEYS_WIDTH - 5, y, 4, KS.rowH - 1);
      }
    }
  });
}

export function drawRuler(surface: Surface, { left, width }: GridWindow): void {
  const { context } = surface;
  fill(surface, THEME.panel2);
  inWindow(surface, left, 0, () => {
    context.font = `500 11px ${MONO}`;
    context.textBaseline = 'middle';
    // Stops before the step after the last, which would otherwise be numbered as one more bar.
    const last = Math.min(songSteps() - 1, Math.ceil((left + width) / KS.cellW));
    // A bar whose line has left the window may still show its number.
    for (let step = Math.floor(left / KS.cellW / STEPS_PER_BAR) * STEPS_PER_BAR; step <= last; step += 4) {
      const isBar = step % STEPS_PER_BAR === 0;
      const x = Math.round(stepToX(step));
      context.fillStyle = THEME.line2;
      // Bar lines take the full height; the beats between them start 6 pixels above the bottom.
      context.fillRect(x, isBar ? 0 : RULER_HEIGHT - 6, 1, RULER_HEIGHT);
      context.fillStyle = THEME.muted;
      if (isBar) context.fillText(String(step / STEPS_PER_BAR + 1), x + 5, RULER_HEIGHT / 2);
    }
    const playhead = ksPlayhead();
    const x = stepToX(KS.start);
    // The marker for the start is bright while the song is stopped and steps back for the playhead
    // once it plays.
    context.fillStyle = playhead >= 0 ? THEME.faint : THEME.head;
    context.beginPath();
    // A triangle whose tip touches the ruler's lower edge exactly at the start step.
    context.moveTo(x - 5, RULER_HEIGHT - 7);
    context.lineTo(x + 5, RULER_HEIGHT - 7);
    context.lineTo(x, RULER_HEIGHT);
    context.fill();
    if (playhead >= 0) drawLine(context, playhead, THEME.head, { top: 0, height: RULER_HEIGHT });
  });
}

const VELOCITY_TOP = 4;
/**
 * The margin above and below leaves room for the knob of radius 3 at velocities 1 and 0.
 */
const VELOCITY_SPAN = VELOCITY_HEIGHT - 2 * VELOCITY_TOP;

export const velocityToY = (velocity: number) => VELOCITY_TOP + (1 - velocity) * VELOCITY_SPAN;
/**
 * Undoes `velocityToY` but doesn't limit the result: a point above the top margin gives more than
 * 1, one in the bottom margin less than 0.
 */
export const yToVelocity = (y: number) => 1 - (y - VELOCITY_TOP) / VELOCITY_SPAN;
/**
 * Slightly right of the note's start, so the stem at step 0 isn't cut off by the edge.
 */
export const stemX = ({ s }: PianoRollNote) => stepToX(s) + 2;

export function drawVelocities(surface: Surface, { left, width }: GridWindow): void {
  const { context } = surface;
  fill(surface, THEME.panel);
  inWindow(surface, left, 0, () => {
    for (const note of currentPart()?.notes ?? []) {
      const x = stemX(note);
      // The 4 pixels of tolerance keep a knob drawn while its centre is just outside the window.
      if (x < left - 4 || x > left + width + 4) continue;
      const y = velocityToY(note.v ?? DEFAULT_VELOCITY);
      context.fillStyle = KS.sel.has(note) ? '#fff' : partColour(KS.cur);
      // The stem runs down to the lane's edge, past the margin, so velocity 0 still shows a short
      // one.
      context.fillRect(x - 1.5, y, 3, VELOCITY_HEIGHT - y);
      context.beginPath();
      context.arc(x, y, 3, 0, 2 * Math.PI);
      context.fill();
    }
  });
}
