/** Buttons that a toolbar has no room for: a menu lists them with their explanations and presses them. */
import { html, nothing, render } from 'lit-html';
import { unsafeHTML } from 'lit-html/directives/unsafe-html.js';
import { type Close, listen, queryAll } from './dom';
import { clamp } from './numbers';

const MARGIN = 8;
const GAP = 6;

let open: { opener: HTMLElement; element: HTMLElement; stop: Close[] } | null = null;

export function closeToolbarMenu(): void {
  const menu = open;
  if (!menu) return;
  open = null;
  for (const stop of menu.stop) stop();
  menu.element.remove();
  menu.opener.setAttribute('aria-expanded', 'false');
}

/** Opens the menu of these buttons, or closes it when it is the one that is open. */
export function openToolbarMenu(opener: HTMLElement, held: readonly HTMLButtonElement[]): void {
  const again = open?.opener === opener;
  closeToolbarMenu();
  if (again) return;
  const element = document.createElement('div');
  element.className = 'uxpop';
  element.setAttribute('role', 'menu');
  const press = (button: HTMLButtonElement) => {
    closeToolbarMenu();
    button.click();
  };
  render(
    held.map((button) => {
      const label = button.textContent?.trim() || button.getAttribute('aria-label');
      const drawing = button.querySelector('svg')?.outerHTML ?? '';
      return html`<button role="menuitem" ?disabled=${button.disabled} @click=${() => press(button)}>
        ${unsafeHTML(drawing)}<span><b>${label}</b>${
          button.title && button.title !== label ? html`<small>${button.title}</small>` : nothing
        }</span></button>`;
    }),
    element,
  );
  document.body.append(element);
  const button = opener.getBoundingClientRect();
  const { width, height } = element.getBoundingClientRect();
  const below = button.bottom + GAP;
  const top = below + height > innerHeight - MARGIN ? button.top - GAP - height : below;
  element.style.left = `${clamp(button.left, MARGIN, Math.max(MARGIN, innerWidth - width - MARGIN))}px`;
  element.style.top = `${Math.max(MARGIN, top)}px`;
  opener.setAttribute('aria-expanded', 'true');

  const outside = (event: Event) => {
    const target = event.target as Node;
    if (!element.contains(target) && !opener.contains(target)) closeToolbarMenu();
  };
  open = {
    opener,
    element,
    stop: [
      listen(window, 'pointerdown', outside, { capture: true }),
      listen(window, 'resize', closeToolbarMenu),
      listen(window, 'hashchange', closeToolbarMenu),
      listen(window, 'keydown', (event) => moveWithKeys(event, element, opener), { capture: true }),
    ],
  };
  queryAll('button:not(:disabled)', element)[0]?.focus({ preventScroll: true });
}

function moveWithKeys(event: KeyboardEvent, menu: HTMLElement, opener: HTMLElement): void {
  if (event.key === 'Escape' || event.key === 'Tab') {
    closeToolbarMenu();
    opener.focus({ preventScroll: true });
  } else if (event.key === 'ArrowDown' || event.key === 'ArrowUp') {
    const rows = queryAll('button:not(:disabled)', menu);
    const at = rows.indexOf(document.activeElement as HTMLElement);
    const step = event.key === 'ArrowDown' ? 1 : at < 0 ? 0 : -1;
    rows[(at + step + rows.length) % rows.length]?.focus();
  } else {
    // Enter and Space press the row; no shortcut of the editor may see them.
    if (event.key === 'Enter' || event.key === ' ') event.stopPropagation();
    return;
  }
  event.preventDefault();
  event.stopPropagation();
}
