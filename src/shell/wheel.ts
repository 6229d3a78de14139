import { clamp } from '../base';

/** A mouse wheel jumps by a hundred, where two fingers on a pad send a few at a time. */
const MOST_TURN = 40;
const LINE = 16;

const pixels = (delta: number, { deltaMode }: WheelEvent) =>
  deltaMode === WheelEvent.DOM_DELTA_LINE ? delta * LINE : delta;

/** How far a wheel turned for zooming: so little at a time that every zoom between can be reached. */
export const zoomTurn = (event: WheelEvent): number =>
  clamp(pixels(event.deltaY, event), -MOST_TURN, MOST_TURN);

/** How far to go along a timeline, whichever way the wheel or two fingers went. */
export function scrollTurn(event: WheelEvent): number {
  const { deltaX, deltaY } = event;
  return pixels(Math.abs(deltaX) > Math.abs(deltaY) ? deltaX : deltaY, event);
}
