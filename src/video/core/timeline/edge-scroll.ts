/** The timeline scrolls while something is held at its edges. */
import { byId, clamp } from '../../../shell';
import { RULER_HEIGHT } from './lanes';

/** Pixels from an edge within which it does, and how far in a frame at most. */
export const SCROLL_ZONE = 32;
const FASTEST = 24;

/** Where the lanes show in the window: right of their heads and under the ruler. */
export function lanesInWindow(): { left: number; right: number; top: number; bottom: number } {
  const { left, right, top, bottom } = byId('vScroll').getBoundingClientRect();
  return { left: left + byId('vHeads').offsetWidth, right, top: top + RULER_HEIGHT, bottom };
}

/** One frame's step, the faster the further the pointer lies beyond a limit; false when there was nowhere to go. */
export function scrollStep(beyondX: number, beyondY: number): boolean {
  const speed = (pixels: number) => clamp(pixels / 2, -FASTEST, FASTEST);
  const scroller = byId('vScroll');
  const { scrollLeft, scrollTop } = scroller;
  scroller.scrollBy(speed(beyondX), speed(beyondY));
  return scroller.scrollLeft !== scrollLeft || scroller.scrollTop !== scrollTop;
}
