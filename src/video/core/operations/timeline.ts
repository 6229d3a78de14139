/** The timeline as it is seen and handled. */
import { operation, optionalOperation } from '../../../shell';
import type { AnyItem, ItemKind, TimelineTool } from '../types';

/**
 * A drag on the timeline, from the press on. It computes every move from what was there at the press, so that
 * nothing drifts; its end makes one undo step if anything changed, and `cancel` leaves all as it was.
 */
export interface TimelineGesture {
  move(event: PointerEvent): void;
  end(event: PointerEvent): void;
  cancel(): void;
}

/** The pointer's distance from the timeline's start, in pixels. */
export const pointerX = operation<(event: PointerEvent | MouseEvent) => number>('pointerX');

/** Changes the timeline's scale; the time under the pointer, or in the middle, stays where it is. */
export const zoomBy = operation<(factor: number, event?: MouseEvent) => void>('zoomBy');
export const zoomToFit = optionalOperation<() => void>('zoomToFit');
/** Places the playhead's line and tells its time; with `scroll` it is brought into view. */
export const showPlayhead = optionalOperation<(scroll?: boolean) => void>('showPlayhead');

/** Moves the sounds that are linked to clips with them; done before sounds are played, copied or exported. */
export const vSyncLinks = optionalOperation<() => void>('vSyncLinks');

export const vSetTool = operation<(tool: TimelineTool) => void>('vSetTool');

/** Takes a press on an item with the roll, slip or slide tool; none when the press is for the select tool. */
export const toolDragStart =
  operation<(kind: ItemKind, item: AnyItem, event: PointerEvent) => TimelineGesture | null>('toolDragStart');
