/** The playhead's line, and the timeline's scale. */
import { byId, clamp } from '../../../shell';
import { renderTimeline } from '../operations';
import { vDuration } from '../time';
import { clockText } from '../view/clock';
import { VX } from '../vx';
import { lanesInWindow } from './edge-scroll';
import { MAX_PPS, MIN_PPS } from './lanes';
import { viewPart } from './place';
import { fitContent } from './view';

/** Pixels that the playhead keeps from the edges of the view when it is followed. */
const FROM_LEFT = 20;
const FROM_RIGHT = 40;
/** Where it comes back into view, as a part of the width. */
const COMES_BACK = 0.3;

export function placePlayhead(scroll = false): void {
  const x = VX.time * VX.pps;
  const view = scroll ? viewPart() : null;
  const line = document.getElementById('vPh');
  if (line) line.style.transform = `translateX(${x.toFixed(1)}px)`;
  const clock = byId('vTc');
  const text = clockText(VX.time);
  if (clock.textContent !== text) clock.textContent = text;
  if (view && (x < view.left + FROM_LEFT || x > view.left + view.width - FROM_RIGHT)) {
    byId('vScroll').scrollLeft = Math.max(0, x - COMES_BACK * view.width);
  }
}

/** Pixels that stay free behind the end. */
const FREE = 30;
const SHORTEST = 5;

/** At this scale the whole project is in view. */
function wholeScale(): number {
  return (viewPart().width - FREE) / Math.max(vDuration(), SHORTEST);
}

/** Long projects get smaller than others, as far as it takes to see them whole. */
function leastScale(): number {
  const whole = wholeScale();
  return whole > 0 ? Math.min(MIN_PPS, whole) : MIN_PPS;
}

/** Sets the scale so that a time stands so many pixels from the left of the view. */
function scaleTo(pps: number, time: number, at: number): void {
  VX.pps = clamp(pps, leastScale(), MAX_PPS);
  fitContent();
  byId('vScroll').scrollLeft = time * VX.pps - at;
  renderTimeline();
}

/** Changes the timeline's scale; the time under the pointer, or in the middle, stays where it is. */
export function zoomBy(factor: number, event?: Pick<MouseEvent, 'clientX'>): void {
  const { left, width } = viewPart();
  const at = event ? clamp(event.clientX - lanesInWindow().left, 0, width) : width / 2;
  scaleTo(VX.pps * factor, (left + at) / VX.pps, at);
}

/** A project was opened while the editor didn't show: there was no width to fit it into. */
let isFitDue = false;

export function zoomToFit(): void {
  isFitDue = viewPart().width <= 0;
  if (!isFitDue) scaleTo(wholeScale(), 0, 0);
}

/** The scale stays, unless the end lies out of sight. */
export function zoomToSeeAll(): void {
  if (VX.pps > wholeScale()) zoomToFit();
}

/** When the editor shows. */
export function fitWhenDue(): void {
  if (isFitDue) zoomToFit();
}
