/** The timeline as it is seen and handled. */
import { optionalOperation } from '../../../shell';

/**
 * A drag on the timeline, from the press on. It computes every move from what was there at the press, so that
 * nothing drifts; its end makes one undo step if anything changed, and `cancel` leaves all as it was.
 */
export interface TimelineGesture {
  move(event: PointerEvent): void;
  end(event: PointerEvent): void;
  cancel(): void;
}

/** Places the playhead's line and tells its time; with `scroll` it is brought into view. */
export const showPlayhead = optionalOperation<(scroll?: boolean) => void>('showPlayhead');
