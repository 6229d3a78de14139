// @vitest-environment happy-dom
import { expect, it, vi } from 'vitest';
import { installHeldMenus } from './held-menus';

it('opens the menu of what a finger rests on, once, and not while it moves', () => {
  vi.useFakeTimers();
  installHeldMenus();
  const opened = vi.fn();
  document.body.addEventListener('contextmenu', opened);
  const point = (type: string, clientX: number, pointerType = 'touch') =>
    document.body.dispatchEvent(
      new PointerEvent(type, { bubbles: true, isPrimary: true, pointerType, clientX, clientY: 5 }),
    );
  // Well past the 650 ms of `HOLD_MS`, so a timer still pending is sure to fire.
  const hold = () => vi.advanceTimersByTime(2000);

  point('pointerdown', 40);
  point('pointermove', 43);
  hold();
  expect(opened).toHaveBeenCalledOnce();
  // The menu opens where the finger came down, at 40, not at 43 where it moved to.
  expect(opened.mock.calls[0]![0]).toMatchObject({ clientX: 40, clientY: 5 });

  point('pointerdown', 40);
  point('pointermove', 45);
  hold();
  point('pointerdown', 40);
  point('pointerup', 40);
  hold();
  point('pointerdown', 40, 'mouse');
  hold();
  // Neither the move of 5 pixels, nor the lifted finger, nor the mouse has added a call.
  expect(opened).toHaveBeenCalledOnce();

  // The system tells it by itself.
  point('pointerdown', 40);
  // This event is the second call itself; it also stops the timer, or there would be a third.
  document.body.dispatchEvent(new MouseEvent('contextmenu', { bubbles: true }));
  hold();
  expect(opened).toHaveBeenCalledTimes(2);
  vi.useRealTimers();
});
