/** The one menu of the whole program: a flat list of rows at a point of the window. */
import { html, nothing, render } from 'lit-html';
import { type Close, listen, queryAll } from './dom';
import { icon } from './icons';
import { clamp } from './numbers';
import { operation } from './operation';

/** Icon name, label, shortcut (empty for none), action, and whether it can be chosen; `null` is a line. */
export type ContextMenuItem =
  readonly [icon: string, label: string, shortcut: string, action: () => void, enabled: boolean] | null;

const MARGIN = 8;

let openMenu: { element: HTMLElement; opener: Element | null; stop: Close[] } | null = null;

export function closeContextMenu(): void {
  const menu = openMenu;
  if (!menu) return;
  openMenu = null;
  for (const stop of menu.stop) stop();
  const hadFocus = menu.element.contains(document.activeElement);
  menu.element.remove();
  if (hadFocus && menu.opener instanceof HTMLElement) menu.opener.focus({ preventScroll: true });
}

/** Later rooms extend this to put rows of their own into the list. */
export const showContextMenu = operation(
  'showContextMenu',
  (items: readonly ContextMenuItem[], x: number, y: number): void => {
    closeContextMenu();
    const element = document.createElement('div');
    element.className = 'ctx';
    element.setAttribute('role', 'menu');
    const choose = (action: () => void) => {
      closeContextMenu();
      action();
    };
    render(
      items.map((item) => {
        if (!item) return html`<hr role="separator">`;
        const [name, label, shortcut, action, enabled] = item;
        return html`<button role="menuitem" ?disabled=${!enabled} @click=${() => choose(action)}>
          ${icon(name)}<span>${label}</span>${shortcut ? html`<kbd>${shortcut}</kbd>` : nothing}</button>`;
      }),
      element,
    );
    document.body.append(element);
    // Its layout size: the menu grows into place, so its box is still smaller now.
    const { offsetWidth: width, offsetHeight: height } = element;
    element.style.left = `${clamp(x, MARGIN, Math.max(MARGIN, innerWidth - width - MARGIN))}px`;
    element.style.top = `${clamp(y, MARGIN, Math.max(MARGIN, innerHeight - height - MARGIN))}px`;

    const outside = (event: Event) => {
      if (!(event.target instanceof Node && element.contains(event.target))) closeContextMenu();
    };
    openMenu = {
      element,
      opener: document.activeElement,
      stop: [
        listen(window, 'pointerdown', outside, { capture: true }),
        listen(window, 'scroll', outside, { capture: true }),
        listen(window, 'blur', closeContextMenu),
        listen(window, 'keydown', (event) => moveWithKeys(event, element), { capture: true }),
      ],
    };
    rowsOf(element)[0]?.focus({ preventScroll: true });
  },
);

function rowsOf(menu: HTMLElement): HTMLElement[] {
  return queryAll('button:not(:disabled)', menu);
}

function moveWithKeys(event: KeyboardEvent, menu: HTMLElement): void {
  const rows = rowsOf(menu);
  const at = rows.indexOf(document.activeElement as HTMLElement);
  const to: Record<string, number> = {
    ArrowDown: (at + 1) % rows.length,
    ArrowUp: (at - 1 + rows.length) % rows.length,
    Home: 0,
    End: rows.length - 1,
  };
  if (event.key === 'Escape' || event.key === 'Tab') {
    closeContextMenu();
  } else if (event.key in to) {
    rows[to[event.key]!]?.focus();
  } else if (event.key !== 'Enter' && event.key !== ' ') {
    return;
  } else {
    // The row's own click follows; no shortcut of the editor may see the key.
    event.stopPropagation();
    return;
  }
  event.preventDefault();
  event.stopPropagation();
}
