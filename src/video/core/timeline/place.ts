/** From points of the window to times and lanes, and which part of the timeline is in view. */
import { byId } from '../../../shell';
import { held } from './held';
import { type Lane, laneAtHeight, timelineLanes } from './lanes';

type Point = Pick<MouseEvent, 'clientX' | 'clientY'>;

/** The pointer's distance from the timeline's start, in pixels. */
export function pointerX({ clientX }: Pick<Point, 'clientX'>): number {
  return clientX - byId('vInner').getBoundingClientRect().left;
}

export function timelineY({ clientY }: Pick<Point, 'clientY'>): number {
  return clientY - byId('vInner').getBoundingClientRect().top;
}

/** The lanes that are shown. */
export function shownLanes(): readonly Lane[] {
  return held.lanes ?? timelineLanes();
}

/** The lane under the pointer; none over the ruler and below the last one. */
export function rowAt(point: Point): Lane | null {
  return laneAtHeight(shownLanes(), timelineY(point));
}

export interface ViewPart {
  /** Pixels from the timeline's start. */
  left: number;
  width: number;
}

export function viewPart(): ViewPart {
  const scroller = byId('vScroll');
  return { left: scroller.scrollLeft, width: scroller.clientWidth - byId('vHeads').offsetWidth };
}
