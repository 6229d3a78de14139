/**
 * Fingers scroll a timeline or a grid. One that comes down on what isn't selected may be about to do so: what it wants
 * shows in whether it moves, lifts or rests.
 */
import { type Close, listen } from '../base';

/** Well before a menu opens. */
const REST_MS = 300;
/** A finger never lies quite still. */
export const STILL_PX = 8;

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
