/** A drag on one of the panels' drawings, a curve or a wheel. */
import { type Close, holdKeys, listen } from '../../../shell';
import { renderInspector, vRefresh } from '../operations';
import { redrawSoon } from '../playhead';
import { applySnapshot, beforeEachStep, endGesture, takeSnapshot } from './undo';

/**
 * Follows the pointer from its press to its release, as one step that Escape takes back. It is heard on the window,
 * since the drawing itself may be drawn anew or go meanwhile. Called before the press changes anything.
 */
export function dragStep(pressed: PointerEvent, move: (event: PointerEvent) => void): void {
  const before = takeSnapshot();
  const drawing = pressed.currentTarget as Element;
  const mine = (handler: (event: PointerEvent) => void) => (event: PointerEvent) => {
    if (event.pointerId === pressed.pointerId) handler(event);
  };
  const end = (): void => {
    for (const close of stop) close();
    endGesture(before);
    renderInspector();
  };
  const cancel = (): void => {
    for (const close of stop) close();
    applySnapshot(before);
    vRefresh();
    redrawSoon();
  };
  const stop: Close[] = [
    listen(
      window,
      'pointermove',
      // One that has gone has no place to measure from.
      mine((event) => (drawing.isConnected ? move(event) : end())),
    ),
    listen(window, 'pointerup', mine(end)),
    listen(window, 'pointercancel', mine(end)),
    holdKeys(cancel),
    beforeEachStep(end),
  ];
}

/**
 * For arrow keys that move what can be dragged: a key that is held down is one step, too. Called before the key changes
 * anything.
 */
export function keyStep(pressed: KeyboardEvent): void {
  pressed.preventDefault();
  const drawing = pressed.currentTarget as HTMLElement;
  if (drawing.onkeyup) return;
  const before = takeSnapshot();
  drawing.onkeyup = drawing.onblur = () => {
    drawing.onkeyup = drawing.onblur = null;
    endGesture(before);
    renderInspector();
  };
}
