/**
 * Fingers scroll a timeline or a grid. One that comes down on what isn't selected may be about to do so: what it wants
 * shows in whether it moves, lifts or rests.
 */
import { type Close, listen } from '../base';

/** Well before a menu opens. */
const REST_MS = 300;
/** A finger never lies quite still. */
export const STILL_PX = 8;
/** Slow fingers are exact ones: what they hold has moved, and no menu may come in between. */
export const DRAG_PX = 4;

interface Wishes {
  tap(lifted: PointerEvent): void;
  rest?(): void;
}

let forget: Close = () => {};

/** Answers with one of the wishes at most: a finger that moves on scrolls, and the browser sees to that. */
export function awaitFinger(pressed: PointerEvent, { tap, rest }: Wishes): void {
  forget();
  const mine = (handler: (event: PointerEvent) => void) => (event: PointerEvent) => {
    if (event.pointerId === pressed.pointerId) handler(event);
  };
  const settle = () => {
    if (!rest) return;
    forget();
    rest();
  };
  // A busy page hears of a finger later than it came, and of its first move right after: what counts is when they were.
  const timer = setTimeout(settle, Math.max(0, REST_MS - (performance.now() - pressed.timeStamp)));
  const stop = [
    () => clearTimeout(timer),
    listen(
      window,
      'pointermove',
      mine(({ clientX, clientY, timeStamp }) => {
        if (Math.hypot(clientX - pressed.clientX, clientY - pressed.clientY) <= STILL_PX) return;
        if (rest && timeStamp - pressed.timeStamp >= REST_MS) settle();
        else forget();
      }),
    ),
    listen(
      window,
      'pointerup',
      mine((event) => {
        forget();
        tap(event);
      }),
    ),
    // The browser scrolls, or a menu opens.
    ...['pointercancel', 'contextmenu'].map((type) => listen(window, type, () => forget())),
  ];
  forget = () => {
    for (const close of stop) close();
  };
}

/**
 * Two fingers draw an area larger or smaller. `zoom` hears by how much since it was last called, and where the middle
 * between them is. Both must lie on what `on` names.
 */
export function listenToPinch(
  area: HTMLElement,
  zoom: (factor: number, clientX: number) => void,
  on = '*',
): void {
  let last = 0;
  const follow = (event: TouchEvent) => {
    const [one, two] = event.touches;
    if (!one || !two) return;
    if (![one, two].every(({ target }) => target instanceof Element && target.matches(on))) return;
    // The browser would scroll.
    if (event.cancelable) event.preventDefault();
    const distance = Math.max(1, Math.hypot(one.clientX - two.clientX, one.clientY - two.clientY));
    if (last > 0) zoom(distance / last, (one.clientX + two.clientX) / 2);
    last = distance;
  };
  const end = () => {
    last = 0;
  };
  listen(area, 'touchstart', follow, { passive: false });
  listen(area, 'touchmove', follow, { passive: false });
  listen(area, 'touchend', end);
  listen(area, 'touchcancel', end);
}
