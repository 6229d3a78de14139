/** Gestures that change the design: one undo step for all of it, none for a mere press. */
import { DRAG_PX } from '../../../shell';
import { endDesignGesture, restoreDesignSnapshot, takeDesignSnapshot } from '../history/undo';
import { imDraw, refreshPanels } from '../operations';
import { syncBoxInputs } from '../panels/sync-box';
import type { Gesture, StagePoint } from '../tables/tools';

/** Hands are never quite still: less than this is a press, not a drag. */
const STILL_PX = 2;

export function hasMoved(from: StagePoint, to: StagePoint): boolean {
  const still = from.event.pointerType === 'touch' ? DRAG_PX : STILL_PX;
  return Math.hypot(to.sx - from.sx, to.sy - from.sy) > still;
}

export interface DesignDrag {
  /** Called from the first real movement on. */
  move(at: StagePoint): void;
  /** Ended without a real movement. */
  pressed?(at: StagePoint): void;
  released?(at: StagePoint): void;
}

export function designGesture(from: StagePoint, drag: DesignDrag): Gesture {
  const before = takeDesignSnapshot();
  let moved = false;
  return {
    move(at) {
      moved ||= hasMoved(from, at);
      if (!moved) return;
      drag.move(at);
      syncBoxInputs();
      imDraw();
    },
    release(at) {
      if (moved) endDesignGesture(before);
      if (moved) drag.released?.(at);
      else drag.pressed?.(at);
      refreshPanels();
    },
    cancel() {
      if (moved) restoreDesignSnapshot(before);
    },
  };
}
