/** Menus over the page, one at a time. Arrow keys move in them; Escape or a press elsewhere closes them. */
import { render } from 'lit-html';
import { type Close, clamp, listen, queryAll } from '../base';
import { onCloseRequest } from './close-request';

/** Where a menu opens: at a point of the window, or under the button that it belongs to. */
export type PopupPlace = { readonly x: number; readonly y: number } | HTMLElement;

/** Between a menu and the edges of the window. */
const MARGIN = 8;
/** Between a menu and its button. */
const GAP = 6;

let popup: { element: HTMLElement; place: PopupPlace; opener: Element | null; stop: Close[] } | null = null;

export function closePopup(): void {
  const closing = popup;
  if (!closing) return;
  popup = null;
  for (const stop of closing.stop) stop();
  const { element, place, opener } = closing;
  const hadFocus = element.contains(document.activeElement);
  element.remove();
  if (place instanceof HTMLElement) place.setAttribute('aria-expanded', 'false');
  if (hadFocus && opener instanceof HTMLElement) opener.focus({ preventScroll: true });
}

/** Opens a menu of buttons; the button of an open menu closes it. `className` is its look. */
export function openPopup(className: 'ctx' | 'uxpop', rows: unknown, place: PopupPlace): void {
  const isAgain = popup !== null && popup.place === place;
  closePopup();
  if (isAgain) return;
  const element = document.createElement('div');
  element.className = className;
  element.setAttribute('role', 'menu');
  render(rows, element);
  document.body.append(element);
  moveTo(element, place);
  const isButton = place instanceof HTMLElement;
  if (isButton) place.setAttribute('aria-expanded', 'true');

  let isPressed = false;
  const pressed = (event: Event) => {
    const { target, type } = event;
    if (type === 'pointerdown') isPressed = true;
    const isInside =
      target instanceof Node && (element.contains(target) || (isButton && place.contains(target)));
    if (isInside) return;
    closePopup();
    if (event instanceof PointerEvent && event.pointerType === 'touch') swallowTap(event);
  };
  popup = {
    element,
    place,
    opener: isButton ? place : document.activeElement,
    stop: [
      onCloseRequest(closePopup),
      listen(window, 'pointerdown', pressed, { capture: true }),
      listen(window, 'wheel', pressed, { capture: true, passive: true }),
      // The finger whose rest has opened the menu may lie over a row: on a slow device, lifting it counts as a tap there.
      listen(element, 'click', (event) => event.detail > 0 && !isPressed && event.stopPropagation(), {
        capture: true,
      }),
      listen(window, 'keydown', (event) => moveWithKeys(event, element), { capture: true }),
      ...['resize', 'blur', 'hashchange'].map((type) => listen(window, type, closePopup)),
    ],
  };
  rowsOf(element)[0]?.focus({ preventScroll: true });
}

/** On a phone there is nothing beside a menu but other buttons: a tap there only closes it. */
function swallowTap(began: PointerEvent): void {
  began.stopPropagation();
  const stop = [
    listen(
      window,
      'click',
      (event) => {
        // Keys press, too.
        if (event.detail === 0) return;
        event.preventDefault();
        event.stopPropagation();
        end();
      },
      { capture: true },
    ),
    // It was a swipe.
    listen(window, 'pointerdown', () => end(), { capture: true }),
  ];
  const end = () => {
    for (const close of stop) close();
  };
}

function moveTo(element: HTMLElement, place: PopupPlace): void {
  // Its layout size: the menu grows into place, so its box is still smaller now.
  const { offsetWidth: width, offsetHeight: height } = element;
  let { x, y } = place instanceof HTMLElement ? { x: 0, y: 0 } : place;
  if (place instanceof HTMLElement) {
    const button = place.getBoundingClientRect();
    x = button.left;
    y = button.bottom + GAP;
    if (y + height > innerHeight - MARGIN) y = button.top - GAP - height;
  }
  element.style.left = `${clamp(x, MARGIN, Math.max(MARGIN, innerWidth - width - MARGIN))}px`;
  element.style.top = `${clamp(y, MARGIN, Math.max(MARGIN, innerHeight - height - MARGIN))}px`;
}

function rowsOf(menu: HTMLElement): HTMLElement[] {
  return queryAll('button:not(:disabled)', menu);
}

function moveWithKeys(event: KeyboardEvent, menu: HTMLElement): void {
  const rows = rowsOf(menu);
  const at = rows.indexOf(document.activeElement as HTMLElement);
  const to: Record<string, number> = {
    ArrowDown: (at + 1) % rows.length,
    ArrowUp: at > 0 ? at - 1 : rows.length - 1,
    Home: 0,
    End: rows.length - 1,
  };
  // The editor's shortcuts wait until the menu has gone. Enter and Space press the row.
  event.stopPropagation();
  const next = to[event.key];
  if (event.key === 'Escape' || event.key === 'Tab') closePopup();
  else if (next !== undefined) rows[next]?.focus();
  else return;
  event.preventDefault();
}
