/**
 * Sliders, colours and texts change the design while they are used. From the first change until the hand lets go it is
 * one step to undo.
 */
import { listen } from '../../../shell';
import { refreshPanels, renderRightPanel } from '../operations';
import { IM } from '../state';
import type { DesignDocument } from '../types';
import { endDesignGesture, openDesignStep, refreshAfterStep } from './undo';

const step = openDesignStep((before) => {
  endDesignGesture(before);
  refreshPanels();
});
let isHeld = false;

/** The cursor may stay in a text field for long, and what others do shows between two steps. */
const REST_MS = 1000;
let rest: ReturnType<typeof setTimeout> | undefined;

/** Changes the design within the step that is open, or begins one. */
export function editLive(change: (doc: DesignDocument) => void): void {
  if (!IM.doc) return;
  step.begin();
  change(IM.doc);
  refreshAfterStep();
  renderRightPanel();
  clearTimeout(rest);
  rest = setTimeout(endLiveEdit, REST_MS);
}

/** The control says that its value stands. A read-out that is dragged says so at each movement. */
export function endLiveEdit(): void {
  if (!isHeld) step.end();
}

/** A pointer or a key that is held down goes on with the same step. */
export function followHand(panel: HTMLElement): void {
  // Sliders announce gestures of their own, which nobody ends.
  listen(panel, 'pointerdown', ({ isTrusted }) => {
    isHeld = isTrusted;
  });
  listen(panel, 'keydown', ({ target }) => {
    isHeld = target instanceof HTMLInputElement && ['range', 'number'].includes(target.type);
  });
  const release = () => {
    if (!isHeld) return;
    isHeld = false;
    step.end();
  };
  for (const type of ['pointerup', 'pointercancel', 'keyup', 'blur']) listen(window, type, release);
}
