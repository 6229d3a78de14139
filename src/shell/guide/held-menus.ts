/** A finger that rests opens what the right mouse button opens. Some systems tell pages nothing about it. */
import { type Close, listen } from '../../base';
import { DRAG_PX } from '../finger';

/** Longer than the systems that do tell need for it. */
const HOLD_MS = 650;

export function installHeldMenus(): void {
  let stop: Close[] = [];
  const release = () => {
    for (const close of stop) close();
    stop = [];
  };
  listen(document, 'pointerdown', (pressed) => {
    release();
    if (pressed.pointerType !== 'touch' || !pressed.isPrimary) return;
    const { clientX, clientY, target } = pressed;
    const timer = setTimeout(() => {
      release();
      const about = { bubbles: true, cancelable: true, clientX, clientY };
      target?.dispatchEvent(new MouseEvent('contextmenu', about));
    }, HOLD_MS);
    stop = [
      () => clearTimeout(timer),
      listen(document, 'pointermove', (moved) => {
        if (Math.hypot(moved.clientX - clientX, moved.clientY - clientY) > DRAG_PX) release();
      }),
      ...['pointerup', 'pointercancel', 'contextmenu'].map((type) =>
        listen(document, type, release, { capture: true }),
      ),
    ];
  });
}
