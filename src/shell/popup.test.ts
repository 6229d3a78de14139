// @vitest-environment happy-dom
import { html } from 'lit-html';
import { expect, test, vi } from 'vitest';
import { openPopup } from './popup';

test.each([
  ['touch', 0],
  ['mouse', 1],
])('the press beside a menu that closes it reaches what lies there: by %s %i times', (pointerType, times) => {
  const act = vi.fn();
  document.body.innerHTML = '<button>Split</button>';
  const button = document.querySelector('button')!;
  button.addEventListener('click', act);
  const tap = () => {
    button.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true, pointerType }));
    // A `detail` of 1 marks a click by a pointer; with 0 it would pass for a key press and not be
    // swallowed after a touch.
    button.dispatchEvent(new MouseEvent('click', { bubbles: true, detail: 1 }));
  };
  openPopup('ctx', html`<button role="menuitem">Rename</button>`, { x: 0, y: 0 });
  tap();
  expect(document.querySelector('[role=menu]')).toBe(null);
  expect(act).toHaveBeenCalledTimes(times);
  // The swallowing ends with the one click, so this tap gets through for both: 1 in all by touch,
  // 2 by mouse.
  tap();
  expect(act).toHaveBeenCalledTimes(times + 1);
});
