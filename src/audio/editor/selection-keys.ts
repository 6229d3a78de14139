/** The selection by keyboard: arrows move its edge, I and O set its ends while listening. */
import { clamp } from '../../shell';
import { setSel } from './clip';
import { updateUI } from './operations';
import { isPlaying, playPosition } from './playback';
import { A, chosenPart } from './state';
import { clampSample, revealSample } from './zoom';

/** Moves an edge of what was selected by hand, or the cursor. */
export function nudge(seconds: number): void {
  if (!A.ch) return;
  const step = Math.round(seconds * A.sr);
  const part = chosenPart();
  if (part) {
    const moved = clamp(part[A.edge] + step, 0, A.len);
    const fixed = A.edge === 'a' ? part.b : part.a;
    if (moved !== fixed) {
      A.edge = moved < fixed ? 'a' : 'b';
      setSel(fixed, moved);
      revealSample(moved);
    }
  } else {
    A.sel = null;
    A.cursor = clamp(A.cursor + step, 0, A.len);
    revealSample(A.cursor);
  }
  updateUI();
}

/** Starts or ends the selection where one listens. */
export function setInOut(isIn: boolean): void {
  if (!A.ch) return;
  const point = clampSample(isPlaying() ? playPosition() : A.cursor);
  const { a, b } = A.sel ?? { a: 0, b: A.len };
  const range = isIn ? { a: point, b: b > point ? b : A.len } : { a: a < point ? a : 0, b: point };
  if (range.b - range.a < 1) return;
  setSel(range.a, range.b);
  A.edge = isIn ? 'a' : 'b';
  updateUI();
}
