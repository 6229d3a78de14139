/** What all drags that change items have in common. */

import type { Along } from '../edit/along';
import { followClips } from '../edit/follow-clips';
import { renderTimeline, type TimelineGesture, vRefresh } from '../operations';
import { redrawSoon, vSeek } from '../playhead';
import { applySnapshot, endGesture, takeSnapshot } from '../project/undo';
import { VX } from '../vx';
import { pointerX } from './place';

export interface Change {
  /** Applies the drag, by the seconds that the pointer has travelled since the press. */
  move(seconds: number, event: PointerEvent): void;
  /** Whether the pointer has left where it was pressed, though not sideways. */
  left?(event: PointerEvent): boolean;
  /** Before the step is closed. */
  end?(): void;
  /** Whichever way the drag ends. */
  close?(): void;
  /** What goes with the clips of the main track; everything, if this isn't said. */
  along?: Along;
}

/** A press that begins to change something once the pointer has moved so many pixels; before that it is a click. */
export function changeOnMove(pressed: PointerEvent, slack: number, change: Change): TimelineGesture {
  const x = pointerX(pressed);
  const before = takeSnapshot();
  const follow = followClips(change.along);
  const { time } = VX;
  let moved = false;
  // Carrying an item to another lane must not shift it by the pixels that a hand trembles.
  let sideways = false;
  return {
    move(event) {
      const travel = pointerX(event) - x;
      sideways ||= Math.abs(travel) > slack;
      moved ||= sideways || (change.left?.(event) ?? false);
      if (!moved) return;
      change.move(sideways ? travel / VX.pps : 0, event);
      renderTimeline();
      redrawSoon();
    },
    end(event) {
      if (!moved) {
        vSeek(pointerX(event) / VX.pps);
        return;
      }
      change.end?.();
      change.close?.();
      follow();
      endGesture(before);
      vRefresh();
    },
    cancel() {
      change.close?.();
      if (!moved) return;
      applySnapshot(before);
      vSeek(time);
      vRefresh();
    },
  };
}
