/**
 * Sliders, colours and texts change the design while they are used. From the first change until the hand lets go it is
 * one step to undo.
 */
import { type Close, listen } from '../../../shell';
import { refreshPanels, renderRightPanel } from '../operations';
import { IM } from '../state';
import type { DesignDocument, DesignSnapshot } from '../types';
import {
  beforeEachDesignStep,
  endDesignGesture,
  endOpenDesignGestures,
  refreshAfterStep,
  takeDesignSnapshot,
} from './undo';

let before: DesignSnapshot | null = null;
let stopWaiting: Close = () => {};
let isHeld = false;

function end(): void {
  if (before === null) return;
  const start = before;
  before = null;
  stopWaiting();
  endDesignGesture(start);
  refreshPanels();
}

/** Changes the design within the step that is open, or begins one. */
export function editLive(change: (doc: DesignDocument) => void): void {
  if (!IM.doc) return;
  if (before === null) {
    endOpenDesignGestures();
    before = takeDesignSnapshot();
    stopWaiting = beforeEachDesignStep(end, before);
  }
  change(IM.doc);
  refreshAfterStep();
  renderRightPanel();
}

/** The control says that its value stands. A read-out that is dragged says so at each movement. */
export function endLiveEdit(): void {
  if (!isHeld) end();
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
    end();
  };
  for (const type of ['pointerup', 'pointercancel', 'keyup', 'blur']) listen(window, type, release);
}
