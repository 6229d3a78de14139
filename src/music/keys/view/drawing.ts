/** Draws all of the roll that shows. */
import { fitCanvas, type Surface, surfaceOf } from '../../../audio/editor';
import { byId, currentView } from '../../../shell';
import { KS, ksPlayhead, STEPS_PER_BAR } from '../state';
import { drawNotes } from './draw-grid';
import { drawKeys, drawRuler, drawVelocities } from './draw-sides';
import { fitSong, followPlayhead, type GridWindow, gridWindow, showNotes } from './window';

/**
 * The ids must match the canvases in the markup. Each drawer gets the same window, so notes, keys,
 * ruler and velocities line up.
 */
const CANVASES: readonly (readonly [id: string, draw: (surface: Surface, view: GridWindow) => void])[] = [
  ['ksGrid', drawNotes],
  ['ksKeys', drawKeys],
  ['ksRuler', drawRuler],
  ['ksVel', drawVelocities],
];

/** Bar and beat, as musicians count them. */
function positionText(): string {
  const step = Math.floor(Math.max(0, KS.playing ? ksPlayhead() : KS.start));
  // With 16 steps to a bar, step 22 is bar 2, and the 6 steps left over make beat 2: "2.2".
  return `${Math.floor(step / STEPS_PER_BAR) + 1}.${Math.floor((step % STEPS_PER_BAR) / 4) + 1}`;
}

let wasShown = false;

export function drawRoll(): void {
  // A hidden grid has no width to fit to. Leaving before `wasShown` is set keeps the first scroll
  // to the notes for a drawing that can be seen.
  if (currentView() !== 'keys' || !byId('ksScroll').clientWidth) return;
  fitSong();
  if (!wasShown) showNotes();
  wasShown = true;
  followPlayhead();
  const view = gridWindow();
  for (const [id, draw] of CANVASES) {
    const canvas = byId<HTMLCanvasElement>(id);
    fitCanvas(canvas);
    const surface = surfaceOf(canvas);
    if (surface) draw(surface, view);
  }
  const position = byId('ksTc');
  if (position.textContent !== positionText()) position.textContent = positionText();
}
